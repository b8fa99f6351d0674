#include <gtest/gtest.h>

#include "app/admin/payment_request.h"
#include "app/checkout/checkout.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/members/member.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/server/till_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/sync/sync_messages.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two tills lend to the same member while neither knows of the other, and the member pays.
class Debts : public testing::Test {
  protected:
    Debts() {
        Json terms = *business_.book().find(u"customer_loan_balance"_s, member_);
        terms["credit_limit_minor"] = 3 * price().value;
        business_.book().put(u"customer_loan_balance"_s, member_, terms);
        for (const auto& till : business_.tills()) {
            till->signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
    }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    Tugriks price() { return till(1).product(cola_).price; }
    Tugriks debtAt(int number) { return till(number)->host().answer(MemberDebtQuery{{}, member_}); }
    void lend(int number, int count) {
        ASSERT_FALSE(editOrder(till(number).order(), addProductsToOrder, till(number).product(cola_), count));
        editOrder(till(number).order(), setOrderMember, std::optional(member_));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till(number).sell(true)));
    }
    void repay(int number, Tugriks amount) {
        for (const PaymentMethod& method : *till(number)->host().answer(PaymentMethodsQuery{}))
            if (method.kind == PaymentKind::cash)
                EXPECT_FALSE(till(number)->members().credit().repay(member_, amount, method));
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T02:00:00Z"_s), 2, 7};
    const QString member_ = shop::sampleId(u"member-2"_s), cola_ = shop::sampleId(u"product-Кола 0.5 л"_s);
};

TEST_F(Debts, NobodyIsAskedForMoneyThatLiesInTheDrawer) {
    const Tugriks two(2 * price().value), four(4 * price().value);
    for (const int number : {1, 2}) {
        till(number).line().state = PlayedLine::down;
        lend(number, 2);
    }
    business_.synchronise();
    EXPECT_EQ(debtAt(1), two);
    EXPECT_EQ(debtAt(2), four) << "the goods are gone, though the server refused the second debt";
    repay(2, four);
    business_.synchronise();
    EXPECT_EQ(debtAt(2), Tugriks()) << "it is all paid";

    // The owner lets the second debt stand: what was paid for it follows.
    till(2)->lock();
    till(2).signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
    const auto refusals = readRefusals(till(2).database());
    const auto charge = std::ranges::find(refusals, u"loan.charge"_s, [](const RefusedOperation& refused) {
        return refused.record.operationType;
    });
    ASSERT_NE(charge, refusals.end());
    sendAgain(till(2).database(), charge->record.operationId, shop::sampleId(u"staff-owner"_s));
    business_.synchronise();
    for (const int number : {1, 2})
        EXPECT_EQ(debtAt(number), Tugriks()) << "at till " << number;
    EXPECT_TRUE(readRefusals(till(2).database()).empty());
}

/// A repayment that was typed wrongly is taken back while the member pays the rest at the other till.
TEST_F(Debts, ARepaymentIsTakenBackWhileTheMemberPaysElsewhere) {
    lend(1, 2);
    business_.synchronise();
    repay(1, price());
    business_.synchronise();
    const auto entries = till(1)->members().credit().entriesOf(member_);
    const auto wrong = std::ranges::find(entries, LoanEntryType::repayment, &LoanEntry::type);
    ASSERT_NE(wrong, entries.end());
    for (const int number : {1, 2}) {
        till(number)->lock();
        till(number).signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
        till(number).line().state = PlayedLine::down;
    }
    repay(2, price());
    EXPECT_EQ(till(1)->members().credit().reverse(*wrong, u"Буруу бичсэн"_s), std::nullopt);
    EXPECT_EQ(debtAt(1), price() + price());
    business_.synchronise();
    for (const int number : {1, 2}) {
        EXPECT_EQ(debtAt(number), price()) << "at till " << number;
        EXPECT_TRUE(readRefusals(till(number).database()).empty()) << "at till " << number;
    }
}

TEST_F(Debts, MoneyOfAPhoneThatComesBehindTheCashOfAnotherTillIsToldAndAskedForByNobody) {
    lend(1, 2);
    business_.synchronise();
    const Tugriks debt = debtAt(1);
    CreditLedger& credit = till(1)->members().credit();
    const std::vector<PaymentMethod>& methods = *till(1)->host().answer(PaymentMethodsQuery{});
    const auto qpay = std::ranges::find(methods, PaymentKind::qpay, &PaymentMethod::kind);
    ASSERT_NE(qpay, methods.end());
    const PaymentRequest request = credit.awaitRepayment(*credit.member(member_), debt, *qpay);
    // The member has no patience, and goes to the other counter.
    repay(2, debt);
    business_.synchronise();
    EXPECT_EQ(debtAt(1), Tugriks());
    till(1)->host().write(CheckPaymentRequestChange{{}, request.reference, true});
    business_.pass(1min);
    business_.synchronise();
    const auto refusals = readRefusals(till(1).database());
    ASSERT_EQ(refusals.size(), 1u) << "somebody has to give it back";
    EXPECT_EQ(refusals[0].record.operationType, u"loan.repayment"_s);
    lend(2, 1);
    business_.synchronise();
    EXPECT_EQ(debtAt(2), price());
}

/// The server had taken the repayment before somebody else's, and repeats what it said then.
TEST_F(Debts, AnAnswerThatComesAgainBehindNewerFiguresTellsNoDebt) {
    lend(1, 2);
    business_.synchronise();
    const auto owed = [this] {
        return business_.book().find(u"customer_loan_balance"_s, member_)->at("balance_minor").get<qint64>();
    };
    till(1).line().breaks = 100;
    repay(1, price());
    for (int tries = 0; owed() != price().value && tries < 100; ++tries)
        business_.finish(till(1)->host().carryOut(PushNowCommand()));
    ASSERT_EQ(owed(), price().value);
    till(1).line().state = PlayedLine::down;
    business_.finish(till(2)->host().carryOut(SyncPullCommand()));
    repay(2, price());
    business_.finish(till(2)->host().carryOut(PushNowCommand()));
    ASSERT_EQ(owed(), 0);
    till(1).line().state = PlayedLine::up;
    till(1).line().breaks = 0;
    business_.finish(till(1)->host().carryOut(SyncPullCommand()));
    business_.synchronise();
    EXPECT_EQ(debtAt(1), Tugriks());
}

/// The money lies in the drawer, and nobody is left who could owe anything.
TEST_F(Debts, ASaleArrivesWithoutTheMemberWhomSomebodyDeletedMeanwhile) {
    business_.finish(till(1)->members().members().read());
    lend(2, 1);
    business_.synchronise();
    repay(1, price());
    business_.synchronise();
    till(2).line().state = PlayedLine::down;
    ASSERT_FALSE(editOrder(till(2).order(), addProductsToOrder, till(2).product(cola_), 1));
    editOrder(till(2).order(), setOrderMember, std::optional(member_));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till(2).sell()));
    EXPECT_EQ(till(1)->members().editing().remove(member_), std::nullopt);
    business_.synchronise();
    EXPECT_TRUE(readRefusals(till(2).database()).empty());
    const auto& orders = business_.book().rows(u".order"_s);
    EXPECT_EQ(orders.size(), 2u);
    for (const auto& [id, order] : orders)
        EXPECT_EQ(order["state"], "completed");
    EXPECT_EQ(debtAt(2), Tugriks());
}

/// The goods are gone: the sale is in the books, though nobody is left who could owe it.
TEST_F(Debts, WhatADeletedMemberBoughtOnCreditArrivesOnceSomebodySendsItAgain) {
    business_.finish(till(1)->members().members().read());
    till(2).line().state = PlayedLine::down;
    lend(2, 1);
    ASSERT_EQ(till(1)->members().editing().remove(member_), std::nullopt);
    business_.synchronise();
    const auto refused = readRefusals(till(2).database());
    ASSERT_EQ(refused.size(), 1u);
    EXPECT_EQ(refused[0].record.operationType, u"order.create");
    till(2)->sync().sendAgain({refused[0].record.operationId}, shop::sampleId(u"staff-manager"_s));
    business_.synchronise();
    EXPECT_EQ(business_.book().rows(u".order"_s).size(), 1u);
    const auto debt = readRefusals(till(2).database());
    ASSERT_EQ(debt.size(), 1u);
    EXPECT_EQ(debt[0].record.operationType, u"loan.charge");
    till(2)->sync().putAside({debt[0].record.operationId});
    EXPECT_TRUE(readRefusals(till(2).database()).empty());
    EXPECT_EQ(debtAt(2), Tugriks());
}

}  // namespace
}  // namespace zeq
