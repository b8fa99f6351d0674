/*
 * Checks that money sent by phone is counted once: in an order that it was given for, in a kept
 * sale, or as money without a sale that has to go back. Most tests fill an order, open the payment
 * dialog and answer its questions by key, then compare the till's payment requests with what the
 * order, the sale or the list of spare money says. Refused receipts, restarts, held orders and
 * tables come in between, since those are the moments when money could be lost or asked for twice.
 * The last fixture mixes all of this at random and adds the sums up after each step.
 */
#include "app/admin/payment_request.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/members/members_module.h"
#include "app/receipts/ui/payment_question.h"
#include "app/reports/till_sums.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/checkout/ui/paying_till.h"

namespace zeq {
namespace {

using shop::Fault;

class MoneyByPhone : public PayingTill {
  protected:
    // The method's id, which ends the keys of its fields in the payment dialog and is also the key
    // of an order's given sums.
    QString way(PaymentKind kind) { return tender(kind, {}).methodId; }
    void answer(const QString& key) {
        waitToSee(key);
        window->press(key);
    }
    // Gets past whatever the till asks before it lets an order be paid, and returns once the
    // payment dialog is there. It may be called when paying has already begun, as it starts it
    // only if nothing is being paid.
    void openPayment() {
        until([&] {
            // On a busy machine the tax service may have answered too late: then the till has given up.
            if (!status().isBeingPaid()) counter->pay();
            // Which of these come, and in what order, depends on the order and on what happened
            // before, so each look presses those that show.
            for (const QString& question :
                 {u"kitchen-unsent-skip"_s, u"confirm-shop-yes"_s, u"receipt-unanswered-yes"_s}) {
                if (shows(question)) window->press(question);
            }
            return shows(u"sell-payment-dialog"_s);
        });
        settle();
    }
    void leavePayment() {
        window->key(Qt::Key_Escape);
        // The dialog's going isn't enough: tests hold, clear or change the order next, so the till
        // has to have let go of it.
        until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
        settle();
    }
    /// All of it is to come by QPay.
    void askByPhone() {
        // Stops at the question whether the money has come; the test decides on the answer.
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
        window->press(u"payment-confirm"_s);
    }
    /// Nobody can say yet whether it has come.
    void leaveUnseen() {
        answer(u"payment-request-later"_s);
        waitForNotice(u"баталгаажаагүй"_s);
    }
    void refuseReceipt() {
        // Refuses one receipt. The next try goes through, which is how tests show that money
        // survives a failed sale.
        taxService.http().fail(u"/rest/receipt"_s,
                               Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    }
    /// So much has come by QPay. The rest was to come by StorePay, and didn't.
    void takePart(Tugriks part) {
        window->press(u"payment-amount-"_s + way(PaymentKind::qpay));
        type(QString::number(part.value));
        // The full button puts what is left on StorePay: with a part of 900, the total less 900.
        // Both are then asked about in turn, QPay first, which is why yes is followed by later.
        // The dialog has to be open, and stays open.
        window->press(u"payment-full-"_s + way(PaymentKind::storepay));
        window->press(u"payment-confirm"_s);
        answer(u"payment-request-yes"_s);
        leaveUnseen();
    }
    /// Confirms the payment and says yes to whatever is asked. Gives what the buyer was asked for by phone.
    Tugriks confirm() {
        const size_t before = counter->sold.size();
        // Taken before the press, so that money which came earlier doesn't count as asked for now.
        const Tugriks known = cameByPhone();
        window->press(u"payment-confirm"_s);
        until([&] {
            // Looked at before the questions: once the sale is kept, a question about money to
            // send back belongs to the test and mustn't be answered here.
            if (counter->sold.size() > before) return true;
            // On a busy machine the tax service may have answered too late.
            if (shows(u"pay-unkept-yes"_s)) {
                // A try that failed leaves its money with the order, so the second one doesn't ask
                // for it again and the difference returned below stays right.
                window->press(u"pay-unkept-yes"_s);
                openPayment();
                window->press(u"payment-confirm"_s);
            }
            // Money that has come for no sale is offered for this order. Yes uses it, so it adds
            // nothing to the result.
            if (shows(u"payment-unused"_s)) window->press(u"question-yes"_s);
            if (shows(u"payment-request-yes"_s)) window->press(u"payment-request-yes"_s);
            return false;
        });
        return cameByPhone() - known;
    }
    /// What has come, and no sale needs.
    std::vector<PaymentRequest> spare() {
        // The query also lists requests of which nobody knows yet whether they were paid. Those
        // are left out, as there is nothing to send back for them.
        std::vector<PaymentRequest> spare = *till->host().answer(MoneyWithoutSaleQuery{});
        std::erase_if(spare, [](const auto& each) { return each.state != PaymentRequestState::confirmed; });
        return spare;
    }
    // Counts money whether a sale has used it or not. What was sent back has another state and
    // drops out of the sum; with no rows at all the sum is 0, not null.
    Tugriks cameByPhone() {
        return *till->database().value<Tugriks>(
            "SELECT COALESCE(SUM(amount), 0) FROM local_payment_requests WHERE state = 'confirmed' AND "
            "purpose = 'sale'");
    }
    void restart() {
        // The window goes without the payment being closed first, as in a power cut. What the till
        // knows afterwards has to come from its database.
        window.reset();
        openTill();
        signIn();
        showCounter();
    }
};

TEST_F(MoneyByPhone, APartIsThereAfterAPowerCut) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    restart();
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    // The rest leaves out the 900 that came before the restart, and the confirmation below asks
    // for nothing more by phone.
    EXPECT_EQ(status().payment->cashApplied, total - Tugriks(900));
    EXPECT_EQ(confirm(), Tugriks());
}

/// The release before knew only how much had been given.
TEST_F(MoneyByPhone, BelongsToAnOrderThatAnEarlierReleaseStored) {
    till->drawer().openDay(Tugriks(50'000));
    const auto takeSomeFor = [this](Tugriks part) {
        add(u"Сүүтэй цай", 3000);
        openPayment();
        takePart(part);
        leavePayment();
    };
    // Their orders are gone. One was sent back without a note.
    for (const int part : {600, 700}) {
        takeSomeFor(Tugriks(part));
        order().set({});
    }
    // Makes the 600 two days old while the 700 stays recent. After the restart the 700 alone is
    // still told as money without a sale.
    till->database().run("UPDATE local_payment_requests SET started_at = ? WHERE amount = 600", now() - 48h);
    // Three orders keep their money: a held one and a table's with 900 each, and the open one with
    // 800.
    takeSomeFor(Tugriks(900));
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    till->tables().open().open(shop::sampleId(u"table-1"_s));
    takeSomeFor(Tugriks(900));
    till->tables().open().leave();
    takeSomeFor(Tugriks(800));
    EXPECT_EQ(spare().size(), 2u);
    // Takes away what ties requests to orders: first the settled rows, then the list of requests
    // in the three stored orders. Only the sums given are left in them.
    till->database().run("DELETE FROM local_parked_orders WHERE kind = 'settled'");
    EXPECT_EQ(
        till->database().run("UPDATE local_parked_orders SET snapshot = "
                             "json_remove(snapshot, '$.requests') WHERE snapshot ->> '$.requests' <> ''"),
        3);
    restart();
    ASSERT_EQ(spare().size(), 1u);
    EXPECT_EQ(spare().at(0).amount, Tugriks(700));
    // The open order comes first, then the held one, then the table's: 800, 900 and 900.
    for (const int orders : {1, 2, 3}) {
        const Tugriks part = moneyGiven(*order(), way(PaymentKind::qpay)), total = due();
        EXPECT_EQ(part, Tugriks(orders == 1 ? 800 : 900));
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
        // Each order asks for its total less its own part, so it has found its money again. The
        // 700 stays spare throughout, as no order may take it.
        EXPECT_EQ(confirm(), total - part);
        EXPECT_EQ(spare().size(), 1u);
        if (orders == 1) waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
        if (orders == 2) till->tables().open().open(shop::sampleId(u"table-1"_s));
    }
}

TEST_F(MoneyByPhone, CountsAlthoughItsWayWasSwitchedOff) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    // Switched off after the money came. The rest in cash must still be reckoned without the 900,
    // though the way can't be chosen any more.
    till->database().run("UPDATE mirror_payment_methods SET enabled = 0 WHERE id = ?",
                         way(PaymentKind::qpay));
    settle();
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    EXPECT_EQ(status().payment->cashApplied, total - Tugriks(900));
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_TRUE(spare().empty());
}

/// And the tax service refuses the sale.
TEST_F(MoneyByPhone, ThatComesWhileTheSaleIsKeptStaysWithItsOrder) {
    add(u"Сүүтэй цай", 1000);
    const Tugriks total = due();
    askByPhone();
    leaveUnseen();
    // The request is still open when the cashier turns to cash, so its money can come at a moment
    // when the order no longer counts on it.
    window->press(u"payment-clear-"_s + way(PaymentKind::qpay));
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    refuseReceipt();
    const QString late = till->host().answer(WaitingPaymentsQuery{})->at(0).reference;
    // Confirms the request in the midst of keeping the sale, after the payment was settled as cash
    // and before the tax service has refused it.
    const Watch colleague = till->host().answer(LastSaleState{}).watch([&] {
        if (status().stage == LastSaleStatus::keeping)
            till->host().write(CheckPaymentRequestChange{{}, late, true});
    });
    window->press(u"payment-confirm"_s);
    answer(u"pay-unkept-close"_s);
    settle();
    // The sale failed, so the money isn't spare: the order it was asked for now has its whole
    // total by QPay.
    EXPECT_EQ(moneyGiven(*order(), way(PaymentKind::qpay)), total);
}

/// Another till was paid for a visit, and this one hears of it while somebody else pays.
TEST_F(MoneyByPhone, OfAnotherIsntSentToWhoeverPaysJustNow) {
    add(u"Сүүтэй цай", 3000);
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    add(u"Сүүтэй цай", 1000);
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    // Deletes the held order while the cash sale is being kept, which leaves its 900 without an
    // order just then.
    const Watch other = till->host().answer(LastSaleState{}).watch([&] {
        if (status().stage == LastSaleStatus::keeping)
            deleteParkedOrder(till->database(), ParkedKind::held, number);
    });
    confirm();
    settle();
    EXPECT_EQ(spare().size(), 1u);
    // The 900 is spare, but it isn't this customer's. Neither the question nor the notice about
    // sending money back may come up at this sale.
    EXPECT_FALSE(shows(u"payment-request-yes"_s));
    EXPECT_FALSE(notice().contains(u"буцаан шилжүүлнэ"_s));
}

TEST_F(MoneyByPhone, IsSentBackOnceWhoeverSaysSo) {
    add(u"Сүүтэй цай", 3000);
    openPayment();
    takePart(Tugriks(900));
    window->press(u"payment-amount-"_s + way(PaymentKind::qpay));
    // The field holds the whole sum by QPay, not what is added: with 900 there already, 1600 asks
    // for another 700.
    type(u"1600"_s);
    window->press(u"payment-full-"_s + way(PaymentKind::storepay));
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    answer(u"payment-request-later"_s);
    leavePayment();
    const QString first = order()->requests.first();
    // Two people answer for the same request, one that the money had come and one that it hadn't.
    // It is taken off once: 1600 less 900 leaves 700.
    for (const bool hadCome : {true, false})
        till->host().write(NoteMoneySentBackChange{{}, first, hadCome});
    EXPECT_EQ(moneyGiven(*order(), way(PaymentKind::qpay)), Tugriks(700));
}

/// The customer had no patience with his phone.
TEST_F(MoneyByPhone, ThatComesAfterTheSaleWasPaidOtherwiseGoesBack) {
    // A reference to the living state, so the checks below see it change without asking again.
    const auto& open = till->host().answer(MoneyWithoutSaleQuery{});
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    askByPhone();
    waitToSee(u"payment-request-later"_s);
    EXPECT_FALSE(shows(u"payment-request-no"_s)) << "nobody can know yet";
    leaveUnseen();
    EXPECT_TRUE(open->empty()) << "it pays its order when it comes";
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    confirm();
    // The sale was paid in cash, so the open request has lost its order and is listed, although
    // nobody knows yet whether it was paid.
    ASSERT_EQ(open->size(), 1u);

    Flows flows;
    flows.start([](QWidget* from, const Host& host, PaymentRequest request) -> Task<> {
        co_await askAboutPayment(from, host, request);
    }(counter, till->host(), open->front()));
    waitToSee(u"payment-request-yes"_s);
    // This F12 says that the money came, which makes it spare and turns the question to sending it
    // back.
    window->key(Qt::Key_F12);
    until([&] { return spare().size() == 1; });
    EXPECT_EQ(spare().front().amount, total);
    settle();
    // Pressing the same key once more must not say that it was sent back as well. That takes a
    // press on the answer itself.
    window->key(Qt::Key_F12);
    settle();
    EXPECT_EQ(spare().size(), 1u) << "nobody has sent it back yet";
    answer(u"payment-request-yes"_s);
    until([&] { return open->empty(); });
    EXPECT_EQ(till->database().value<qint64>(
                  "SELECT COUNT(*) FROM local_payment_requests WHERE state = 'returned'"),
              1);
}

/// They bought the same, and the first one's money came after he had paid in cash.
TEST_F(MoneyByPhone, OfWhoeverPaidOtherwiseDoesntPayForTheNextCustomer) {
    add(u"Сүүтэй цай", 3000);
    askByPhone();
    leaveUnseen();
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    confirm();
    const PaymentRequest late = till->host().answer(MoneyWithoutSaleQuery{})->at(0);
    // The first customer's money comes now, after his sale was kept in cash and before the next
    // order is begun.
    till->host().write(CheckPaymentRequestChange{{}, late.reference, true});
    add(u"Сүүтэй цай", 3000);
    askByPhone();
    // Waits for whichever question comes, so that the check below can't pass merely because
    // neither is there yet.
    until([&] { return shows(u"payment-request-yes"_s) || shows(u"payment-unused"_s); });
    EXPECT_FALSE(shows(u"payment-unused"_s));
    confirm();
    ASSERT_EQ(spare().size(), 1u);
    EXPECT_EQ(spare().front().reference, late.reference);
}

TEST_F(MoneyByPhone, IsNotSpokenOfToTheNextCustomer) {
    add(u"Сүүтэй цай", 3000);
    openPayment();
    takePart(Tugriks(900));
    restart();
    openPayment();
    EXPECT_TRUE(notice().contains(u"төлж байсан"_s));
    leavePayment();
    // The notice was about this order's 900. It has to go along with the order, or the next
    // customer would read it.
    order().set({});
    EXPECT_EQ(notice(), QString());
}

TEST_F(MoneyByPhone, WhatComesAfterTheTillWasLockedPaysItsOrder) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    askByPhone();
    waitToSee(u"payment-request-yes"_s);
    // Takes the window away while the question is open, so the request stays unanswered and its
    // order unpaid.
    window.reset();
    settle();
    // A colleague has signed in and serves somebody else.
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    const PaymentRequest asked = till->host().answer(WaitingPaymentsQuery{})->front();
    till->host().write(CheckPaymentRequestChange{{}, asked.reference, true});
    // The order is on hold, but it still owns the request, so the money goes to it and isn't
    // spare.
    EXPECT_TRUE(spare().empty());
    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
    showCounter();
    // The order has grown since the money was asked for. The difference alone is asked for now.
    add(u"Сүүтэй цай", 4000);
    const Tugriks more = due() - total;
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    EXPECT_EQ(confirm(), more);
}

/// Before the receipt was sent, or while its answer is on the way: then somebody has to look first.
TEST_F(MoneyByPhone, IsKnownWhenThePowerFailsWhileTheSaleIsKept) {
    const auto sent = [this] {
        return till->database().value<qint64>("SELECT COUNT(*) FROM fiscal_filings WHERE state = 'sending'");
    };
    for (const bool isSent : {false, true}) {
        add(u"Сүүтэй цай", 1000);
        const Tugriks total = due();
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
        // A slow info call stops the sale before the receipt is sent; a slow receipt call stops it
        // while the answer is awaited. The fault holds for nine calls, so that a repeated one
        // doesn't get through early.
        taxService.http().fail(isSent ? u"/rest/receipt"_s : u"/rest/info"_s, Fault::late(4s), 9);
        window->press(u"payment-confirm"_s);
        answer(u"payment-request-yes"_s);
        waitToSee(u"sale-keeping"_s);
        // The filing's state tells that the intended moment has been reached. Restarting sooner
        // would test the same case twice.
        until([&] { return sent() == isSent; });
        restart();
        // The till is to be paid at again below, and would otherwise meet the rest of the slow
        // answers.
        taxService.http().clearFaults();
        EXPECT_EQ(order()->given, (std::map<QString, Tugriks>{{way(PaymentKind::qpay), total}}));
        EXPECT_EQ(order()->requests.size(), 1);
        EXPECT_TRUE(spare().empty());
        counter->pay();
        // A receipt that was sent may have been filed, so the till has to ask before sending
        // another. openPayment() answers that question.
        if (isSent) waitToSee(u"receipt-unanswered"_s);
        openPayment();
        EXPECT_EQ(confirm(), Tugriks());
    }
}

TEST_F(MoneyByPhone, AnOrderThatWaitedForTwoDaysKnowsOfItsMoney) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    // Two days pass between holding and resuming. The held order names its requests itself, so
    // their age must make no difference.
    setClockWrong(setClockWrong({}) + 48h);
    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    EXPECT_EQ(confirm(), total - Tugriks(900));
}

TEST_F(MoneyByPhone, WhatCameAndIsntNeededIsGivenBack) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks part = due() - Tugriks(500);
    openPayment();
    takePart(part);
    leavePayment();
    // The order shrinks to one piece after money for nearly three has come, so it costs less than
    // what is there.
    add(u"Сүүтэй цай", 1000);
    openPayment();
    // Nothing has been entered: what came earlier covers the smaller total by itself.
    EXPECT_TRUE(status().payment->canConfirm);
    const Tugriks total = due();
    EXPECT_EQ(confirm(), Tugriks());
    // The customer stands there still.
    waitToSee(u"payment-request-yes"_s);
    // The request is divided. The sale keeps its total, and what is over becomes spare money of
    // its own that can be sent back.
    EXPECT_EQ(spare().at(0).amount, part - total);
    window->press(u"payment-request-yes"_s);
    settle();
    EXPECT_TRUE(spare().empty());
}

TEST_F(MoneyByPhone, CountsWhenSomebodyHasSeenIt) {
    add(u"Сүүтэй цай", 1000);
    askByPhone();
    leaveUnseen();
    EXPECT_TRUE(shows(u"sell-payment-dialog"_s));
    EXPECT_EQ(kept(), 0);

    // It came, and the sale failed: the same money pays for the next try.
    refuseReceipt();
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    waitForUnkept(u"бүртгэсэнгүй: no."_s);
    window->press(u"pay-unkept-yes"_s);
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_EQ(confirm(), Tugriks());
    const LocalReceipt& receipt = waitForSale();
    // Leads from the payment in the receipt back to its request, which has to carry the number of
    // the sale that used it.
    const auto request =
        till->host().answer(PaymentRequestQuery{{}, receipt.payments.at(0).attemptId.value()});
    EXPECT_EQ(request->detail, receipt.number);
}

TEST_F(MoneyByPhone, APartIsntAskedForAgainWhicheverWayTheRestIsPaid) {
    for (const PaymentKind rest : {PaymentKind::qpay, PaymentKind::cash}) {
        add(u"Сүүтэй цай", 3000);
        const Tugriks total = due(), left = total - Tugriks(900);
        openPayment();
        takePart(Tugriks(900));
        window->press(u"payment-full-"_s + way(PaymentKind::cash));
        EXPECT_EQ(status().payment->cashApplied, left);
        // Whoever comes back to it finds the same.
        leavePayment();
        // Cash that was merely entered is forgotten on leaving; money that has come stays in the
        // order.
        EXPECT_EQ(order()->given, (std::map<QString, Tugriks>{{way(PaymentKind::qpay), Tugriks(900)}}));
        openPayment();
        window->press(u"payment-full-"_s + way(rest));
        // Paying the rest in cash asks for nothing by phone. Paying it by QPay asks for the rest
        // alone, not for the total.
        EXPECT_EQ(confirm(), rest == PaymentKind::cash ? Tugriks() : left);
        const std::vector<PaymentTender> payments = counter->sold.back().payments;
        ASSERT_EQ(payments.size(), 2u);
        EXPECT_EQ(payments[0].amount + payments[1].amount, total);
        // Even when both parts come by QPay they are two requests, so the second must not be kept
        // under the id of the first.
        EXPECT_NE(payments[0].attemptId, payments[1].attemptId);
    }
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    EXPECT_TRUE(readRefusals(till->database()).empty());
}

TEST_F(MoneyByPhone, OfAnOrderThatWasPutAsidePaysNoOther) {
    add(u"Сүүтэй цай", 1000);
    const Tugriks total = due();
    const auto payByPhone = [this] {
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    };
    refuseReceipt();
    payByPhone();
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    answer(u"pay-unkept-close"_s);
    settle();
    // Holding the order takes its money off the counter with it.
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));

    add(u"Сүүтэй цай", 1000);
    payByPhone();
    // Same goods, same total, yet the money on hold isn't used: the full sum is asked for. The
    // held order then needs nothing more.
    EXPECT_EQ(confirm(), total);
    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
    openPayment();
    EXPECT_EQ(confirm(), Tugriks());
}

/// Its buyer may come back for the same goods; else somebody sends it back.
TEST_F(MoneyByPhone, OfAnOrderThatWasClearedWaitsForAPerson) {
    const auto payAndClear = [this] {
        add(u"Сүүтэй цай", 1000);
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
        refuseReceipt();
        window->press(u"payment-confirm"_s);
        answer(u"payment-request-yes"_s);
        answer(u"pay-unkept-close"_s);
        settle();
        order().set({});
    };
    payAndClear();
    EXPECT_EQ(spare().size(), 1u);
    add(u"Сүүтэй цай", 1000);
    askByPhone();
    waitToSee(u"payment-unused"_s);
    // Whoever only wants to close the question isn't asked for all of it.
    window->key(Qt::Key_Escape);
    settle();
    ASSERT_TRUE(shows(u"payment-unused"_s));
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_TRUE(spare().empty());

    payAndClear();
    ASSERT_EQ(spare().size(), 1u);
    // Once it is noted as sent back the money can't be offered again, so the same goods are asked
    // for in full below.
    till->host().write(NoteMoneySentBackChange{{}, spare().front().reference});
    EXPECT_TRUE(spare().empty());
    add(u"Сүүтэй цай", 1000);
    const Tugriks total = due();
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    EXPECT_EQ(confirm(), total);
}

TEST_F(MoneyByPhone, CountsOnceInTheDrawerAndInReports) {
    till->drawer().openDay(Tugriks(50'000));
    TillSums sums(till->database());
    const auto inReports = [&] {
        // Report sums are in hundredths and drawer sums in whole tugriks, hence the division by
        // 100.
        Hundredths amount;
        for (const TillSum& sum : waitFor(sums.read(SumTopic::payments, {today(), today()})))
            amount += sum.amount;
        return amount.value / 100;
    };
    const auto inDrawer = [&] { return till->drawer().closeOf({}).totals.qpaySales; };
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    // A part counts in reports as soon as it has come, but in the drawer only with the sale that
    // uses it. When the sale is kept, the 900 is within the total in both and not added to it.
    EXPECT_EQ(inReports(), 900);
    EXPECT_EQ(inDrawer(), Tugriks());
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    confirm();
    EXPECT_EQ(inReports(), total.value);
    EXPECT_EQ(inDrawer(), total);

    // Paid in cash after all.
    add(u"Сүүтэй цай", 1000);
    const Tugriks more = due();
    openPayment();
    takePart(Tugriks(900));
    window->press(u"payment-clear-"_s + way(PaymentKind::qpay));
    window->press(u"payment-full-"_s + way(PaymentKind::cash));
    // With the QPay field cleared, cash covers the whole sum, so the 900 is no longer needed and
    // is sent back below. It then drops out of the reports, which leaves the two sales.
    EXPECT_EQ(status().payment->cashApplied, more);
    confirm();
    answer(u"payment-request-yes"_s);
    settle();
    EXPECT_EQ(inReports(), (total + more).value);
    EXPECT_EQ(inDrawer(), total);
    EXPECT_TRUE(spare().empty());
}

TEST_F(MoneyByPhone, OfATableGoesAlongWithItsDishes) {
    const auto table = [](int number) { return shop::sampleId(u"table-%1"_s.arg(number)); };
    till->drawer().openDay(Tugriks(50'000));
    OpenTables& tables = till->tables().open();
    EXPECT_EQ(tables.open(table(1)), std::nullopt);
    add(u"Багет", 1000);
    // Read while the bread is still the first line and the only one, since the line is moved by
    // this id later on.
    const QString bread = order()->lines[0].product.id;
    add(u"Сүүтэй цай", 3000);
    refuseReceipt();
    askByPhone();
    answer(u"payment-request-yes"_s);
    answer(u"pay-unkept-close"_s);
    settle();
    // Both dishes are paid for by one request. Moving the bread has to divide its money too, or
    // one table would be asked again while the other had too much.
    EXPECT_EQ(tables.moveLine(bread, Thousandths(1000), table(2)), std::nullopt);
    openPayment();
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_EQ(tables.open(table(2)), std::nullopt);
    openPayment();
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_TRUE(till->host().answer(WaitingPaymentsQuery{})->empty());
}

TEST_F(MoneyByPhone, StaysBesideCredit) {
    const auto& members = till->host().answer(MembersQuery{});
    // Members and the loan policy arrive on their own after the start, and the credit below needs
    // both.
    until([&] { return !members->empty() && till->members().loanPolicy().policy()->has_value(); });
    till->database().run("UPDATE fiscal_terminal_settings SET credit_sale = 'not_filed'");
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    const MemberProfile member = *std::ranges::find_if(*members, &MemberProfile::loanEnabled);
    editOrder(order(), setOrderMember, std::optional(member.id));
    openPayment();
    window->key(Qt::Key_F5);
    window->key(Qt::Key_F5);
    // Credit takes what is left after the 900, not the whole total.
    EXPECT_EQ(status().payment->credit, total - Tugriks(900));
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_EQ(counter->sold.back().credit, total - Tugriks(900));
}

/// Whatever a cashier chooses, answers and gives up, and whatever the tax service makes of it.
class AnyMoneyByPhone : public MoneyByPhone {
  protected:
    void SetUp() override {
        MoneyByPhone::SetUp();
        till->drawer().openDay(Tugriks(50'000));
    }
    // True one time in `of` on average: one(3) for a third of the calls.
    bool one(int of) { return random.bounded(of) == 0; }
    QString any(const QStringList& keys) { return keys[random.bounded(int(keys.size()))]; }
    QString phone() { return way(one(2) ? PaymentKind::qpay : PaymentKind::storepay); }

    void pay() {
        if (one(3)) refuseReceipt();
        counter->pay();
        until([&] {
            settle();
            // The first key of each list tells whether its question is open, and the whole list is
            // drawn from. Yes stands twice among four, so half the draws say that the money came.
            const QStringList questions[] = {
                {u"payment-request-yes"_s, u"payment-request-yes"_s, u"payment-request-no"_s,
                 u"payment-request-later"_s},
                {u"question-yes"_s, u"question-no"_s},
                {u"pay-unkept-yes"_s, u"pay-unkept-close"_s},
                {u"confirm-shop-yes"_s},
                {u"kitchen-unsent-skip"_s},
            };
            for (const QStringList& answers : questions) {
                if (!shows(answers[0])) continue;
                const QString answer = any(answers);
                // Not each answer is offered at all times, such as no while nobody can know. One
                // that isn't there is skipped, and the next look draws again.
                if (shows(answer)) window->press(answer);
                return false;
            }
            if (shows(u"sell-payment-dialog"_s)) enter();
            // Done when the order was sold or given up; both let go of it.
            return !*till->host().answer(OrderBeingPaidQuery{});
        });
        settle();
    }
    // One entry or press a time. An eighth of the calls give up, half of the others confirm, and
    // the rest fill a field or type from 0 to 8999 into it, so sums too small and too large come
    // up as well.
    void enter() {
        if (one(8)) return window->key(Qt::Key_Escape);
        if (one(2)) return window->press(u"payment-confirm"_s);
        const QString field = one(2) ? phone() : way(one(2) ? PaymentKind::cash : PaymentKind::card);
        if (one(2)) return window->press(u"payment-full-"_s + field);
        window->press(u"payment-amount-"_s + field);
        window->key(Qt::Key_A, Qt::ControlModifier);
        type(QString::number(random.bounded(9'000)));
    }
    void changeOrder() {
        const auto& held = *till->host().answer(HeldOrdersQuery{});
        const bool isTable = order()->source.mode == SaleMode::table;
        if (one(5)) {
            // Clears the lines and the money but keeps the source, so a table's order stays at its
            // table.
            order().set({.source = order()->source});
        } else if (isTable ? one(2) : order()->lines.empty() && one(3)) {
            changeTable();
        } else if (!isTable && one(4)) {
            waitFor(till->host().carryOut(HoldOrderCommand{}));
        } else if (order()->lines.empty() && !held.empty()) {
            // Only into an empty counter, so that resuming doesn't meet an order that is still
            // being made.
            waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, held.front().slot}));
        } else {
            add(one(2) ? u"Сүүтэй цай" : u"Багет", 1000 * (1 + random.bounded(3)));
        }
    }
    void changeTable() {
        OpenTables& tables = till->tables().open();
        // One of three tables, possibly the current one. What the calls below answer is ignored,
        // since a refused move has to leave the money in order too.
        const QString other = shop::sampleId(u"table-%1"_s.arg(1 + random.bounded(3)));
        if (!tables.current().value())
            tables.open(other);
        else if (one(3))
            tables.leave();
        else if (one(2))
            tables.merge(other);
        else if (!order()->lines.empty())
            tables.moveLine(QString(order()->lines[0].product.id), Thousandths(1000), other);
    }
    /// What somebody finds on the shop's phone later.
    void look() {
        // Both lists are copied before the first write, so money that is confirmed here isn't sent
        // back in the same look.
        const auto waiting = *till->host().answer(WaitingPaymentsQuery{});
        const auto spare = this->spare();
        if (!waiting.empty() && one(2))
            till->host().write(CheckPaymentRequestChange{{}, waiting.front().reference, true});
        if (!spare.empty() && one(2))
            till->host().write(NoteMoneySentBackChange{{}, spare.front().reference, one(2)});
    }
    Tugriks byPhone(const SaleOrder& order) {
        return moneyGiven(order, way(PaymentKind::qpay)) + moneyGiven(order, way(PaymentKind::storepay));
    }
    // Adds up the places where confirmed money may be: the order at hand, held orders, the other
    // tables, spare money and kept sales.
    void expectAllAccountedFor() {
        Tugriks used = byPhone(*order());
        for (const ParkedOrder& held : *till->host().answer(HeldOrdersQuery{}))
            used += byPhone(held.order);
        for (const auto& [id, table] : till->tables().open().state()->orders) {
            // The current table's order is the one at hand and has been counted above; counting it
            // here would double its money.
            if (order()->source != OrderSource{SaleMode::table, id}) used += byPhone(table->order);
        }
        for (const PaymentRequest& spare : spare())
            used += spare.amount;
        // The page has to be long enough for all sales of the run, or the sum below comes out too
        // small.
        for (const LocalReceipt& sale : SaleHistory(till->database()).page({.length = 1'000})) {
            for (const PaymentTender& payment : sale.payments) {
                if (!isQrPayment(payment.kind)) continue;
                used += payment.amount;
                const auto request =
                    till->host().answer(PaymentRequestQuery{{}, payment.attemptId.value_or(QString())});
                // Each phone payment needs a request of its own, with the same amount and the
                // number of its sale, even where money was divided or came in parts.
                ASSERT_TRUE(request);
                EXPECT_EQ(request->amount.value, payment.amount.value);
                EXPECT_EQ(request->detail, sale.number);
            }
        }
        // Less than what came means that money was lost; more means that it counts in two places.
        EXPECT_EQ(used.value, cameByPhone().value);
    }

    // All draws come from this generator, so the same seed repeats the same choices. Without the
    // variable the seed is 0.
    QRandomGenerator random{quint32(qEnvironmentVariableIntValue("ZEQ_PHONE_SEED"))};
};

TEST_F(AnyMoneyByPhone, IsInAnOrderInASaleOrOnItsWayBack) {
    // At least 60 steps: an unset variable reads as 0, and a smaller number is raised as well.
    const int steps = std::max(qEnvironmentVariableIntValue("ZEQ_PHONE_STEPS"), 60);
    // Stops at the first failure, as later steps would go on from sums that are already wrong. The
    // trace names the step.
    for (int step = 0; step < steps && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        changeOrder();
        if (!order()->lines.empty()) pay();
        look();
        if (one(15)) restart();
        expectAllAccountedFor();
    }
    // A run in which nothing was ever sold would prove little about sales.
    EXPECT_GT(kept(), 0);
}

}  // namespace
}  // namespace zeq
