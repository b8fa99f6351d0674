/*
 * Sells at random and in a hurry, with digits, keys and codes sent before the windows they are for
 * have opened, and checks that none is lost or lands elsewhere. The current customer's goods are
 * in meant, those of the paid ones in expected, and pay moves them from one to the other. serve
 * enters goods and then pays, and between customers scanOverAnything now and then scans over
 * another window. A step that goes astray calls wrong, and the sale history is compared with
 * expected at the end.
 */
#include "tests/sale/rush/hands.h"

namespace zeq {
namespace {

class TrainedHands : public Hands {
  protected:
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
        // The copy lets pay work out the new price before the till has taken the count in. The
        // order needs a line for back(), which serve has made sure of. A count of 7 becomes 7000
        // thousandths.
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
        // With 12,300 due the division gives 2, and 1 to 3 more make 15,000 to 25,000. Even a due
        // of exactly 10,000 gives at least 15,000, so there is always change.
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
                // The code counts for this customer only if it got into the order. One that was
                // refused aloud leaves meant as it is.
                if (inOrder() != before) ++meant[product.name];
            }
        } else {
            write(QString::number(notes.value));
        }
        Goods next;
        const bool isBlind = random.bounded(3) == 0;
        if (isBlind && isConfirmedUnseen(next)) {
            // The paid goods go to expected, and the code that was read behind the Enter begins
            // the next customer's meant.
            expected.push_back(std::exchange(meant, std::move(next)));
            return;
        }
        if (!look([&] { return shows(u"sell-payment-dialog"_s); })) return wrong("no payment opens");
        // For 12,300 due and 15,000 typed, 12,300 applied and 2,700 change make 15,000 again. The
        // sum is zero until the payment can be confirmed.
        const auto entered = [this] {
            const PaymentSummary& paid = *till->host().answer(LastSaleState{})->payment;
            return paid.canConfirm ? paid.applied + paid.change : Tugriks();
        };
        // The order is priced again for a card, because a late code may have joined it since due
        // was worked out.
        const Tugriks wanted = isCard ? priceOrder(*order(), priceRules(till->host())).due : notes;
        if (!look([&] { return entered() == wanted; }))
            return wrong("typed " + formatMoney(wanted).toStdString() + ", the payment has " +
                         formatMoney(entered()).toStdString());
        // Right behind the first Enter the second one isn't meant for the new window.
        const auto isTaken = [&] {
            // Who looks presses once. After a blind Enter the key is pressed again on each look
            // until the window is gone, as a press that comes too early doesn't count.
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
        // The keeping stage can be over before anybody looks. Then the history, counted before the
        // Enter, has grown.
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
        // This first code gives the order a line, which some of the windows belong to. The same
        // code read again raises the quantity, so a sold one shows as a difference from before.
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
        // meant is empty whenever this method is called. Goods left in the order would make the
        // next serve fail.
        order().set({});
    }
    void tapIfShown(const QString& key) {
        if (shows(key)) tap(key);
    }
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
    // The newest sale comes first: with 2 earlier sales and 3 expected ones, customers 0, 1 and 2
    // have sales[2], [1] and [0]. Goods still in meant belong to somebody who hasn't paid, and
    // aren't compared.
    for (size_t i = 0; i < expected.size(); ++i) {
        Goods goods;
        for (const SaleLineTotals& each : sales[expected.size() - 1 - i].totals.lines)
            goods[each.line.product.name] += each.line.quantity.value / 1000;
        EXPECT_EQ(told(goods), told(expected[i])) << "customer " << i + 1;
    }
}

}  // namespace
}  // namespace zeq
