#include "app/kit/overlays/notices.h"
#include "tests/sale/rush/hands.h"

namespace zeq {
namespace {

/// Somebody who empties trolleys and looks at the goods, at the money and at nothing else. One item in five
/// is unknown; counts, weights, bottles with their stamps, orders put aside and a locked till come between,
/// and the tax service answers after 0, 0.1 or 1.5 seconds. What each customer brought is in their sale, or
/// was named until it ended. ZEQ_HASTE and ZEQ_HASTE_SEED as for the other hands.
class BlindTrolley : public Hands {
  protected:
    struct Item {
        const Product* goods = nullptr;
        QString code;
        int count = 1;
        /// Typed behind its code.
        QString weight, stamp;
        qint64 quantity() const {
            return goods ? weight.isEmpty() ? 1000 * count : qint64(weight.toDouble() * 1000) : 0;
        }
    };
    using Brought = std::vector<Item>;

    void SetUp() override {
        Hands::SetUp();
        apples = product(u"Алим"_s);
        for (const Product& each : *till->host().answer(CatalogProductsQuery{}))
            if (!linesWithStamps(till->host(), {{.product = each}}).empty() && !each.barcodes.isEmpty())
                bottle = &each;
        ASSERT_TRUE(apples && bottle);
        watching = layerOf(window->findChild<Stage*>()).notices().watch([this] { noteNames(); });
    }
    void TearDown() override {
        watching = {};
        Hands::TearDown();
    }

    /// What stands over the window until somebody closes it.
    QString standing() {
        QString text;
        for (const Notice& each : *layerOf(window->findChild<Stage*>()).notices())
            if (each.persistent) text += each.text + u'\n';
        return text;
    }
    void noteNames() {
        const QString text = standing();
        if (!text.isEmpty()) named += text;
    }
    Item pick() {
        const int what = random.bounded(20);
        const int count = random.bounded(4) ? 1 : random.bounded(2, 12);
        if (what < 4)
            return {nullptr, u"86900%1"_s.arg(random.bounded(10'000'000), 8, 10, QChar(u'0')), count};
        if (what < 15) {
            // Some bring the same again.
            const bool isSame = last && random.bounded(4) == 0;
            if (!isSame) last = shelf[size_t(random.bounded(int(shelf.size())))];
            return {last, last->barcodes.front(), count};
        }
        if (what < 18) return {apples, apples->sku, 1, QString::number(random.bounded(1, 9)) + u".5"_s};
        return {
            bottle, bottle->barcodes.front(), 1, {}, u"%1"_s.arg(++stamps, 32, 16, QChar(u'0')).toUpper()};
    }
    void enter(const Item& item) {
        if (item.count > 1) write(QString::number(item.count) + u'*');
        read(item.code);
        if (!item.stamp.isEmpty()) read(item.stamp);
        if (item.weight.isEmpty()) return;
        write(item.weight);
        // The next code ends it, too; a count would be more digits.
        press(Qt::Key_Return);
    }
    void enterOne(Brought& into) {
        into.push_back(pick());
        enter(into.back());
    }
    void lock() {
        log << u"lock"_s;
        look([&] { return isAtRest() && shows(u"menu-lock"_s); });
        if (!shows(u"menu-lock"_s)) return;
        tap(u"menu-lock"_s);
        if (!look([&] { return shows(u"person-list"_s); })) return wrong("the till isn't locked");
        signIn();
        if (!look([&] { return shows(u"sell-code"_s); })) wrong("the sale hasn't come back");
        settle();
    }
    /// Somebody forgot the milk, and the next one is served meanwhile.
    void putAside() {
        if (inOrder().empty()) return;
        press(Qt::Key_F4);
        Brought other;
        std::swap(own, other);
        enterOne(own);
        enterOne(own);
        serve(false);
        if (HasFailure()) return;
        // His goods may have begun the next order.
        goOn();
        look([&] { return order()->lines.empty(); });
        order().set({});
        press(Qt::Key_F6);
        look([&] { return shows(u"sell-held-picker"_s); });
        press(Qt::Key_Return);
        if (!look([&] { return !order()->lines.empty(); })) return wrong("F6 brings nothing back");
        own = other;
    }

    /// The money is given, and the next trolley is on the counter.
    void serve(bool goesOn) {
        ++customers;
        if (std::ranges::none_of(own, [](const Item& item) { return item.goods; })) {
            own.push_back({shelf.front(), shelf.front()->barcodes.front()});
            enter(own.back());
        }
        const int before = SaleHistory(till->database()).count();
        const auto isPaid = [&] { return SaleHistory(till->database()).count() > before; };
        named = standing() + static_cast<KitTextField*>(spot(u"sell-code"_s).widget)->text() + u'\n';
        press(Qt::Key_F12);
        press(random.bounded(2) ? Qt::Key_F1 : Qt::Key_F2);
        press(Qt::Key_Return);
        Brought next;
        for (int more = goesOn ? random.bounded(4) : 0; more > 0; --more) {
            Item item = pick();
            // Of one kind that is named once and sold once nobody knows which count was which.
            const auto isSame = [&](const Item& other) { return other.code == item.code; };
            if (std::ranges::any_of(next, isSame)) continue;
            next.push_back(item);
            enter(item);
        }
        const auto isConfirmed = [&] {
            if (isPaid()) return true;
            if (!shows(u"sell-payment-dialog"_s)) return false;
            // What was typed behind the Enter may stand there as an amount.
            if (!till->host().answer(LastSaleState{})->payment->canConfirm) press(Qt::Key_F2);
            press(Qt::Key_Return);
            return isPaid();
        };
        if (!look(isConfirmed)) return wrong("nothing is paid");
        check(SaleHistory(till->database()).page({.length = 1}).front());
        own = std::move(next);
        named.clear();
        if (!own.empty()) enterWhatIsNamed();
        noteNames();
    }
    /// Whoever gives the change reads what stands there.
    void enterWhatIsNamed() {
        const auto isOver = [&] {
            if (shows(u"sale-result"_s)) press(Qt::Key_Return);
            return !shows(u"sale-result"_s) && !lastSaleIsPaid();
        };
        if (!look(isOver)) return wrong("the paid sale stays");
        settle();
        const QString text = standing();
        log << u"reads"_s;
        for (const Item& item : own)
            if (item.goods && text.contains(item.code)) enter(item);
    }
    void check(const LocalReceipt& sale) {
        std::map<QString, qint64> sold, brought;
        for (const SaleLineTotals& each : sale.totals.lines)
            sold[each.line.product.name] += each.line.quantity.value;
        for (const Item& item : own) {
            if (item.goods)
                brought[item.goods->name] += item.quantity();
            else if (!named.contains(item.code))
                wrong(item.code.toStdString() + " wasn't named");
        }
        for (const auto& [name, quantity] : sold)
            if (quantity > brought[name]) wrong("somebody else's " + name.toStdString());
        for (const Item& item : own)
            if (item.goods && sold[item.goods->name] < brought[item.goods->name] &&
                !named.contains(item.code))
                wrong(item.goods->name.toStdString() +
                      " is neither sold nor named: " + std::to_string(sold[item.goods->name]) + " of " +
                      std::to_string(brought[item.goods->name]));
    }

    const Product *apples = nullptr, *bottle = nullptr, *last = nullptr;
    Brought own;
    /// Whatever stood there since the customer's last item.
    QString named;
    Watch watching;
    int stamps = 0;
};

TEST_F(BlindTrolley, WhatACustomerBroughtIsSoldOrNamed) {
    SCOPED_TRACE(seed);
    QElapsedTimer time;
    time.start();
    while (time.elapsed() < seconds * 1000 && !HasFailure()) {
        const milliseconds slow[] = {0ms, 100ms, 1500ms};
        taxService.http().clearFaults();
        taxService.http().fail(u"/rest/"_s, Fault::late(slow[random.bounded(3)]), 1'000);
        log << u"|"_s;
        for (int items = random.bounded(3, 12); items > 0 && !HasFailure(); --items) {
            enterOne(own);
            if (random.bounded(40) == 0) putAside();
            if (random.bounded(40) == 0) lock();
        }
        if (!HasFailure()) serve(true);
    }
    std::printf("%d customers\n", customers);
}

}  // namespace
}  // namespace zeq
