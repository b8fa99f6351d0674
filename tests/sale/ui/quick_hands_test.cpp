/*
 * Drives the register window with raw key presses and scans that come faster than its windows
 * open, close or get an answer, then checks where the input ended up: in the order, the payment,
 * the codes kept for later or the sale history. Keys go to the native window, so whatever has the
 * focus at that instant receives them. Delays set on the tax service hold the till between two
 * states while more is typed. A delay has to be set before the key that sends the request, and
 * until() then waits for the state to be judged.
 */
#include "app/catalog/catalog.h"
#include "app/checkout/receipt_summary.h"
#include "app/checkout/sale_history.h"
#include "app/core/device_settings.h"
#include "app/core/open_page.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/rows/row_tile.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/sale/scale.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// A cashier whose hands are ahead of the till.
class QuickHands : public Register {
  protected:
    /// Key by key: each may meet another window.
    void hit(const QString& keys) {
        // The 60 ms after each key let the event loop run, so a window may open or close between
        // two characters. toLatin1() yields zero outside Latin-1, so keys must hold digits, signs
        // or Latin letters.
        for (const QChar each : keys) {
            QTest::keyClick(window->windowHandle(), each.toLatin1());
            QTest::qWait(60);
        }
        settle();
    }
    // Neither waits nor settles: what follows reaches the till while this key is still being
    // worked on, which the tests with F12 and an amount depend on.
    void hit(Qt::Key key) { QTest::keyClick(window->windowHandle(), key); }
    // The payment is dereferenced unchecked, so call this after openPayment() or once the payment
    // dialog shows.
    const PaymentSummary& payment() { return *till->host().answer(LastSaleState{})->payment; }
    // Finds the line by product name, the last one if several match. Quantities are thousandths,
    // so 3 pieces are compared as 3000.
    void expectPieces(const QString& name, qint64 pieces) {
        const OrderLine* found = nullptr;
        for (const OrderLine& each : order()->lines)
            if (each.product.name == name) found = &each;
        // A failed assertion leaves this helper and not the test, which goes on with its next
        // step.
        ASSERT_TRUE(found) << name.toStdString();
        EXPECT_EQ(found->quantity, Thousandths(pieces * 1000)) << name.toStdString();
    }
    // The id is read from the order at the time of the call, so there must be a line already.
    QString countKey() { return u"sell-line-"_s + line().product.id + u"-count"_s; }
};

TEST_F(QuickHands, WhatIsTypedOverThePaidSaleIsTheNextCustomers) {
    scan(codeOf(u"Багет"_s));
    payInCash(u"10000"_s);
    hit(u"3*"_s);
    EXPECT_FALSE(shows(u"sale-result"_s));
    scan(codeOf(u"Круассан"_s));
    expectPieces(u"Круассан"_s, 3);

    // The window takes its time to go.
    setMotionPreferences({});
    payInCash(u"100000"_s);
    hit(u"4*"_s);
    scan(codeOf(u"Круассан"_s));
    expectPieces(u"Круассан"_s, 4);

    payInCash(u"100000"_s);
    // Half a code must not be lost with the closing window: its first four characters have to
    // stand in the code field.
    hit(codeOf(u"Багет"_s).first(4));
    EXPECT_EQ(static_cast<KitTextField*>(spot(u"sell-code"_s).widget)->text(), codeOf(u"Багет"_s).first(4));
}

// The scale says nothing, and the window for the weight comes while the hands are elsewhere.
TEST_F(QuickHands, ACountIsNoWeightAndCountsTheNextCode) {
    till->devices().hardware().setScalePort(u"COM9"_s);
    // It falls silent when somebody has begun to type.
    Scale& scale = till->host().answer(ScaleQuery{});
    // One frame with a reading makes the scale one that has answered; below, the reading goes away
    // while the frame count stands still, which is silence.
    scale.set({ScaleReading{0, true}, scale->frames + 1});
    scan(codeOf(u"Алим"_s));
    // The two strings form one count, 1 and then 2* making 12*. A number pad that opened in
    // between would swallow the rest, so after each part the test waits 1200 ms and expects none.
    for (const QString& typed : {u"1"_s, u"2*"_s}) {
        hit(typed);
        scale.set({{}, scale->frames});
        QTest::qWait(1200);
        EXPECT_FALSE(shows(u"number-pad"_s));
    }
    scan(codeOf(u"Круассан"_s));
    expectPieces(u"Круассан"_s, 12);

    until([&] { return shows(u"number-pad"_s); });
    // The pad asks for the apples' weight, but the star turns the 3 into a count for the next
    // code: three baguettes, and the apples are still unweighed.
    hit(u"3*"_s);
    scan(codeOf(u"Багет"_s));
    expectPieces(u"Багет"_s, 3);
    // Split at the star: 4 is kept for the next code and 0.8 is the weight, 800 thousandths. The
    // scan after it adds 4 to the 3 baguettes, which gives 7.
    hit(u"4*0.8"_s);
    hit(Qt::Key_Return);
    until([&] { return !shows(u"number-pad"_s); });
    EXPECT_EQ(line().quantity, Thousandths(800));
    scan(codeOf(u"Багет"_s));
    expectPieces(u"Багет"_s, 7);
}

TEST_F(QuickHands, NobodyMeansOneByAThousand) {
    hit(u"1000*"_s);
    scan(codeOf(u"Багет"_s));
    // The refused count takes its code along, so nothing is sold, and it is used up: the next scan
    // adds a single piece.
    EXPECT_TRUE(order()->lines.empty() && isTold(u"999"_s));
    scan(codeOf(u"Багет"_s));
    expectPieces(u"Багет"_s, 1);
}

TEST_F(QuickHands, TheNextCodeEndsANumberThatIsBeingTyped) {
    scan(codeOf(u"Багет"_s));
    tap(countKey());
    // No Return follows the 7. The scanned code has to confirm it for the baguette and still be
    // sold itself.
    hit(u"7"_s);
    scan(codeOf(u"Круассан"_s));
    until([&] { return order()->lines.size() == 2; });
    expectPieces(u"Багет"_s, 7);
    expectPieces(u"Круассан"_s, 1);
    // Whoever is asked has to answer first.
    tap(countKey());
    // A thousand pieces raise a question instead of being taken. A code scanned before the answer
    // is not sold but named in a message, so the croissants stay at 1.
    hit(u"1000"_s);
    scan(codeOf(u"Круассан"_s));
    until([&] { return isTold(codeOf(u"Круассан"_s)); });
    expectPieces(u"Круассан"_s, 1);
}

TEST_F(QuickHands, ACountWaitsWithItsCodeWhileASaleIsKept) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    hit(Qt::Key_F1);
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(1500ms));
    hit(Qt::Key_Return);
    until([&] { return shows(u"sale-keeping"_s); });
    hit(u"3*"_s);
    scan(codeOf(u"Круассан"_s));
    // An article's number, typed by hand.
    hit(u"2*"_s + codeOf(u"Багет"_s));
    hit(Qt::Key_Return);
    settle();
    // Two entries for two codes: a count is stored with its code and takes no place of its own.
    EXPECT_EQ(till->host().answer(NextCodesState{})->size(), 2);
    // This count has no code yet when the sale is finished. It must outlast the change of windows
    // and meet the chocolate, while the two waiting codes go into the same order with their 3 and
    // 2.
    hit(u"4*"_s);
    until([&] { return shows(u"sale-result"_s); });
    scan(codeOf(u"Хар шоколад 70% 100 г"_s));
    EXPECT_FALSE(shows(u"sale-result"_s));
    expectPieces(u"Круассан"_s, 3);
    expectPieces(u"Багет"_s, 2);
    expectPieces(u"Хар шоколад 70% 100 г"_s, 4);
}

TEST_F(QuickHands, TheAmountIsTypedInOneGoWithThePay) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    // Five digits with 60 ms after each take 300 ms or more. The answer thus comes at once, in the
    // midst of the digits at 120 ms, or after them at 800 ms, and the change must be 15000 - 4900
    // = 10100 in each case.
    for (const milliseconds late : {0ms, 120ms, 800ms}) {
        taxService.http().fail(u"/rest/"_s, Fault::late(late), 3);
        hit(Qt::Key_F12);
        hit(u"15000"_s);
        until([&] { return shows(u"sell-payment-dialog"_s); });
        settle();
        QTest::qWait(100);
        EXPECT_EQ(payment().change, Tugriks(10'100)) << late.count();
        key(Qt::Key_Escape);
        until([&] { return !lastSaleIsPaid(); });
        taxService.http().clearFaults();
        settle();
    }
    // By card, and nothing is confirmed unseen.
    taxService.http().fail(u"/rest/"_s, Fault::late(400ms), 3);
    hit(Qt::Key_F12);
    hit(Qt::Key_F2);
    // Pressed before the dialog can be seen. F2 may fill in the 4900 that are due, but this Return
    // must not confirm them: the payment stays confirmable and the history stays empty.
    hit(Qt::Key_Return);
    hit(u"3"_s);
    until([&] { return shows(u"sell-payment-dialog"_s); });
    settle();
    QTest::qWait(100);
    EXPECT_TRUE(payment().canConfirm);
    EXPECT_EQ(payment().applied, Tugriks(4'900));
    EXPECT_EQ(SaleHistory(till->database()).count(), 0);
}

// A pad or a note stands above the order, and the hands go on below it.
TEST_F(QuickHands, TheOrdersKeysTakeAlongWhatIsTypedAboveIt) {
    till->settings().setRegisterItemsHidden(false);
    scan(codeOf(u"Багет"_s));
    openPayment();
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    // Waits for applied and change together, for they add up to 50000 only when all five digits
    // have arrived: with 14700 due, 14700 and 35300. Escape then leaves the order unpaid for the
    // next round.
    const auto paysAndReturns = [this](Tugriks due) {
        until([&] { return shows(u"sell-payment-dialog"_s); });
        until([&] { return payment().applied + payment().change == Tugriks(50'000); });
        EXPECT_EQ(payment().due, due);
        hit(Qt::Key_Escape);
        until([&] { return !lastSaleIsPaid() && !shows(u"sell-payment-dialog"_s); });
        settle();
    };
    for (const milliseconds late : {0ms, 400ms}) {
        taxService.http().fail(u"/rest/"_s, Fault::late(late), 3);
        tap(u"sell-line-keys"_s);
        // The 3 is left unconfirmed in the pad. F12 has to take it into the line before the sum
        // due is worked out.
        hit(u"3"_s);
        hit(Qt::Key_F12);
        hit(u"50000"_s);
        paysAndReturns(Tugriks(3 * 4'900));
        taxService.http().clearFaults();
    }
    tap(u"sell-line-note"_s);
    hit(u"warm"_s);
    hit(Qt::Key_F12);
    hit(u"50000"_s);
    paysAndReturns(Tugriks(3 * 4'900));
    EXPECT_EQ(line().note, u"warm"_s);

    // What can't be sold isn't paid past.
    tap(u"sell-line-keys"_s);
    // Zero is no quantity to sell, so F12 must leave the pad open and start no payment.
    hit(u"0"_s);
    hit(Qt::Key_F12);
    settle();
    EXPECT_TRUE(shows(u"number-pad"_s));
    EXPECT_FALSE(lastSaleIsPaid());
    hit(u"2"_s);
    // F4 puts the order aside and must take the 2 from the pad along, which shows when F6 brings
    // the order back.
    hit(Qt::Key_F4);
    until([&] { return order()->lines.empty(); });
    hit(Qt::Key_F6);
    // F6 may open a choice or bring the order back directly; Return is needed in the first case
    // alone.
    until([&] { return layerOf(window->findChild<Stage*>()).isOpen() || !order()->lines.empty(); });
    if (order()->lines.empty()) hit(Qt::Key_Return);
    until([&] { return !order()->lines.empty(); });
    expectPieces(u"Багет"_s, 2);

    // A weight that was asked for, too: it comes by way of another flow.
    scan(codeOf(u"Алим"_s));
    // Two kilograms at 8900 join two baguettes at 4900, so 27600 are due.
    hit(u"2"_s);
    hit(Qt::Key_F12);
    hit(u"50000"_s);
    paysAndReturns(Tugriks(2 * 4'900 + 2 * 8'900));
}

// The focus has stayed in the number that was pressed last.
TEST_F(QuickHands, ACountThatIsTypedInALineIsForTheNextCode) {
    till->settings().setOrderInOneColumn(true);
    scan(codeOf(u"Багет"_s));
    // Each number replaces the one before, and moving the focus to the code field ends it: 2, then
    // 5 and not 25.
    for (const QString& pieces : {u"2"_s, u"5"_s}) {
        spot(countKey()).focus();
        hit(pieces);
        spot(u"sell-code"_s).focus();
        settle();
    }
    spot(countKey()).focus();
    // Typed into the baguette's own field, yet the star makes it a count for the next code, so the
    // field must fall back to 5.
    hit(u"3*"_s);
    scan(codeOf(u"Круассан"_s));
    expectPieces(u"Багет"_s, 5);
    expectPieces(u"Круассан"_s, 3);
}

TEST_F(QuickHands, ACountInThePaymentLeavesNoAmount) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    hit(u"2*"_s);
    EXPECT_EQ(payment().applied, Tugriks());
    // The x makes the amount unreadable, so Return must not pay. The 10000 typed next stands
    // alone: with anything left from before, the change would not be 5100.
    hit(u"5000x"_s);
    hit(Qt::Key_Return);
    settle();
    EXPECT_TRUE(shows(u"sell-payment-dialog"_s)) << "something in it wasn't taken";
    hit(u"10000"_s);
    hit(Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    EXPECT_EQ(changeOf(*till->host().answer(LastSaleState{})->receipt), Tugriks(5'100));
}

// The paid sale still stands, and the next customer's goods wait below it.
TEST_F(QuickHands, PayAndTheAmountAreForWhatWaitsBehindThePaidSale) {
    scan(codeOf(u"Багет"_s));
    // The amount is typed once while the receipt is still awaited and once over the finished sale.
    // In the first case Return must close the result before the payment can show.
    for (const bool isKeeping : {true, false}) {
        openPayment();
        hit(Qt::Key_F1);
        taxService.http().fail(u"/rest/receipt"_s, Fault::late(1500ms));
        hit(Qt::Key_Return);
        until([&] { return shows(u"sale-keeping"_s); });
        scan(codeOf(u"Круассан"_s));
        if (!isKeeping) until([&] { return shows(u"sale-result"_s); });
        hit(Qt::Key_F12);
        hit(u"50000"_s);
        if (isKeeping) {
            until([&] { return shows(u"sale-result"_s); });
            settle();
            hit(Qt::Key_Return);
        }
        until([&] { return shows(u"sell-payment-dialog"_s); });
        until([&] { return payment().applied + payment().change == Tugriks(50'000); });
        // One in both rounds, because the second round begins by paying the croissant that the
        // first one left.
        expectPieces(u"Круассан"_s, 1);
        hit(Qt::Key_Escape);
        until([&] { return !shows(u"sell-payment-dialog"_s); });
        settle();
    }
}

TEST_F(QuickHands, ACountWhileThePaymentIsCheckedIsThisOrders) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    taxService.http().fail(u"/rest/"_s, Fault::late(700ms), 3);
    hit(Qt::Key_F12);
    // The order is not paid yet while the check runs, so the count and its code belong to it, and
    // no digit may turn up as an amount.
    hit(u"3*"_s);
    scan(codeOf(u"Круассан"_s));
    until([&] { return shows(u"sell-payment-dialog"_s); });
    settle();
    expectPieces(u"Круассан"_s, 3);
    EXPECT_EQ(payment().applied, Tugriks());
    picture(u"31-payment-large"_s, {{1024, 768}}, 1.5);
}

TEST_F(QuickHands, ADigitThatComesLateBeginsANewNumber) {
    scan(codeOf(u"Багет"_s));
    tap(u"keypad-1"_s);
    tap(u"keypad-2"_s);
    expectPieces(u"Багет"_s, 12);
    // Digits pressed close together form one number, 1 and 2 making 12. After more than two
    // seconds the 3 stands alone instead of making 123.
    QTest::qWait(2100);
    tap(u"keypad-3"_s);
    expectPieces(u"Багет"_s, 3);
}

TEST_F(QuickHands, ANumberThatCantBeSoldIsExplainedAndNotPaidPast) {
    till->settings().setOrderInOneColumn(true);
    scan(codeOf(u"Багет"_s));
    const auto status = [this] {
        return static_cast<RowTile*>(spot(u"sell-line-"_s + line().product.id + u"-open"_s).widget)
            ->content()
            .status;
    };
    // A piece can't be halved and zero can't be sold. F12 is held back and the focus returns to
    // the field; leaving the field then drops both the text and its error.
    for (const QString& typed : {u"2.5"_s, u"0"_s}) {
        spot(countKey()).focus();
        type(typed);
        EXPECT_EQ(status(), u"Буруу тоо"_s) << typed.toStdString();
        key(Qt::Key_F12);
        EXPECT_FALSE(lastSaleIsPaid()) << typed.toStdString();
        EXPECT_TRUE(spot(countKey()).widget->isAncestorOf(focus()));
        spot(u"sell-code"_s).focus();
        settle();
        EXPECT_EQ(status(), QString()) << typed.toStdString();
        EXPECT_EQ(static_cast<NumberField*>(spot(countKey()).widget)->error(), QString());
    }
    // The second time he means what stands there.
    spot(countKey()).focus();
    type(u"2.5"_s);
    key(Qt::Key_F12);
    EXPECT_FALSE(lastSaleIsPaid());
    openPayment();
    // The 2 was taken as soon as it was typed, before .5 made the number invalid, so two pieces
    // are due and not two and a half.
    EXPECT_EQ(payment().due, Tugriks(2 * 4'900));
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    settle();
    spot(countKey()).focus();
    type(u"0"_s);
    type(u"4"_s);
    EXPECT_EQ(line().quantity, Thousandths(4000));
    openPayment();
    EXPECT_EQ(payment().due, Tugriks(4 * 4'900));
}

TEST_F(QuickHands, AStampIsReadTogetherWithItsBottle) {
    const Product* wine = nullptr;
    // Picks a product by asking which one would need stamps in an order, so the test depends on no
    // name.
    for (const Product& each : *till->host().answer(CatalogProductsQuery{}))
        if (!linesWithStamps(till->host(), {{.product = each}}).empty()) wine = &each;
    ASSERT_TRUE(wine);
    const QString stamp = u"0123456789ABCDEF0123456789ABCDEF"_s, code = codeOf(wine->name);
    scan(stamp);
    EXPECT_TRUE(isTold(u"Онцгой татварын тэмдэг"_s));
    EXPECT_FALSE(shows(u"sell-not-found"_s)) << "nobody makes a product of it";
    scan(code);
    // The same stamp now has a bottle in the order to belong to. A third scan must be refused and
    // not stored twice.
    scan(stamp);
    ASSERT_EQ(order()->stamps.size(), 1u);
    EXPECT_EQ(order()->stamps.begin()->second, QStringList{stamp});
    scan(stamp);
    EXPECT_TRUE(isTold(u"аль хэдийн"_s));
    openPayment();
}

TEST_F(QuickHands, AQuantityThatGrowsKeepsItsStamps) {
    const Product* wine = nullptr;
    for (const Product& each : *till->host().answer(CatalogProductsQuery{}))
        if (!linesWithStamps(till->host(), {{.product = each}}).empty()) wine = &each;
    ASSERT_TRUE(wine);
    scan(codeOf(wine->name));
    QStringList ten;
    for (int i = 0; i < 10; ++i)
        ten << u"0123456789ABCDEF0123456789ABCDE"_s + QString::number(i);
    // The quantity comes first, so that ten bottles are there for the ten different stamps.
    editOrder(order(), setOrderLineQuantity, wine->id, Thousandths(10'000));
    editOrder(order(), setOrderStampCodes, wine->id, ten);
    // The first digit takes no bottle away.
    tap(u"keypad-1"_s);
    tap(u"keypad-2"_s);
    EXPECT_EQ(line().quantity, Thousandths(12'000));
    ASSERT_TRUE(order()->stamps.contains(wine->id));
    EXPECT_EQ(order()->stamps.at(wine->id), ten);
    // After the pause 9 is a number of its own and no longer part of 129. It is below the ten
    // stamps, so all of them are dropped.
    QTest::qWait(2100);
    tap(u"keypad-9"_s);
    EXPECT_TRUE(order()->stamps.empty()) << "nobody knows which went back";
}

TEST_F(QuickHands, WhatWasUnknownIsSoldOnceTheCatalogueHasIt) {
    const QString code = u"4009900000001"_s;
    hit(u"2*"_s);
    scan(code);
    ASSERT_TRUE(shows(u"sell-not-found"_s));
    // Leaves the page while the code is still unknown; on return it must be looked up again and
    // sold with its count of 2.
    tap(u"menu-drawer"_s);
    QuickAddProductCommand add;
    add.name = u"Гялгар уут"_s;
    add.barcode = code;
    add.price = u"200"_s;
    waitFor(till->host().carryOut(std::move(add)));
    tap(u"menu-sell"_s);
    EXPECT_FALSE(shows(u"sell-not-found"_s));
    expectPieces(u"Гялгар уут"_s, 2);
}

TEST_F(QuickHands, WhoGivesHisNumberFirstKeepsItWithHisGoods) {
    const auto& members = till->host().answer(MembersQuery{});
    until([&] { return !members->empty(); });
    scan(codeOf(u"Багет"_s));
    key(Qt::Key_F4);
    // The member is set on the empty order that F4 leaves. Bringing the held goods back must join
    // them with him and not replace him.
    editOrder(order(), setOrderMember, std::optional(members->front().id));
    key(Qt::Key_F6);
    key(Qt::Key_Return);
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_EQ(order()->customerId, members->front().id);
}

}  // namespace
}  // namespace zeq
