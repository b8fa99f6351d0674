/*
 * Drives whole payments through the till's window with keys, presses and scans, against a tax
 * service and a server that can be told to fail or answer late. A test fills the order, starts the
 * flow, passes the question about the place, enters money in the payment dialog and confirms. It
 * then compares the receipt handed to the screen, the sales kept in the database, the receipts at
 * the tax service and the till's status. Waits stand between the steps because checks, lookups and
 * filing run while the window goes on taking input.
 */
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/fields/amount_field.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "tests/checkout/ui/paying_till.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

using shop::Fault;

class Payment : public PayingTill {};

TEST_F(Payment, CashWithChange) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    payAndConfirmPlace();
    // The status turns to posting as soon as the dialog is open, before any money is entered.
    EXPECT_EQ(status().stage, LastSaleStatus::posting);
    picture(u"dialog"_s);
    // Return with no amount entered confirms nothing, so the dialog has to stay.
    window->key(Qt::Key_Return);
    EXPECT_TRUE(shows(u"sell-payment-dialog"_s));
    // A finger beside the field takes nothing from it.
    window->press(u"payment-order-review"_s);
    type(u"20000"_s);
    EXPECT_EQ(status().payment->change, Tugriks(20'000) - total);
    picture(u"cash"_s);
    window->key(Qt::Key_Return);
    const LocalReceipt& receipt = waitForSale();
    ASSERT_EQ(receipt.payments.size(), 1u);
    // The amount is what the sale costs, while received is the banknote handed over. The change is
    // the difference: 20,000 less the total.
    EXPECT_EQ(receipt.payments[0].amount, total);
    EXPECT_EQ(receipt.payments[0].received, Tugriks(20'000));
    EXPECT_EQ(taxService.receipts().size(), 1u);
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_EQ(status().stage, LastSaleStatus::posted);

    // The place is known now.
    add(u"Сүүтэй цай", 1000);
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
}

TEST_F(Payment, TwoWaysByKeysAndOnceOnly) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    payAndConfirmPlace();
    type(u"5000"_s);
    // F2 turns to the card and gives it what cash leaves open: with 5,000 typed, the card takes
    // the total less 5,000.
    window->key(Qt::Key_F2);
    EXPECT_TRUE(status().payment->canConfirm) << "the card pays the rest";
    // Whoever presses twice pays once.
    QWidget* field = QApplication::focusWidget();
    QTest::keyClick(field, Qt::Key_Return);
    QTest::keyClick(field, Qt::Key_Return);
    counter->pay();
    const LocalReceipt& receipt = waitForSale();
    ASSERT_EQ(receipt.payments.size(), 2u);
    EXPECT_EQ(receipt.payments[0].amount, Tugriks(5'000));
    EXPECT_EQ(receipt.payments[1].kind, PaymentKind::card);
    EXPECT_EQ(receipt.payments[1].amount, total - Tugriks(5'000));
    // Gives a second sale time to turn up before the counts are read; without it the test could
    // pass too early.
    settle();
    EXPECT_EQ(kept(), 1);
    EXPECT_EQ(taxService.receipts().size(), 1u);
}

TEST_F(Payment, ADigitThatWasTypedTwiceGivesNoFortuneAway) {
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    // 1,000,000 for one small order brings up a question. Escape returns to the field, where
    // 100,000 replaces the amount and goes through without being asked about.
    type(u"1000000"_s);
    window->key(Qt::Key_Return);
    ASSERT_TRUE(shows(u"question-yes"_s));
    window->key(Qt::Key_Escape);
    type(u"100000"_s);
    window->key(Qt::Key_Return);
    EXPECT_EQ(waitForSale().payments.at(0).received, Tugriks(100'000));
}

// The customer has a banknote after all; and part of it is paid by card.
TEST_F(Payment, WhatIsTypedBehindAButtonIsAnAmount) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    payAndConfirmPlace();
    // The cast holds only while the widget under this key is an AmountField. The key is built from
    // the tender's method id, as the dialog's other keys for that method are.
    const auto amount = [this](PaymentKind kind) {
        const Spot field = window->spot(u"payment-amount-"_s + tender(kind, {}).methodId);
        return static_cast<AmountField*>(field.widget)->amount();
    };
    // The press leaves the focus on a button, yet the digits that follow must replace the card's
    // full amount: the total becomes 5,000.
    window->press(u"payment-full-"_s + tender(PaymentKind::card, {}).methodId);
    EXPECT_EQ(amount(PaymentKind::card), total);
    type(u"5000"_s);
    EXPECT_EQ(amount(PaymentKind::card), Tugriks(5000));
    window->key(Qt::Key_F1);
    type(u"2000"_s);
    // Tab leads from the cash amount to the card's, so 2,000 stays in cash and 3,000 lands on the
    // card.
    window->key(Qt::Key_Tab);
    type(u"3000"_s);
    EXPECT_EQ(amount(PaymentKind::cash), Tugriks(2000));
    EXPECT_EQ(amount(PaymentKind::card), Tugriks(3000));
    // This button belongs to no way of paying. Digits typed here go to the amount that was edited
    // last, the card's, and replace its 3,000 with 4,000.
    window->spot(u"payment-buyer-pick"_s).widget->setFocus();
    type(u"4000"_s);
    EXPECT_EQ(amount(PaymentKind::card), Tugriks(4000));
    // Passing through other fields with Tab doesn't make them the target: 1,000 must still go to
    // the card.
    window->key(Qt::Key_Tab);
    window->key(Qt::Key_Tab);
    window->spot(u"payment-buyer-pick"_s).widget->setFocus();
    type(u"1000"_s);
    EXPECT_EQ(amount(PaymentKind::card), Tugriks(1000)) << "the Tab key went past the others";
}

TEST_F(Payment, AnOrganisationGetsItsReceipt) {
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    window->press(u"payment-buyer-pick"_s);
    type(u"1000000"_s);
    // Seven digits are too few to look up. The four zeros typed next make eleven, which can be
    // sent but are turned down with a notice, and the dialog stays open.
    EXPECT_FALSE(static_cast<Control*>(window->spot(u"b2b-check"_s).widget)->canAct());
    type(u"0000"_s);
    window->key(Qt::Key_Return);
    waitForNotice(u"орлуулах дугаар"_s);
    // Selects the refused number so that the next one replaces it instead of being added to its
    // end.
    window->key(Qt::Key_A, Qt::ControlModifier);
    type(u"37900846788"_s);
    // Holds the lookup back for half a second, so that the digits typed next arrive while it is
    // still running.
    server.http().fail(u"/v1/fiscal-terminal/taxpayer-lookups"_s, Fault::late(500ms));
    window->key(Qt::Key_Return);
    // The amount, too early.
    type(u"1200"_s);
    waitToSee(u"b2b-name"_s);
    picture(u"buyer"_s);
    // Accepts the company that was found. The early 1,200 must not have changed its number, which
    // the filed receipt shows at the end.
    window->key(Qt::Key_Return);
    until([&] { return !shows(u"b2b-dialog"_s); });
    settle();
    picture(u"buyer-chosen"_s);
    // F1 pressed twice leaves cash covering the whole sale with no amount typed, so that Return
    // can confirm it.
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_Return);
    waitForSale();
    ASSERT_EQ(taxService.receipts().size(), 1u);
    EXPECT_EQ(taxService.receipts()[0]["type"], "B2B_RECEIPT");
    EXPECT_EQ(taxService.receipts()[0]["customerTin"], "37900846788");
}

// Only the tax office annuls it, and that takes days.
TEST_F(Payment, AnOrganisationsReceiptWithoutAnAnswerKeepsNobodyFromSelling) {
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    window->press(u"payment-buyer-pick"_s);
    type(u"37900846788"_s);
    window->key(Qt::Key_Return);
    waitToSee(u"b2b-name"_s);
    window->key(Qt::Key_Return);
    until([&] { return !shows(u"b2b-dialog"_s); });
    settle();
    // Without an answer the till can't tell whether the receipt was filed, so it must settle that
    // one before it files another.
    taxService.http().fail(u"/rest/receipt"_s, Fault::lostAnswer());
    window->key(Qt::Key_F2);
    window->key(Qt::Key_Return);
    waitForUnkept(u"хариу ирсэнгүй"_s);
    window->press(u"pay-unkept-yes"_s);
    waitToSee(u"receipt-unanswered-no"_s);
    window->press(u"receipt-unanswered-yes"_s);
    // Both steps of this question have a yes button under the same key. Only the vanished no
    // button shows that the second step is up; waiting for yes alone would succeed at once.
    until([&] { return !shows(u"receipt-unanswered-no"_s) && shows(u"receipt-unanswered-yes"_s); });
    settle();
    picture(u"tax-office"_s);
    window->press(u"receipt-unanswered-yes"_s);
    waitToSee(u"sell-payment-dialog"_s);
    // Return is enough here, because the card payment entered before still stands in the reopened
    // dialog.
    window->key(Qt::Key_Return);
    waitForSale();
}

TEST_F(Payment, GivenUpLeavesEverythingAsItWas) {
    add(u"Сүүтэй цай", 2000);
    // A copy of the whole order, to compare with what is left after the dialog is given up.
    const SaleOrder before = *order();
    payAndConfirmPlace();
    type(u"9000"_s);
    window->key(Qt::Key_Escape);
    until([&] { return !shows(u"sell-payment-dialog"_s); });
    settle();
    // Giving up hands the focus back to the selling screen exactly once.
    EXPECT_EQ(counter->timesRefocused, 1);
    EXPECT_EQ(status(), LastSaleStatus());
    EXPECT_EQ(*order(), before);
    EXPECT_EQ(kept(), 0);
    EXPECT_TRUE(taxService.receipts().empty());

    // The till locks itself while the window is open.
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    // Destroys the screen in the middle of a payment. The status must fall back to its empty
    // state, and from here only the till is asked, not the counter.
    window.reset();
    settle();
    EXPECT_EQ(status(), LastSaleStatus());
    EXPECT_EQ(kept(), 0);
}

TEST_F(Payment, ARefusedReceiptSellsNothingAndAnUnansweredOneIsLookedAtFirst) {
    add(u"Сүүтэй цай", 1000);
    // An answer of 400 is a clear refusal: nothing was filed, so the next payment opens its dialog
    // without a question about an earlier receipt.
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    payAndConfirmPlace();
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_Return);
    waitForUnkept(u"бүртгэсэнгүй: no."_s);
    picture(u"unkept"_s);
    EXPECT_EQ(status(), LastSaleStatus());
    EXPECT_EQ(order()->lines.size(), 1u);
    window->press(u"pay-unkept-close"_s);

    // Longer than the till is willing to wait, so this attempt ends as unanswered and not as
    // refused.
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(10s));
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_TRUE(status().payment->canConfirm) << "the payment stands there as it was";
    // Cash already covers everything, so turning to the card must leave the payment ready to
    // confirm.
    window->key(Qt::Key_F2);
    EXPECT_TRUE(status().payment->canConfirm);
    window->key(Qt::Key_Return);
    waitToSee(u"sale-keeping"_s);
    picture(u"keeping"_s);
    waitForUnkept(u"хариу ирсэнгүй"_s);
    window->press(u"pay-unkept-close"_s);
    EXPECT_EQ(kept(), 0);

    counter->pay();
    waitToSee(u"receipt-unanswered"_s);
    picture(u"unanswered"_s);
    // It stands there: it has to be annulled first, and only then can the next one be filed.
    window->press(u"receipt-unanswered-yes"_s);
    until([&] { return !shows(u"receipt-unanswered-no"_s) && shows(u"receipt-unanswered-yes"_s); });
    settle();
    picture(u"annul"_s);
    // The first yes only leads on to annulling. The receipt counts as unanswered until the second
    // yes is pressed.
    EXPECT_EQ(till->fiscal().filings().unanswered().size(), 1u);
    window->press(u"receipt-unanswered-yes"_s);
    waitToSee(u"sell-payment-dialog"_s);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_Return);
    waitForSale();
    // Three payments were confirmed, but only the last one became a sale.
    EXPECT_EQ(kept(), 1);
}

// The card was charged for the first loaf, and the buyer takes another: nobody charges the first again.
TEST_F(Payment, MoneyThatWasGivenCountsForTheChangedOrder) {
    const auto& members = till->host().answer(MembersQuery{});
    // The member list fills in the background, and its first entry is needed further down.
    until([&] { return !members->empty(); });
    add(u"Сүүтэй цай", 1000);
    const Tugriks first = due();
    // Set anew before each confirmation that should fail. The money counts as given by then, while
    // the sale isn't kept.
    const auto refuse = [this] {
        taxService.http().fail(u"/rest/receipt"_s,
                               Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    };
    refuse();
    payAndConfirmPlace();
    window->key(Qt::Key_F2);
    window->key(Qt::Key_Return);
    waitForUnkept(u"бүртгэсэнгүй: no."_s);
    window->press(u"pay-unkept-close"_s);

    add(u"Багет", 1000);
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_EQ(status().payment->applied, first);
    // What was paid for the first order is taken off the new total, so only the price of what was
    // added is missing.
    EXPECT_EQ(status().payment->missing, due() - first);
    window->key(Qt::Key_F1);
    refuse();
    window->key(Qt::Key_Return);
    waitForUnkept(u"бүртгэсэнгүй: no."_s);
    window->press(u"pay-unkept-close"_s);

    // It is another member's purchase now: the points are his.
    editOrder(order(), setOrderMember, std::optional(members->front().id));
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_TRUE(status().payment->canConfirm);
    EXPECT_TRUE(shows(u"payment-member-clear"_s));
    window->key(Qt::Key_Escape);
    // Waits until the till has no order being paid, not just until the dialog is gone; a pay()
    // before that would meet the payment that is still ending.
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    settle();

    // He gets his money back, and buys more all the same.
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    // The card paid the first part and cash the rest, so both have to be cleared before nothing
    // counts as given. Escape must keep it that way.
    for (const PaymentKind kind : {PaymentKind::card, PaymentKind::cash})
        window->press(u"payment-clear-"_s + tender(kind, {}).methodId);
    window->key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    add(u"Круассан", 1000);
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_TRUE(status().payment->applied.isZero());
    window->key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    settle();

    // The next customer has given nothing yet.
    order().set({});
    add(u"Сүүтэй цай", 1000);
    counter->pay();
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_TRUE(status().payment->applied.isZero());
}

TEST_F(Payment, TheTillTakesOneAtATime) {
    add(u"Багет", 1000);
    // Added and dropped again only to learn the product, whose barcode is scanned later.
    const Product bread = order()->lines[0].product;
    order().set({});
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    // This payment is given up once the place is confirmed, so that the next ones go straight to
    // the checks.
    window->key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });

    // Another way of selling shows while the tax service takes its time.
    till->drawer().openDay(Tugriks(50'000));
    taxService.http().fail(u"/rest/"_s, Fault::late(400ms));
    counter->pay();
    waitToSee(u"sale-checking"_s);
    // A second flow on the same till, started while the first is still checking. It must end
    // without a dialog of its own, which shows once the first dialog is closed.
    PayFlow other(counter, till->host(), {[] {}, {}});
    Flows flows;
    flows.start(other.payCurrentOrder());
    // A value returned here means that the day was not closed; an order being paid keeps it open.
    EXPECT_TRUE(till->drawer().closeDay(till->drawer().closeOf({}))) << "the day stays open";
    // A scan during the checks still joins the order, so the dialog opens with two lines and the
    // price of both. A product without a barcode is scanned by its sku.
    scanInto(counter, bread.barcodes.isEmpty() ? bread.sku : bread.barcodes[0]);
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_EQ(order()->lines.size(), 2u);
    EXPECT_EQ(status().due, due());
    window->key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    settle();
    EXPECT_FALSE(shows(u"sell-payment-dialog"_s)) << "there was no other below it";

    // Nobody has to wait for it.
    taxService.http().fail(u"/rest/"_s, Fault::late(400ms));
    counter->pay();
    waitToSee(u"sale-checking"_s);
    // Escape ends the payment while the answer is still held back, and both lines stay in the
    // order.
    window->key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    EXPECT_FALSE(shows(u"sale-checking"_s));
    EXPECT_EQ(order()->lines.size(), 2u);
}

TEST_F(Payment, WhatStandsInTheOrderNoMoreIsNotSold) {
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    window->key(Qt::Key_F1);
    const SaleOrder paid = *order();
    // The same lines at the same price, but under a table: that makes it another order than the
    // one the dialog was opened for, so confirming it must sell nothing.
    order().set({.source = {SaleMode::table, u"t1"_s}, .lines = paid.lines});
    window->key(Qt::Key_Return);
    waitForNotice(u"Захиалга өөрчлөгдсөн"_s);
    EXPECT_EQ(kept(), 0);
    EXPECT_TRUE(taxService.receipts().empty());
}

TEST_F(Payment, AWrongTaxThatWasPutRightSinceIsGoneFromTheOrder) {
    add(u"Сүүтэй цай", 1000);
    SaleOrder wrong = *order();
    // Puts the wrong category into the copy and keeps the right one for the comparison. By the
    // time the dialog opens, the order must hold the right one again.
    const QStringList right = std::exchange(wrong.lines[0].product.taxCategoryIds, {u"wrong"_s});
    order().set(wrong);
    payAndConfirmPlace();
    EXPECT_EQ(order()->lines[0].product.taxCategoryIds, right);
}

// Stands for a step that runs before payment. It reports success but leaves the order empty, so
// the flow has to look at the order again after it.
static Task<bool> emptied(SaleOrderController& order) {
    order.set({});
    co_return true;
}

TEST_F(Payment, NothingIsNotSold) {
    add(u"Сүүтэй цай", 1000);
    PayFlow flow(counter, till->host(), {[] {}, {}});
    // Another till has settled the table meanwhile.
    run(flow.payAfter(emptied(order())));
    EXPECT_FALSE(shows(u"sell-payment-dialog"_s));
    // Goes past the dialog and asks the till itself to complete a sale with no payment open.
    // std::get throws if the answer is anything but a refusal.
    const SaleOutcome outcome = waitFor(till->host().carryOut(CompleteSaleCommand()));
    EXPECT_EQ(std::get<SaleRefusal>(outcome).kind, SaleFailureKind::orderChanged);
    EXPECT_EQ(kept(), 0);
}

TEST_F(Payment, WhatIsScannedDuringTheChecksIsPaidForToo) {
    add(u"Сүүтэй цай", 1000);
    counter->pay();
    waitToSee(u"confirm-shop"_s);
    // Comes in while the place is still being asked about. The price must be worked out after that
    // question, or the dialog would show the tea alone.
    add(u"Багет", 1000);
    window->key(Qt::Key_Return);
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_EQ(status().due, priceOrder(*order(), priceRules(till->host())).due);
    EXPECT_EQ(order()->lines.size(), 2u);
}

TEST_F(Payment, WhatIsScannedWhileASaleIsKeptIsTheNextCustomers) {
    add(u"Багет", 1000);
    const Product bread = order()->lines[0].product;
    order().set({});
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    window->key(Qt::Key_F2);
    // Holds the filing open long enough for the scan to fall between confirming and keeping.
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(300ms));
    window->key(Qt::Key_Return);
    waitToSee(u"sale-keeping"_s);
    scanInto(counter, bread.barcodes.isEmpty() ? bread.sku : bread.barcodes[0]);
    // The receipt has the one line that was paid for. The scanned bread appears in the order that
    // follows, perhaps a little later, hence the wait.
    EXPECT_EQ(waitForSale().totals.lines.size(), 1u);
    until([&] { return !order()->lines.empty(); });
    EXPECT_EQ(order()->lines[0].product.id, bread.id);
}

TEST_F(Payment, AConfirmedSaleIsKeptWithoutItsScreen) {
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    taxService.http().fail(u"/rest/receipt"_s, Fault::late(300ms));
    window->key(Qt::Key_Return);
    waitToSee(u"sale-keeping"_s);
    // The Counter goes with its window while the receipt is still being filed; the sale has to
    // finish in the till without it.
    window.reset();
    // The next person at the till can't take the same money again.
    showCounter();
    counter->pay();
    settle();
    EXPECT_TRUE(notice().contains(u"бүртгэгдэж байна"));
    // Asks the till and not the counter: the screen that started this sale is gone, together with
    // its record.
    until([&] { return status().stage == LastSaleStatus::posted; });
    EXPECT_EQ(kept(), 1);
    EXPECT_TRUE(order()->lines.empty());
}

TEST_F(Payment, ACreditOverTheLimitNeedsTheOwner) {
    const auto& members = till->host().answer(MembersQuery{});
    until([&] { return !members->empty() && till->members().loanPolicy().policy()->has_value(); });
    const MemberProfile member = *std::ranges::find(*members, u"Б. Мөнхбат"_s, &MemberProfile::name);
    // Leaves room for 5,000: a debt of 15,000 under a limit of 20,000. So 9,000 would make 24,000
    // and is refused, while 5,000 reaches exactly 20,000 and passes with a warning.
    till->database().run(
        "UPDATE mirror_loan_balances SET credit_limit_minor = 20000, balance_minor = 15000 WHERE id = ?",
        member.id);
    add(u"Сүүтэй цай", 3000);
    // Sales with credit are not to be filed, which is why the tax service has no receipt at the
    // end although the sale is kept.
    till->database().run("UPDATE fiscal_terminal_settings SET credit_sale = 'not_filed'");
    payAndConfirmPlace();
    window->press(u"payment-member-pick"_s);
    // A member is found by the end of the number as well as by its beginning, which is typed next
    // and taken with Return.
    type(member.phone.right(6));
    picture(u"members"_s);
    window->key(Qt::Key_A, Qt::ControlModifier);
    type(member.phone.left(4));
    window->key(Qt::Key_Return);
    until([&] { return !shows(u"payment-member-find"_s); });
    settle();
    EXPECT_EQ(order()->customerId, member.id);
    window->key(Qt::Key_F5);
    type(u"9000"_s);
    EXPECT_TRUE(shows(u"payment-loan-over"_s));
    // True only when the widget is there and its full height can be seen; a row that is partly
    // scrolled out of view doesn't count.
    const auto isInSight = [&](const QString& key) {
        const Spot spot = window->spot(key);
        return spot && spot.widget->visibleRegion().boundingRect().height() == spot.widget->height();
    };
    // It is the last of many ways to pay.
    until([&] { return isInSight(u"payment-loan-refused"_s); });
    EXPECT_TRUE(isInSight(u"payment-buyer-unfiled"_s)) << "no company will get a receipt";
    picture(u"over-limit"_s);
    // Cash for the rest doesn't help while the credit stands over the limit.
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    EXPECT_FALSE(status().payment->canConfirm);
    // Where not all of it has room, whoever types sees the amount.
    window->stage.resize(600, 768);
    window->stage.setTextScale(1.5);
    window->key(Qt::Key_F5);
    // Once within the limit and once over it, where the refusal needs room as well. The credit
    // field must stay in full view both times.
    for (const QString& amount : {u"3000"_s, u"9000"_s}) {
        window->key(Qt::Key_A, Qt::ControlModifier);
        type(amount);
        settle();
        EXPECT_TRUE(isInSight(u"payment-loan"_s)) << amount.toStdString();
    }
    window->stage.setTextScale(1);
    window->stage.resize(1366, 768);
    settle();
    window->key(Qt::Key_A, Qt::ControlModifier);
    type(u"5000"_s);
    EXPECT_TRUE(shows(u"payment-loan-warn"_s));
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_Return);
    const LocalReceipt& receipt = waitForSale();
    EXPECT_EQ(receipt.credit, Tugriks(5'000));
    EXPECT_EQ(receipt.creditBalanceAfter, Tugriks(20'000));
    EXPECT_TRUE(taxService.receipts().empty());
}

// Else the guest would be registered once more, with visits and debts in two places.
TEST_F(Payment, ANumberThatAnotherTillHasJustWrittenFindsItsMember) {
    const auto& members = till->host().answer(MembersQuery{});
    until([&] { return !members->empty(); });
    const QString corrected = members->front().id, registered = shop::newId();
    // A copy of a member as the server has it, used as the pattern for both records so that only
    // the id and the phone differ.
    Json member = *server.cafe().book.find(u".customer"_s, corrected);
    add(u"Сүүтэй цай", 1000);
    payAndConfirmPlace();
    for (const auto& [id, phone] : {std::pair(corrected, u"95001122"_s), {registered, u"95003344"_s}}) {
        member.update({{"id", id}, {"phone", phone}});
        // Written on the server alone: first a new number for a known member, then a member the
        // till has not met. The search has to reach the server to find either.
        server.cafe().book.put(u".customer"_s, id, member);
        window->press(u"payment-member-pick"_s);
        type(phone);
        waitToSee(u"payment-member-"_s + id);
        window->key(Qt::Key_Return);
        until([&] { return order()->customerId == id; });
        // Choosing the member must also bring it into the till's own list. The member is then
        // cleared so that the next round starts without one.
        EXPECT_TRUE(members->find(id));
        window->press(u"payment-member-clear"_s);
    }
}

TEST_F(Payment, StampsAreScannedBeforeAnythingIsPaid) {
    add(u"Улаан дарс 0.75 л", 2000);
    counter->pay();
    waitToSee(u"confirm-shop"_s);
    window->key(Qt::Key_Return);
    waitToSee(u"excise-dialog"_s);
    type(u"not a stamp"_s);
    window->key(Qt::Key_Return);
    EXPECT_TRUE(notice().contains(u"тэмдгийн код биш"));
    type(u"0123456789abcdef0123456789abcdef"_s);
    window->key(Qt::Key_Return);
    picture(u"stamps"_s);
    // The same stamp in capitals: case makes no difference, so it is refused as already scanned.
    type(u"0123456789ABCDEF0123456789ABCDEF"_s);
    window->key(Qt::Key_Return);
    EXPECT_TRUE(notice().contains(u"аль хэдийн"));
    // Differs from the first stamp in one digit and is accepted. The Return after it, with nothing
    // typed, leads on to payment.
    type(u"1123456789abcdef0123456789abcdef"_s);
    window->key(Qt::Key_Return);
    window->key(Qt::Key_Return);
    waitToSee(u"sell-payment-dialog"_s);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_F1);
    window->key(Qt::Key_Return);
    waitForSale();
    EXPECT_EQ(taxService.receipts().size(), 1u);
}

TEST_F(Payment, WhatStandsAgainstASaleIsToldBeforeItIsPaid) {
    add(u"Сүүтэй цай", 1000);
    // A copy, since the printer is about to be removed from the settings and has to be put back
    // later.
    const std::vector<PrinterConfig> printers = till->devices().hardware().settings()->printers;
    till->devices().hardware().removePrinter(printers.front().id);
    counter->pay();
    waitToSee(u"confirm-shop"_s);
    // Refusing the place ends the payment and leaves the place unconfirmed, so the next payment
    // asks again.
    window->key(Qt::Key_Escape);
    waitForNotice(u"Касс өөр салбарт байна"_s);
    counter->pay();
    waitToSee(u"confirm-shop"_s);
    window->key(Qt::Key_Return);
    waitForNotice(u"Баримтын принтер сонгоогүй"_s);
    till->devices().hardware().putPrinter(printers.front());
    taxService.stop();
    counter->pay();
    waitForNotice(u"ажиллахгүй байна"_s);
    // On the same port as before, where the till expects to find it.
    taxService.start(taxService.http().port());

    till->database().run("UPDATE mirror_operational_policies SET stock_policy = 'block'");
    editOrder(order(), [](SaleOrder& order) { order.lines.clear(); });
    add(u"Улаан дарс 0.75 л", 900'000);
    counter->pay();
    waitToSee(u"sell-short"_s);
    picture(u"short"_s);
    window->press(u"sell-short-ok"_s);
    // Guests at a table may have drunk it before anybody entered it.
    editOrder(order(), [](SaleOrder& order) { order.source = {SaleMode::table, u"table"_s}; });
    counter->pay();
    waitToSee(u"sell-short"_s);
    window->press(u"sell-short-ok"_s);
    waitToSee(u"excise-dialog"_s);
    window->press(u"excise-cancel"_s);
    settle();
    editOrder(order(), [](SaleOrder& order) { order.source = {}; });

    // A check that fails by itself is nobody's refusal.
    till->database().run("ALTER TABLE mirror_stock_levels RENAME TO elsewhere");
    counter->pay();
    waitToSee(u"pay-not-started"_s);
    picture(u"not-started"_s);
    window->press(u"pay-not-started-close"_s);
    EXPECT_EQ(kept(), 0);
    EXPECT_EQ(status(), LastSaleStatus());
}

TEST_F(Payment, GuestsPayForWhatWasServedWithoutBeingSentAnywhere) {
    till->database().run("UPDATE mirror_operational_policies SET stock_policy = 'block'");
    add(u"Багет", 900'000);
    order().set({.source = {SaleMode::table, u"t1"_s}, .lines = order()->lines});
    // The first answer goes back without paying, so the second payment has to ask about the
    // shortage again; the second answer accepts it and the dialog opens.
    for (const QString& answer : {u"sell-short-back"_s, u"sell-short-ok"_s}) {
        counter->pay();
        // The place may be asked about before the shortage, but not once it is confirmed, so each
        // round takes whichever comes first.
        until([&] { return shows(u"confirm-shop-yes"_s) || shows(answer); });
        if (shows(u"confirm-shop-yes"_s)) window->press(u"confirm-shop-yes"_s);
        waitToSee(answer);
        EXPECT_FALSE(shows(u"sell-payment-dialog"_s));
        window->press(answer);
        settle();
    }
    waitToSee(u"sell-payment-dialog"_s);
}

}  // namespace
}  // namespace zeq
