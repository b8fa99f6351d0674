#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/members/members_module.h"
#include "app/receipts/payment_requests.h"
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
    QString way(PaymentKind kind) { return tender(kind, {}).methodId; }
    void answer(const QString& key) {
        waitToSee(key);
        window->press(key);
    }
    void openPayment() {
        counter->pay();
        until([&] {
            for (const QString& question : {u"kitchen-unsent-skip"_s, u"confirm-shop-yes"_s}) {
                if (shows(question)) window->press(question);
            }
            return shows(u"sell-payment-dialog"_s);
        });
        settle();
    }
    void leavePayment() {
        window->key(Qt::Key_Escape);
        until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
        settle();
    }
    /// So much has come by QPay. The rest was to come by StorePay, and didn't.
    void takePart(Tugriks part) {
        window->press(u"payment-amount-"_s + way(PaymentKind::qpay));
        type(QString::number(part.value));
        window->press(u"payment-full-"_s + way(PaymentKind::storepay));
        window->press(u"payment-confirm"_s);
        answer(u"payment-request-yes"_s);
        answer(u"payment-request-no"_s);
        waitForNotice(u"баталгаажаагүй"_s);
    }
    /// Confirms the payment and says yes to whatever is asked. Gives what the buyer was asked for by phone.
    Tugriks confirm() {
        const size_t before = counter->sold.size();
        const Tugriks known = cameByPhone();
        window->press(u"payment-confirm"_s);
        until([&] {
            if (counter->sold.size() > before) return true;
            if (shows(u"payment-unused"_s)) window->press(u"question-yes"_s);
            if (shows(u"payment-request-yes"_s)) window->press(u"payment-request-yes"_s);
            return false;
        });
        return cameByPhone() - known;
    }
    Tugriks cameByPhone() {
        return *till->database().value<Tugriks>(
            "SELECT COALESCE(SUM(amount), 0) FROM local_payment_requests WHERE state = 'confirmed' AND "
            "purpose = 'sale'");
    }
    void restart() {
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
    EXPECT_EQ(status().payment->cashApplied, total - Tugriks(900));
    EXPECT_EQ(confirm(), Tugriks());
}

TEST_F(MoneyByPhone, WhatComesAfterTheTillWasLockedPaysItsOrder) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    window->press(u"payment-confirm"_s);
    waitToSee(u"payment-request-yes"_s);
    window.reset();
    settle();
    // A colleague has signed in and serves somebody else.
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
    const PaymentRequest asked = till->host().answer(WaitingPaymentsQuery{})->front();
    till->host().write(CheckPaymentRequestChange{{}, asked.reference, true});
    EXPECT_TRUE(till->host().answer(MoneyWithoutSaleQuery{})->empty());
    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
    showCounter();
    add(u"Сүүтэй цай", 4000);
    const Tugriks more = due() - total;
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    EXPECT_EQ(confirm(), more);
}

TEST_F(MoneyByPhone, AnOrderThatWaitedForTwoDaysKnowsOfItsMoney) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks total = due();
    openPayment();
    takePart(Tugriks(900));
    leavePayment();
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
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
    add(u"Сүүтэй цай", 1000);
    openPayment();
    EXPECT_TRUE(status().payment->canConfirm);
    const Tugriks total = due();
    EXPECT_EQ(confirm(), Tugriks());
    // The customer stands there still.
    waitToSee(u"payment-request-yes"_s);
    const PaymentRequest refund = till->host().answer(WaitingPaymentsQuery{})->back();
    EXPECT_EQ(refund.purpose, PaymentPurpose::refund);
    EXPECT_EQ(refund.amount, part - total);
    window->press(u"payment-request-yes"_s);
    settle();
    EXPECT_TRUE(till->host().answer(MoneyWithoutSaleQuery{})->empty());
}

TEST_F(MoneyByPhone, CountsWhenSomebodyHasSeenIt) {
    add(u"Сүүтэй цай", 1000);
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-no"_s);
    waitForNotice(u"баталгаажаагүй"_s);
    EXPECT_TRUE(shows(u"sell-payment-dialog"_s));
    EXPECT_EQ(kept(), 0);

    // It came, and the sale failed: the same money pays for the next try.
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    waitForUnkept(u"бүртгэсэнгүй: no."_s);
    window->press(u"pay-unkept-yes"_s);
    waitToSee(u"sell-payment-dialog"_s);
    EXPECT_EQ(confirm(), Tugriks());
    const LocalReceipt& receipt = waitForSale();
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
        EXPECT_EQ(order()->given, (std::map<QString, Tugriks>{{way(PaymentKind::qpay), Tugriks(900)}}));
        openPayment();
        window->press(u"payment-full-"_s + way(rest));
        EXPECT_EQ(confirm(), rest == PaymentKind::cash ? Tugriks() : left);
        const std::vector<PaymentTender> payments = counter->sold.back().payments;
        ASSERT_EQ(payments.size(), 2u);
        EXPECT_EQ(payments[0].amount + payments[1].amount, total);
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
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    payByPhone();
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    answer(u"pay-unkept-close"_s);
    settle();
    const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));

    add(u"Сүүтэй цай", 1000);
    payByPhone();
    EXPECT_EQ(confirm(), total);
    waitFor(till->host().carryOut(ResumeHeldOrderCommand{{}, number}));
    openPayment();
    EXPECT_EQ(confirm(), Tugriks());
}

/// Its buyer may come back for the same goods; else somebody sends it back.
TEST_F(MoneyByPhone, OfAnOrderThatWasClearedWaitsForAPerson) {
    const auto& spare = till->host().answer(MoneyWithoutSaleQuery{});
    const auto payAndClear = [this] {
        add(u"Сүүтэй цай", 1000);
        openPayment();
        window->press(u"payment-full-"_s + way(PaymentKind::qpay));
        taxService.http().fail(u"/rest/receipt"_s,
                               Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
        window->press(u"payment-confirm"_s);
        answer(u"payment-request-yes"_s);
        answer(u"pay-unkept-close"_s);
        settle();
        order().set({});
    };
    payAndClear();
    EXPECT_EQ(spare->size(), 1u);
    add(u"Сүүтэй цай", 1000);
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    window->press(u"payment-confirm"_s);
    waitToSee(u"payment-unused"_s);
    // Whoever only wants to close the question isn't asked for all of it.
    window->key(Qt::Key_Escape);
    settle();
    ASSERT_TRUE(shows(u"payment-unused"_s));
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_TRUE(spare->empty());

    payAndClear();
    ASSERT_EQ(spare->size(), 1u);
    till->host().write(NoteMoneySentBackChange{{}, spare->front().reference});
    EXPECT_TRUE(spare->empty());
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
    EXPECT_EQ(status().payment->cashApplied, more);
    confirm();
    answer(u"payment-request-yes"_s);
    settle();
    EXPECT_EQ(inReports(), (total + more).value);
    EXPECT_EQ(inDrawer(), total);
    EXPECT_TRUE(till->host().answer(WaitingPaymentsQuery{})->empty());
    EXPECT_TRUE(till->host().answer(MoneyWithoutSaleQuery{})->empty());
}

TEST_F(MoneyByPhone, OfATableGoesAlongWithItsDishes) {
    const auto table = [](int number) { return shop::sampleId(u"table-%1"_s.arg(number)); };
    OpenTables& tables = till->tables().open();
    EXPECT_EQ(tables.open(table(1)), std::nullopt);
    add(u"Багет", 1000);
    const QString bread = order()->lines[0].product.id;
    add(u"Сүүтэй цай", 3000);
    taxService.http().fail(u"/rest/receipt"_s, Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    openPayment();
    window->press(u"payment-full-"_s + way(PaymentKind::qpay));
    window->press(u"payment-confirm"_s);
    answer(u"payment-request-yes"_s);
    answer(u"pay-unkept-close"_s);
    settle();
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
    EXPECT_EQ(status().payment->credit, total - Tugriks(900));
    EXPECT_EQ(confirm(), Tugriks());
    EXPECT_EQ(counter->sold.back().credit, total - Tugriks(900));
}

}  // namespace
}  // namespace zeq
