#pragma once

#include <QRandomGenerator>

#include "app/checkout/sale_history.h"
#include "app/core/text.h"
#include "app/kit/fields/kit_text_field.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {

/// A trained cashier types and scans at his own pace, looks up only to see the sum, and knows what he meant.
/// The tax service answers at once, soon or late. ZEQ_HASTE=3600 does so for an hour and lets it take three
/// seconds; ZEQ_HASTE_SEED makes it another day.
class Hands : public Register {
  protected:
    using Goods = std::map<QString, qint64>;

    void SetUp() override {
        Register::SetUp();
        // Where keys go.
        QObject::connect(qApp, &QApplication::focusChanged, window.get(), [this](QWidget*, QWidget* to) {
            while (to && to->objectName().isEmpty())
                to = to->parentWidget();
            log << u'{' + (to ? to->objectName() : QString()) + u'}';
        });
        // Sums above 100 000 ₮ of change are asked about.
        for (const Product* each : plainGoods(till->host()))
            if (each->price < Tugriks(20'000)) shelf.push_back(each);
        // The day's first payment asks whether the till stands in the shop.
        scan(shelf.front()->barcodes.front());
        payInCash(u"90000"_s);
        goOn();
        sold_ = SaleHistory(till->database()).count();
    }

    // It tells of its focus to its end.
    void TearDown() override { window.reset(); }

    // What the hands do. The keys' times are true, however busy the machine is.
    void send(int key, const QString& text, milliseconds time) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        event.setTimestamp(quint64(time.count()));
        QCoreApplication::sendEvent(window->windowHandle(), &event);
    }
    static milliseconds time() { return std::chrono::duration_cast<milliseconds>(now().time_since_epoch()); }
    void beat() { QTest::qWait(random.bounded(55, 130)); }
    void press(Qt::Key key) {
        log << QKeySequence(key).toString();
        send(key, key == Qt::Key_Return ? u"\r"_s : QString(), time());
        beat();
    }
    void write(const QString& text) {
        log << text;
        for (const QChar each : text) {
            send(each.unicode(), each, time());
            beat();
        }
    }
    void read(const QString& code) {
        log << u"["_s + code + u"]"_s;
        milliseconds at = time();
        for (const QChar each : code)
            send(each.unicode(), each, ++at);
        send(Qt::Key_Return, u"\r"_s, ++at);
        // Nobody's Enter follows the scanner's as fast as its second one.
        QTest::qWait(50);
        beat();
    }
    void enter(int kinds) {
        for (; kinds > 0; --kinds) {
            const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
            const int count = random.bounded(3) ? 1 : random.bounded(2, 13);
            if (count > 1) write(QString::number(count) + u'*');
            const QString& code = product.barcodes.front();
            if (random.bounded(5) == 0) {
                write(code);
                press(Qt::Key_Return);
            } else {
                read(code);
            }
            meant[product.name] += count;
        }
    }

    /// Past the paid sale. An Enter that comes too soon behind the last one isn't meant for it.
    void goOn() {
        if (!look([&] { return shows(u"sale-result"_s); })) return wrong("the sale doesn't end");
        const auto isOver = [&] {
            press(Qt::Key_Return);
            return !shows(u"sale-result"_s);
        };
        if (!look(isOver)) wrong("the paid sale stays");
    }

    // What the eyes see.
    Goods inOrder() {
        Goods goods;
        for (const OrderLine& each : order()->lines)
            goods[each.product.name] += each.quantity.value / 1000;
        return goods;
    }
    static std::string told(const Goods& goods) {
        QStringList all;
        for (const auto& [name, count] : goods)
            all << u"%1 × %2"_s.arg(count).arg(name);
        return all.join(u", "_s).toStdString();
    }
    /// He waits for it; false: it never comes. Step by step, as the slow tax service does: on a busy machine
    /// its three seconds are long.
    template <class Seen>
    bool look(Seen seen) {
        for (int step = 0; step < 1'000 && !seen(); ++step)
            QTest::qWait(10);
        return seen();
    }
    bool isAtRest() { return !layerOf(window->findChild<Stage*>()).isOpen(); }
    void wrong(const std::string& what) {
        const auto from = std::max<qsizetype>(0, log.size() - 120);
        const auto* search = static_cast<KitTextField*>(spot(u"sell-code"_s).widget);
        QStringList seen{search ? search->text() : u"no search"_s,
                         till->host().answer(NextCodesState{})->join(u',')};
        for (const Notice& notice : *layerOf(window->findChild<Stage*>()).notices())
            seen << notice.text;
        for (const QWidget* each : window->findChildren<QWidget*>())
            if (each->isVisible() && each->objectName().endsWith(u"-overlay"_s)) seen << each->objectName();
        window->grab().save(qEnvironmentVariable("ZEQ_PICTURES") + u"/trained.png"_s);
        ADD_FAILURE() << "customer " << customers << ": " << what << "\n... "
                      << log.mid(from).join(u' ').toStdString()
                      << "\nseen: " << seen.join(u" | "_s).toStdString();
    }

    void beSlowSomehow() {
        const milliseconds slow[] = {0ms, 0ms, 100ms, 100ms, isLong ? 3000ms : 700ms};
        taxService.http().clearFaults();
        taxService.http().fail(u"/rest/"_s, Fault::late(slow[random.bounded(5)]), 1'000);
    }

    const bool isLong = qEnvironmentVariableIsSet("ZEQ_HASTE");
    const int seconds = isLong ? qEnvironmentVariableIntValue("ZEQ_HASTE") : 20;
    const int seed =
        qEnvironmentVariableIsSet("ZEQ_HASTE_SEED") ? qEnvironmentVariableIntValue("ZEQ_HASTE_SEED") : 7;
    QRandomGenerator random{quint32(seed)};
    std::vector<const Product*> shelf;
    Goods meant;
    std::vector<Goods> expected;
    QStringList log;
    int customers = 0, sold_ = 0;
};

}  // namespace zeq
