#include <QRandomGenerator>

#include "app/checkout/sale_history.h"
#include "app/core/text.h"
#include "app/kit/fields/kit_text_field.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// A trained cashier types and scans at his own pace, looks up only to see the sum, and knows what he meant.
/// The tax service answers at once, soon or late. ZEQ_HASTE=3600 does so for an hour and lets it take three
/// seconds; ZEQ_HASTE_SEED makes it another day.
class TrainedHands : public Register {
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
    void wrong(const std::string& what) {
        const auto from = std::max<qsizetype>(0, log.size() - 40);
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

    void serve() {
        ++customers;
        log << u"|"_s;
        beSlowSomehow();
        enter(random.bounded(1, 4));
        // Who has gone on with the next customer sees his goods; otherwise the last one's sum stands there.
        look([&] { return shows(u"sale-result"_s) || inOrder() == meant; });
        if (shows(u"sale-result"_s)) goOn();
        if (!look([&] { return inOrder() == meant; }))
            return wrong("meant " + told(meant) + ", the order has " + told(inOrder()));
        pay();
    }

    /// "No, seven of them": the number's pad still stands when he goes on.
    SaleOrder recounted() {
        SaleOrder planned = *order();
        OrderLine& line = planned.lines.back();
        const int count = random.bounded(1, 13);
        tap(u"sell-line-"_s + line.product.id + u"-count"_s);
        write(QString::number(count));
        meant[line.product.name] = count;
        line.quantity = Thousandths(count * 1000);
        return planned;
    }

    void pay() {
        const SaleOrder planned = random.bounded(5) ? *order() : recounted();
        const Tugriks due = priceOrder(planned, priceRules(till->host())).due;
        const Tugriks notes((due.value / 5'000 + random.bounded(1, 4)) * 5'000);
        const bool isCard = random.bounded(3) == 0;
        press(Qt::Key_F12);
        if (isCard) {
            press(Qt::Key_F2);
            // One more lay behind the others.
            if (random.bounded(4) == 0 && shows(u"sale-checking"_s)) {
                const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
                const QString& code = product.barcodes.front();
                const Goods before = inOrder();
                read(code);
                // The payment may have opened a moment before: then it says that it takes no goods.
                if (!look([&] { return inOrder() != before || isTold(code); }))
                    return wrong("a code is lost while the payment is checked");
                if (inOrder() != before) ++meant[product.name];
            }
        } else {
            write(QString::number(notes.value));
        }
        Goods next;
        const bool isBlind = random.bounded(3) == 0;
        if (isBlind && isConfirmedUnseen(next)) {
            expected.push_back(std::exchange(meant, std::move(next)));
            return;
        }
        if (!look([&] { return shows(u"sell-payment-dialog"_s); })) return wrong("no payment opens");
        const auto entered = [this] {
            const PaymentSummary& paid = *till->host().answer(LastSaleState{})->payment;
            return paid.canConfirm ? paid.applied + paid.change : Tugriks();
        };
        const Tugriks wanted = isCard ? priceOrder(*order(), priceRules(till->host())).due : notes;
        if (!look([&] { return entered() == wanted; }))
            return wrong("typed " + formatMoney(wanted).toStdString() + ", the payment has " +
                         formatMoney(entered()).toStdString());
        // Right behind the first Enter the second one isn't meant for the new window.
        const auto isTaken = [&] {
            press(Qt::Key_Return);
            return !isBlind || !shows(u"sell-payment-dialog"_s);
        };
        if (!look(isTaken)) return wrong("the payment isn't confirmed");
        if (random.bounded(3) == 0) look([&] { return shows(u"sale-result"_s); });
        expected.push_back(std::exchange(meant, {}));
    }

    /// He presses Enter without looking up, and has the next customer's goods in his hand. False: the
    /// payment's window wasn't there yet, and waits for him.
    bool isConfirmedUnseen(Goods& next) {
        const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
        const QString& code = product.barcodes.front();
        const int before = SaleHistory(till->database()).count();
        const Goods own = inOrder();
        const auto isPaid = [&] {
            return till->host().answer(LastSaleState{})->stage == LastSaleStatus::keeping ||
                   SaleHistory(till->database()).count() > before;
        };
        press(Qt::Key_Return);
        read(code);
        if (!look([&] { return isPaid() || shows(u"sell-payment-dialog"_s); })) wrong("nothing is paid");
        if (isPaid()) {
            ++next[product.name];
            return true;
        }
        if (inOrder() != own) wrong("the next customer's goods are on the last one's bill");
        if (!isTold(code)) wrong("a code is lost behind the Enter");
        return false;
    }

    /// A code over whatever stands there is sold, looked for, or refused aloud.
    void scanOverAnything() {
        static const std::vector<std::function<void(TrainedHands&)>> windows{
            [](auto& hands) { hands.press(Qt::Key_F7); },
            [](auto& hands) { hands.press(Qt::Key_F8); },
            [](auto& hands) { hands.tapIfShown(u"sell-member"_s); },
            [](auto& hands) { hands.tapIfShown(u"sell-line-keys"_s); },
            [](auto& hands) { hands.tapIfShown(u"sell-line-note"_s); },
            [](auto& hands) { hands.tapIfShown(u"sell-discount"_s); },
            [](auto& hands) { hands.tapIfShown(u"menu-drawer"_s); },
            [](auto& hands) { hands.window->close(); }};
        look([&] { return shows(u"sell-code"_s) && !lastSaleIsPaid() && !shows(u"sale-result"_s); });
        const Product& product = *shelf[size_t(random.bounded(int(shelf.size())))];
        read(product.barcodes.front());
        const size_t which = size_t(random.bounded(int(windows.size())));
        windows[which](*this);
        settle();
        const Goods before = inOrder();
        const QString& code = product.barcodes.front();
        read(code);
        const bool isSold = inOrder() != before;
        const auto fields = window->findChildren<KitTextField*>();
        const bool isLookedFor = std::ranges::any_of(
            fields, [&](const KitTextField* each) { return each->isVisible() && each->text() == code; });
        if (!isSold && !isLookedFor && !isTold(code))
            wrong("a code is lost over window " + std::to_string(which));
        for (int i = 0; i < 3 && !isAtRest(); ++i)
            press(Qt::Key_Escape);
        tapIfShown(u"menu-sell"_s);
        order().set({});
    }
    void tapIfShown(const QString& key) {
        if (shows(key)) tap(key);
    }
    bool isAtRest() { return !layerOf(window->findChild<Stage*>()).isOpen(); }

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

TEST_F(TrainedHands, EachDigitAndCodeCountsWhereItWasMeant) {
    SCOPED_TRACE(seed);
    QElapsedTimer time;
    time.start();
    int windows = 0;
    while (time.elapsed() < seconds * 1000 && !HasFailure()) {
        serve();
        // The next customer's goods end the paid sale's window.
        if (HasFailure() || !meant.empty() || random.bounded(5)) continue;
        goOn();
        scanOverAnything();
        ++windows;
    }
    look([&] { return SaleHistory(till->database()).count() == sold_ + int(expected.size()); });
    const auto sales = SaleHistory(till->database()).page({.length = 1'000'000});
    std::printf("%d customers, %d sales, %d codes over other windows\n", customers, int(sales.size()) - sold_,
                windows);
    ASSERT_EQ(sales.size(), size_t(sold_) + expected.size());
    for (size_t i = 0; i < expected.size(); ++i) {
        Goods goods;
        for (const SaleLineTotals& each : sales[expected.size() - 1 - i].totals.lines)
            goods[each.line.product.name] += each.line.quantity.value / 1000;
        EXPECT_EQ(told(goods), told(expected[i])) << "customer " << i + 1;
    }
}

}  // namespace
}  // namespace zeq
