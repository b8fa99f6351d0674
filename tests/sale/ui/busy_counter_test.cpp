/*
 * Drives the selling window as a cashier would, by scans, taps and keys, and breaks in between two
 * steps: the till is locked, a colleague signs in, a printer or server fails, the layout changes
 * or the program restarts. Each test then looks at what is on the screen, in the current order, on
 * paper or in the till's database. Work that ends later is awaited with until() on a visible
 * result, and settle() comes before checks that need the window at rest. The order, the held
 * orders and the payment state belong to the till, so they are asked through its host and not kept
 * by the tests.
 */
#include "app/admin/payment_request.h"
#include "app/checkout/sale_history.h"
#include "app/core/device_settings.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/kit/rows/row_tile.h"
#include "app/members/members_module.h"
#include "app/receipts/receipt_copy.h"
#include "app/sale/order_edits.h"
#include "app/sale/parked_orders.h"
#include "app/sale/scale.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// What happens between two moments of a counter: somebody goes, something fails, hands are quicker.
class BusyCounter : public Register {
  protected:
    // Goes through the PIN sign-in directly, not through its buttons, then opens the selling page
    // so that the next scan lands in an order. The callers lock the till and settle before it,
    // since somebody else is still signed in until then.
    void signInAs(const QString& staff, const QString& pin) {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(staff));
        signIn.setPinDigits(pin);
        run(signIn.submitPinSignIn());
        settle();
        tap(u"menu-sell"_s);
    }
    // Needs at least one stored sale, because front() of an empty page is undefined. The answer
    // changes with the next payment, so an id that is needed later has to be taken at once.
    LocalReceipt lastSale() { return SaleHistory(till->database()).page({.length = 1}).front(); }
};

// Failed receipts gather in one message: first 0001, then 0001 and 0002. Sale 0003 prints once
// there is a printer again, but the two old numbers stay until their own paper has come out.
TEST_F(BusyCounter, AReceiptThatFailsAfterTheNextScanIsToldOf) {
    scan(codeOf(u"Багет"_s));
    // With the folder of the bills gone, printing fails from here on, while the sales themselves
    // go through.
    QDir(folder.path() + u"/printers/bills"_s).removeRecursively();
    payInCash(u"10000"_s);
    scan(codeOf(u"Круассан"_s));
    EXPECT_FALSE(shows(u"sale-result"_s));
    EXPECT_EQ(order()->lines.size(), 1u);
    until([&] { return isTold(u"Баримт №0001 хэвлэгдсэнгүй"_s); });
    payInCash(u"10000"_s);
    scan(codeOf(u"Круассан"_s));
    until([&] { return isTold(u"Баримт №0001, №0002 хэвлэгдсэнгүй"_s); });

    // Taken before the third sale, after which lastSale() would give another receipt.
    const QString second = lastSale().id;
    addPrinter();
    payInCash(u"10000"_s);
    until([&] { return printed(u"ZEQ 0003"_s) == 1; });
    settle();
    key(Qt::Key_Return);
    key(Qt::Key_F7);
    until([&] { return shows(u"receipt-reprint"_s); });
    tap(u"receipts-row-"_s + second);
    tap(u"receipt-reprint"_s);
    // The reprint of 0002 strikes that number alone from the message; 0001 is still owed.
    until([&] { return isTold(u"Баримт №0001 хэвлэгдсэнгүй"_s); });
    EXPECT_EQ(printed(u"ZEQ 0002"_s), 1);

    // The next customer's goods don't wait for the paper.
    key(Qt::Key_Escape);
    scan(codeOf(u"Багет"_s));
    // The offer in the message prints what is left, which is 0001, while a new order is already
    // open. That order must keep its one line.
    tap(u"message-offer"_s);
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    until([&] { return !isTold(u"№0001"_s); });
    EXPECT_EQ(order()->lines.size(), 1u);
}

// "5*" sets a count for the next scan. If it outlived the order, the croissant would come in as
// 5000 thousandths for a customer who wants one piece, which is 1000.
TEST_F(BusyCounter, ACountThatWasTypedForOneCustomerIsNotTheNextOnes) {
    const auto next = [this](const QString& name) {
        type(u"5*"_s);
        // F4 puts the order aside at once. F8 first asks whether to clear it, so the "clear" case
        // presses it a second time to agree.
        name == u"hold"_s ? key(Qt::Key_F4) : key(Qt::Key_F8);
        if (name == u"clear"_s) key(Qt::Key_F8);
        ASSERT_TRUE(order()->lines.empty());
        scan(codeOf(u"Круассан"_s));
        EXPECT_EQ(line().quantity, Thousandths(1000)) << name.toStdString();
    };
    scan(codeOf(u"Багет"_s));
    next(u"hold"_s);
    next(u"clear"_s);
    // The croissant of the last round is still in the order, so F6 can't open the held orders and
    // a message says to deal with this order first.
    key(Qt::Key_F6);
    EXPECT_TRUE(isTold(u"Эхлээд энэ захиалгыг"_s)) << "the key has no button while there is an order";
}

// The till may be locked meanwhile.
TEST_F(BusyCounter, AReceiptPrintsAlsoWhenNobodyWaitsForIt) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    type(u"10000"_s);
    QTest::keyClick(focus(), Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    // Locked as soon as the result shows, without waiting for the paper, so that the printing ends
    // with nobody signed in.
    till->lock();
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    settle();

    signIn();
    settle();
    // The same once more with a printer that fails: the message about 0002 must appear although
    // the till is locked.
    QDir(folder.path() + u"/printers/bills"_s).removeRecursively();
    scan(codeOf(u"Багет"_s));
    openPayment();
    type(u"10000"_s);
    QTest::keyClick(focus(), Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    till->lock();
    until([&] { return isTold(u"Баримт №0002 хэвлэгдсэнгүй"_s); });
}

TEST_F(BusyCounter, ARepaidDebtOpensTheDrawerAndLetsTheMemberGo) {
    const auto& members = till->host().answer(MembersQuery{});
    // The members arrive some time after the start, and the reference follows them. Without the
    // wait, find() could give the end of an empty list, which must not be dereferenced.
    until([&] { return !members->empty(); });
    const MemberProfile member = *std::ranges::find(*members, u"Б. Мөнхбат"_s, &MemberProfile::name);
    till->database().run("UPDATE mirror_loan_balances SET balance_minor = 15000 WHERE id = ?", member.id);
    tap(u"sell-member"_s);
    type(member.phone);
    key(Qt::Key_Return);
    ASSERT_EQ(order()->customerId, member.id);
    // The drawer may have been opened before, so the pulses are counted first and the repayment
    // must add exactly one.
    const auto pulses = printed(u"drawer"_s);
    tap(u"sell-repay"_s);
    tap(u"repayment-full"_s);
    key(Qt::Key_Return);
    until([&] { return printed(u"drawer"_s) == pulses + 1; });
    settle();
    EXPECT_TRUE(isTold(u"Төлбөр бүртгэгдлээ"_s));
    // Once the debt is paid the member leaves the order; otherwise the next customer would buy in
    // that name.
    EXPECT_FALSE(order()->customerId);
    EXPECT_EQ(till->host().answer(MemberDebtQuery{{}, member.id}), Tugriks());
}

// Whoever stands there can't tell: the money may come a minute later, behind the cash.
TEST_F(BusyCounter, MoneyForADebtThatHasNotComeIsLookedForLater) {
    const auto& members = till->host().answer(MembersQuery{});
    until([&] { return !members->empty(); });
    const MemberProfile member = *std::ranges::find(*members, u"Б. Мөнхбат"_s, &MemberProfile::name);
    till->database().run("UPDATE mirror_loan_balances SET balance_minor = 15000 WHERE id = ?", member.id);
    tap(u"sell-member"_s);
    type(member.phone);
    key(Qt::Key_Return);
    tap(u"sell-repay"_s);
    const auto& methods = *till->host().answer(PaymentMethodsQuery{});
    tap(u"repayment-method-"_s + std::ranges::find(methods, PaymentKind::qpay, &PaymentMethod::kind)->id);
    tap(u"repayment-full"_s);
    key(Qt::Key_Return);
    until([&] { return shows(u"payment-request-later"_s); });
    EXPECT_FALSE(shows(u"payment-request-no"_s)) << "nobody can know yet";
    tap(u"payment-request-later"_s);
    until([&] { return isTold(u"мөнгө орсныг баталгаажуулахад"_s); });
    picture(u"24-repayment-awaited"_s);
    tap(u"repayment-cancel"_s);
    // Cancelling the dialog changes nothing in the debt: the whole 15 000 is still owed while the
    // request is open.
    EXPECT_EQ(till->host().answer(MemberDebtQuery{{}, member.id}), Tugriks(15'000));
    // The status in the head leads back to the request that was put off, without the member or the
    // repayment dialog being opened again.
    tap(u"refunds-status"_s);
    until([&] { return shows(u"payment-request-yes"_s); });
    tap(u"payment-request-yes"_s);
    until([&] { return till->host().answer(MemberDebtQuery{{}, member.id}).isZero(); });
}

TEST_F(BusyCounter, WhatCantBeSavedStillShows) {
    const auto bread = [this] { return u"sell-line-"_s + product(u"Багет"_s)->id; };
    // Without its table the order can't be stored. Both scans must still reach the screen and add
    // up to 2000 thousandths.
    till->database().run("ALTER TABLE local_parked_orders RENAME TO elsewhere");
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(shows(bread()));
    scan(codeOf(u"Багет"_s));
    EXPECT_EQ(line().quantity, Thousandths(2000));
    till->database().run("ALTER TABLE elsewhere RENAME TO local_parked_orders");
    // No scan follows the repair, so the row can come only from the till trying again by itself.
    // It is one row, though two scans had failed to be saved.
    until([&] {
        return till->database().value<qint64>("SELECT COUNT(*) FROM local_parked_orders") == qint64(1);
    });
}

// The order of whoever was there before goes among the held ones when a colleague signs in, and
// the colleague starts with an empty order.
TEST_F(BusyCounter, AColleagueFindsTheOldOrderAmongThosePutAside) {
    scan(codeOf(u"Багет"_s));
    till->lock();
    settle();
    signInAs(u"staff-cashier"_s, u"4444"_s);
    EXPECT_TRUE(order()->lines.empty());
    key(Qt::Key_F6);
    const Spot held = spot(u"sell-held-1"_s);
    ASSERT_TRUE(held);
    // The static cast checks nothing, so the key has to stay on a RowTile. The assertion above
    // keeps a widget that wasn't found from being read. The subtitle is what tells the colleague
    // whose order it is.
    EXPECT_TRUE(static_cast<RowTile*>(held.widget)->content().subtitle.contains(u"Тэмүүлэн"));
    picture(u"23-colleagues-order"_s);
    key(Qt::Key_Escape);

    // Nor is a chosen member his customer.
    editOrder(order(), setOrderMember, std::optional(u"somebody"_s));
    // This order has a member but no lines. There is nothing to put aside, and yet the member must
    // not be left for the next person.
    till->lock();
    settle();
    signIn();
    settle();
    EXPECT_FALSE(order()->customerId);
}

// His access may end at any moment of a payment.
TEST_F(BusyCounter, WhoGoesBeforeHeHasConfirmedLeavesNoPaymentBehind) {
    scan(codeOf(u"Багет"_s));
    openPayment();
    till->lock();
    settle();
    EXPECT_FALSE(*till->host().answer(OrderBeingPaidQuery{}));
    EXPECT_FALSE(shows(u"sell-payment-dialog"_s));
    signIn();
    settle();
    EXPECT_EQ(order()->lines.size(), 1u) << "he finds it where it was";

    // The late answer holds the sale at its checking stage long enough for the till to be locked
    // in the middle of it.
    taxService.http().fail(u"/rest/"_s, Fault::late(800ms));
    key(Qt::Key_F12);
    until([&] { return shows(u"sale-checking"_s); });
    till->lock();
    settle();
    EXPECT_FALSE(*till->host().answer(OrderBeingPaidQuery{}));
    EXPECT_FALSE(shows(u"sale-checking"_s));
    signInAs(u"staff-cashier"_s, u"4444"_s);
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_EQ(till->host().answer(HeldOrdersQuery{})->size(), 1u);
    // The interrupted check must not leave a sale in the history either.
    EXPECT_EQ(SaleHistory(till->database()).count(), 0);
}

// The call number is given to the order when the payment opens in counter mode. It belongs to that
// attempt: it isn't stored with the parked order, and a sale made later in register mode has none.
TEST_F(BusyCounter, ANumberThatIsCalledOutStaysAtTheCounter) {
    tap(u"sell-mode-counter"_s);
    scan(codeOf(u"Багет"_s));
    openPayment();
    EXPECT_FALSE(order()->source.reference.isEmpty());
    // The power may fail here.
    const auto stored =
        loadParkedOrders(till->database(), ParkedKind::current, *till->host().answer(CatalogProductsQuery{}));
    ASSERT_EQ(stored.size(), 1u);
    // The line has been saved but not the number, so an order read back after a power cut doesn't
    // carry a number from an unfinished payment.
    EXPECT_EQ(stored[0].order.source.reference, QString());
    till->lock();
    settle();
    signIn();
    settle();
    tap(u"sell-mode-register"_s);
    payInCash(u"10000"_s);
    EXPECT_EQ(lastSale().callNumber, QString());
}

// The server may take its time to give the number, and the cashier be gone by then.
TEST_F(BusyCounter, ASaleThatNobodyHasSeenShowsItselfToTheNext) {
    tap(u"sell-mode-counter"_s);
    scan(codeOf(u"Багет"_s));
    openPayment();
    // The late server leaves time to lock the till before the result of the sale has been shown to
    // anybody.
    server.http().fail(u"/v1/sync/"_s, Fault::late(800ms), 3);
    type(u"10000"_s);
    key(Qt::Key_Return);
    until([&] { return !lastSaleIsPaid(); });
    till->lock();
    settle();
    signIn();
    // The sale ended behind the lock, so its result has to wait for the next sign-in. The receipt
    // and the call number must be there as well.
    until([&] { return shows(u"sale-result"_s); });
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    EXPECT_FALSE(lastSale().callNumber.isEmpty());
}

// Goods sold by weight wait for the scale only while it speaks. A silent scale brings up the
// number pad at once, and so does one that goes silent while a bag is waiting.
TEST_F(BusyCounter, AScaleThatSaysNothingIsNotWaitedFor) {
    till->devices().hardware().setScalePort(u"COM9"_s);
    Scale& scale = till->host().answer(ScaleQuery{});
    const QString apples = codeOf(u"Алим"_s);
    scan(apples);
    until([&] { return shows(u"number-pad"_s); });
    type(u"1.35"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(line().quantity, Thousandths(1350));

    // It is unplugged between two bags, when the second has been scanned.
    const auto speak = [&scale] { scale.set({ScaleReading{0, true}, scale->frames + 1}); };
    // A speaking scale is played by a reading of zero together with a frame count that is one
    // higher at every call. Nothing has been put on it yet, so the bag goes on waiting.
    speak();
    scan(apples);
    // It never stops: its port is missing here, and each new try would silence it.
    for (const QDeadlineTimer end(1300ms); !end.hasExpired(); speak())
        QTest::qWait(20);
    EXPECT_FALSE(shows(u"number-pad"_s));
    // No reading and no new frame: that is how the unplugged scale looks, and the waiting bag now
    // asks for its weight by hand.
    scale.set({{}, scale->frames});
    until([&] { return shows(u"number-pad"_s); });
    type(u"0.8"_s);
    key(Qt::Key_Return);
    // The second bag is added to the first: 1350 + 800 = 2150.
    EXPECT_EQ(line().quantity, Thousandths(2150));
}

// Whoever presses "Жин…" means the bag that waits.
TEST_F(BusyCounter, AWeightThatIsTypedForTheSecondBagComesOnTop) {
    till->devices().hardware().setScalePort(u"COM9"_s);
    Scale& scale = till->host().answer(ScaleQuery{});
    add(u"Алим", 1350);
    const QString count = u"sell-line-"_s + line().product.id + u"-count"_s;
    for (const bool isOne : {false, true}) {
        till->settings().setOrderInOneColumn(isOne);
        settle();
        const Thousandths before = line().quantity;
        scan(codeOf(u"Алим"_s));
        // A scale that speaks but shows zero keeps the scanned bag waiting, without a number pad
        // in the way.
        scale.set({ScaleReading{0, true}, scale->frames + 1});
        settle();
        // The weight is typed through a different button in each layout: the keys of the line in
        // one column, the count itself otherwise.
        tap(isOne ? u"sell-line-keys"_s : count);
        type(u"0.8"_s);
        key(Qt::Key_Return);
        // The first round goes from 1350 to 2150, the second from 2150 to 2950.
        EXPECT_EQ(line().quantity, before + Thousandths(800));
    }
    // A weight grows while it is typed, and "−" takes 100 g.
    spot(count).focus();
    type(u"0.85"_s);
    // No bag waits any more, so 0.85 takes the place of 2950 instead of being added. The
    // half-typed "0." on the way there must not be called a wrong number.
    EXPECT_EQ(line().quantity, Thousandths(850));
    EXPECT_FALSE(isTold(u"Буруу тоо"_s));
    tap(count + u"-less"_s);
    EXPECT_EQ(line().quantity, Thousandths(750));
}

TEST_F(BusyCounter, WhetherToCloseIsAskedOfWhoeverIsThere) {
    scan(codeOf(u"Багет"_s));
    // close() returns false when the window refuses to shut; here the order still has a line, so a
    // question is put first.
    EXPECT_FALSE(window->close());
    settle();
    ASSERT_TRUE(shows(u"question-yes"_s));
    till->lock();
    settle();
    // The question goes away with the person it was put to. Otherwise it would lie over a locked
    // till, and closing is now possible without it.
    EXPECT_FALSE(shows(u"question-yes"_s));
    EXPECT_TRUE(window->close());
}

TEST_F(BusyCounter, AHalfFilledFormIsNotShutByASlip) {
    // Opens the page of tags the way the menu does, by writing the change to the host.
    till->host().write(OpenMenuChange{{}, u"catalog.tags"_s});
    settle();
    tap(u"tags-new"_s);
    type(u"abc"_s);
    EXPECT_FALSE(window->close());
    settle();
    // "No" keeps the form with its text, so it can still be saved. After that nothing is left to
    // lose, and the window shuts without asking.
    tap(u"question-no"_s);
    tap(u"tag-save"_s);
    EXPECT_TRUE(window->close());
}

TEST_F(BusyCounter, ATapBesideThePaidSaleBeginsTheNext) {
    scan(codeOf(u"Багет"_s));
    payInCash(u"10000"_s);
    until([&] { return printed(u"ZEQ 0001"_s) == 1; });
    QTest::qWait(600);
    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {4, 400});
    settle();
    EXPECT_FALSE(shows(u"sale-result"_s));
    // With the focus in the code field, the next code goes into a new order without another tap.
    EXPECT_TRUE(spot(u"sell-code"_s).widget->isAncestorOf(focus()));
}

TEST_F(BusyCounter, TheOtherLayoutTakesOverInTheMiddleOfAnOrder) {
    tap(u"sell-mode-counter"_s);
    scan(codeOf(u"Багет"_s));
    // One scan before the loop and one after each of the three switches make 4000 thousandths. The
    // last value is true, so the positions below are those of the single column.
    for (const bool isOne : {true, false, true}) {
        till->settings().setOrderInOneColumn(isOne);
        settle();
        scan(codeOf(u"Багет"_s));
    }
    EXPECT_EQ(line().quantity, Thousandths(4000));
    // Heights are taken relative to the window, because widgets of different parents can't be
    // compared by their own y().
    const auto top = [this](const QString& key) {
        QWidget* widget = spot(key).widget;
        return widget ? widget->mapTo(window.get(), QPoint()).y() : -1;
    };
    const QString bread = u"sell-line-"_s + product(u"Багет"_s)->id;
    EXPECT_LT(top(u"sell-member"_s), top(bread));
    EXPECT_LT(top(bread), top(u"sell-clear"_s));
    spot(bread + u"-count"_s).focus();
    type(u"7"_s);
    EXPECT_EQ(line().quantity, Thousandths(7000));
    payInCash(u"100000"_s);
    // The sale still gets its call number, so counter mode has outlasted the three switches.
    EXPECT_FALSE(lastSale().callNumber.isEmpty());
}

// The first digit after a scan or a step begins a new number, and further digits extend it: 5,
// then 0, gives 50. A scan adds one to it, 51, and erasing takes off the last digit, which leaves
// 5; a 2 then makes 52. Clearing forgets what was typed but keeps 52, so the following 3 starts
// again at 3.
TEST_F(BusyCounter, DigitsScansAndStepsMakeOneQuantity) {
    const QString count = u"sell-line-"_s + product(u"Багет"_s)->id + u"-count"_s;
    scan(codeOf(u"Багет"_s));
    const auto expect = [&](const QString& press, qint64 pieces) {
        press == u"scan" ? scan(codeOf(u"Багет"_s)) : tap(press);
        EXPECT_EQ(line().quantity, Thousandths(pieces * 1000)) << press.toStdString();
    };
    expect(u"keypad-1"_s, 1);
    expect(count + u"-more"_s, 2);
    expect(count + u"-less"_s, 1);
    expect(u"keypad-5"_s, 5);
    expect(u"keypad-0"_s, 50);
    expect(u"scan"_s, 51);
    expect(u"keypad-erase"_s, 5);
    expect(u"keypad-2"_s, 52);
    expect(u"keypad-clear"_s, 52);
    expect(u"keypad-3"_s, 3);
    expect(u"keypad-0"_s, 30);
}

// The card was charged: neither another way of selling nor a colleague charges it again.
TEST_F(BusyCounter, MoneyThatWasGivenGoesAlongWithTheOrder) {
    scan(codeOf(u"Багет"_s));
    chargeInVain();
    const auto expectPaid = [this] {
        openPayment();
        EXPECT_TRUE(till->host().answer(LastSaleState{})->payment->canConfirm);
        EXPECT_TRUE(isTold(u"төлж байсан"_s));
        key(Qt::Key_Escape);
    };
    tap(u"sell-mode-counter"_s);
    expectPaid();
    till->lock();
    settle();
    signInAs(u"staff-cashier"_s, u"4444"_s);
    // An order without money is put aside when a colleague signs in. This one has been paid for,
    // so it stays in front of whoever comes next.
    ASSERT_EQ(order()->lines.size(), 1u);
    expectPaid();
}

// One part has come by phone, the other won't.
TEST_F(BusyCounter, APartThatHasArrivedStaysWithTheOrder) {
    const auto way = [this](PaymentKind kind) {
        const auto& methods = *till->host().answer(PaymentMethodsQuery{});
        return std::ranges::find(methods, kind, &PaymentMethod::kind)->id;
    };
    scan(codeOf(u"Багет"_s));
    openPayment();
    tap(u"payment-amount-"_s + way(PaymentKind::qpay));
    type(u"900"_s);
    tap(u"payment-full-"_s + way(PaymentKind::storepay));
    tap(u"payment-confirm"_s);
    until([&] { return shows(u"payment-request-yes"_s); });
    tap(u"payment-request-yes"_s);
    settle();
    until([&] { return shows(u"payment-request-later"_s); });
    tap(u"payment-request-later"_s);
    settle();
    tap(u"payment-full-"_s + way(PaymentKind::cash));
    // 4900 − 900 = 4000: cash covers the part that hasn't come, and the QPay money isn't asked for
    // again.
    EXPECT_EQ(till->host().answer(LastSaleState{})->payment->cashApplied, Tugriks(4000));
    key(Qt::Key_Escape);
    until([&] { return !lastSaleIsPaid(); });
    // The cash was entered but not confirmed and the second request had no answer, so neither is
    // written down as given.
    EXPECT_EQ(order()->given, (std::map<QString, Tugriks>{{way(PaymentKind::qpay), Tugriks(900)}}));
    openPayment();
    EXPECT_TRUE(isTold(u"төлж байсан"_s));
}

// Somebody else is served first, or the power fails: the card was charged all the same.
TEST_F(BusyCounter, MoneyThatWasGivenWaitsWithItsOrder) {
    // Opens the payment just to look: it can be confirmed at once when the order brings enough
    // money along, and the message must agree with that. The dialog is closed again, so the order
    // stays as it was for the next step.
    const auto isPaid = [this] {
        openPayment();
        const bool isPaid = till->host().answer(LastSaleState{})->payment->canConfirm;
        EXPECT_EQ(isTold(u"төлж байсан"_s), isPaid);
        key(Qt::Key_Escape);
        until([&] { return !lastSaleIsPaid(); });
        settle();
        return isPaid;
    };
    scan(codeOf(u"Багет"_s));
    chargeInVain();
    // The number of the held order is kept, since resuming asks for it.
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    scan(codeOf(u"Круассан"_s));
    EXPECT_FALSE(isPaid()) << "the next customer has given nothing";
    order().set({});
    EXPECT_TRUE(waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number})));
    EXPECT_TRUE(isPaid());

    // After a restart the order and its money can come only from what was stored.
    restart();
    ASSERT_EQ(order()->lines.size(), 1u);
    EXPECT_TRUE(isPaid());
    key(Qt::Key_F8);
    ASSERT_TRUE(shows(u"sell-clear-question"_s));
    picture(u"25-money-to-give-back"_s);
    key(Qt::Key_Escape);
    tap(u"menu-drawer"_s);
    tap(u"drawer-close-day"_s);
    tap(u"drawer-reason-miscount"_s);
    tap(u"drawer-close-print"_s);
    // Closing the day must point at the order that is left, because its money would otherwise be
    // forgotten.
    ASSERT_TRUE(shows(u"drawer-order"_s));
    picture(u"26-left-order-with-money"_s, {{600, 960}, {1366, 768}});
    key(Qt::Key_Escape);
    tap(u"menu-sell"_s);
    // Taking out the last product ends the order the money was given for. The same bread scanned
    // afterwards starts a new one. The id is passed as a copy of its own, independent of the line
    // that is removed.
    editOrder(order(), removeProductFromOrder, QString(line().product.id));
    scan(codeOf(u"Багет"_s));
    EXPECT_FALSE(isPaid()) << "another customer wants the same";
    order().set({});

    const OpenTables& tables = till->tables().open();
    // open() gives back a problem if there is one, so false means that the table is open.
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    scan(codeOf(u"Багет"_s));
    chargeInVain();
    till->tables().open().leave();
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-2"_s), 2));
    scan(codeOf(u"Багет"_s));
    EXPECT_FALSE(isPaid());
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    ASSERT_TRUE(tables.current()->has_value());
    // The money stayed with the first table while the second was served, and is there again on
    // return.
    EXPECT_TRUE(isPaid());
}

// Whoever restarts right after a payment may not have seen how it ended, so the till tells of the
// sale and offers its receipt. After the offer has been taken the message doesn't come back, not
// even with a new sign-in.
TEST_F(BusyCounter, ASaleThatWasKeptInTheLastMomentIsToldOf) {
    scan(codeOf(u"Багет"_s));
    payInCash(u"10000"_s);
    restart();
    until([&] { return isTold(u"№0001 · 4 900 ₮"_s); });
    picture(u"27-sale-before-start"_s, {{600, 960}, {1366, 768}});
    const auto again = waitFor(printAgain(till->host(), lastSale()));
    EXPECT_FALSE(again.isCopy) << "its paper has the code";
    // Counted only now, because earlier prints of the same receipt would spoil a comparison with a
    // fixed number.
    const auto papers = printed(u"ZEQ 0001"_s);
    tap(u"message-offer"_s);
    until([&] { return printed(u"ZEQ 0001"_s) == papers + 1; });
    until([&] { return !isTold(u"№0001"_s); });
    till->lock();
    settle();
    signIn();
    settle();
    EXPECT_FALSE(isTold(u"№0001"_s)) << "once is enough";
}

TEST_F(BusyCounter, KeysWorkWhereANarrowWindowHasNoButtonsForThem) {
    window->resize(600, 960);
    settle();
    tap(u"sell-toggle-items"_s);
    scan(codeOf(u"Багет"_s));
    // The premise of the test: in this width the button is gone, so F8 has to reach the question
    // without it.
    ASSERT_FALSE(shows(u"sell-clear"_s));
    key(Qt::Key_F7);
    EXPECT_TRUE(shows(u"last-receipts"_s));
    key(Qt::Key_Escape);
    key(Qt::Key_F8);
    EXPECT_TRUE(shows(u"sell-clear-question"_s));
}

TEST_F(BusyCounter, InANarrowWindowWhatCallsForSomebodyStaysInTheHead) {
    window->resize(600, 960);
    settle();
    const PaymentTender card = tender(PaymentKind::card, {});
    till->host().write(RequestRefundChange{{}, card.methodId, card.methodName, Tugriks(5000), u"RT-0001"_s});
    server.stop();
    // A new pull is started at each look, so that the stopped server is asked until its failure
    // shows in the head.
    until([&] {
        till->sync().pull().start();
        return shows(u"sync-care-status"_s);
    });
    // Resizing to the same size would change nothing. One pixel more makes the head lay itself out
    // again, and both signs must still be there.
    window->resize(601, 960);
    settle();
    EXPECT_TRUE(shows(u"sync-care-status"_s));
    EXPECT_TRUE(shows(u"refunds-status"_s));
    picture(u"24-narrow-head"_s, {{600, 960}});
}

// The chosen line unfolds, and the others move.
TEST_F(BusyCounter, TapsOnOnePlaceMeetOneButton) {
    till->settings().setRegisterItemsHidden(false);
    for (const char16_t* name : {u"Багет", u"Круассан"})
        add(name, 1000);
    const auto keyOf = [this](const QString& name) { return u"sell-line-"_s + product(name)->id; };
    for (const bool isOne : {false, true}) {
        till->settings().setOrderInOneColumn(isOne);
        settle();
        // The other line is chosen first, so the croissant's line is closed and the first tap on
        // its "+" is what unfolds it.
        tap(keyOf(u"Багет"_s) + u"-open"_s);
        const Thousandths before = line(1).quantity;
        const Spot more = spot(keyOf(u"Круассан"_s) + u"-count-more"_s);
        ASSERT_TRUE(more);
        // The place is worked out once, before the first click. If the button moved when the line
        // unfolds, the later clicks would miss it.
        const QPoint place = more.widget->mapTo(window.get(), more.box().center());
        for (int i = 0; i < 3; ++i) {
            QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, place);
            // The window comes to rest, which it doesn't in QTest's own wait.
            QEventLoop rest;
            QTimer::singleShot(550, &rest, &QEventLoop::quit);
            rest.exec();
        }
        ASSERT_EQ(order()->lines.size(), 2u);
        // Three clicks make three pieces: 1000 becomes 4000, and in the second layout 4000 becomes
        // 7000.
        EXPECT_EQ(line(1).quantity, before + Thousandths(3000));
    }
}

TEST_F(BusyCounter, ANumberThatIsTakenBackLeavesNothing) {
    add(u"Багет", 2000);
    for (const bool isOne : {false, true}) {
        till->settings().setOrderInOneColumn(isOne);
        settle();
        // In one column the digits are typed into the count, which needs the focus for that. In
        // the other layout they come from the keypad.
        if (isOne) spot(u"sell-line-"_s + line().product.id + u"-count"_s).focus();
        for (const char16_t digit : {u'1', u'5', u'0', u'0'})
            isOne ? type(QString(QChar(digit))) : tap(u"keypad-"_s + QChar(digit));
        ASSERT_TRUE(shows(u"question-no"_s));
        EXPECT_EQ(line().quantity, Thousandths(150'000));
        // The line stands at 150 when the question about the typed 1500 is open. Refusing takes
        // back the whole number, so the line returns to 2 and not to 150.
        tap(u"question-no"_s);
        EXPECT_EQ(line().quantity, Thousandths(2000));
    }
}

// The kitchen has three: the 1 of 12 is refused, the 12 isn't.
TEST_F(BusyCounter, ANumberIsTypedToItsEnd) {
    ASSERT_FALSE(till->tables().open().open(shop::sampleId(u"table-1"_s), 2));
    settle();
    ASSERT_TRUE(shows(u"sell-table-bar"_s));
    add(u"Айриш кофе", 3000);
    editOrder(order(), [](SaleOrder& order) { order.lines[0].sentQuantity = Thousandths(3000); });
    settle();
    for (const bool isOne : {false, true}) {
        till->settings().setOrderInOneColumn(isOne);
        // The first round leaves 12 on the line, so the second has to begin again from the three
        // that were sent.
        editOrder(order(), setOrderLineQuantity, QString(line().product.id), Thousandths(3000));
        settle();
        if (isOne) spot(u"sell-line-"_s + line().product.id + u"-count"_s).focus();
        isOne ? type(u"1"_s) : tap(u"keypad-1"_s);
        // 1 is less than the 3 already sent, so the quantity doesn't move, but the digit is
        // remembered: with the 2 it makes 12. A 2 by itself would be refused too.
        EXPECT_EQ(line().quantity, Thousandths(3000));
        isOne ? type(u"2"_s) : tap(u"keypad-2"_s);
        EXPECT_EQ(line().quantity, Thousandths(12'000));
    }
}

}  // namespace
}  // namespace zeq
