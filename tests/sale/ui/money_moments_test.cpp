/*
 * Follows money that was charged for a sale that then didn't come about. The tests charge in vain,
 * then merge tables, move dishes or change the order, and open the payment again to see how much
 * counts as already given. The amounts are compared with due(), read at the moment when the order
 * held just those goods.
 */
#include "app/checkout/sale_history.h"
#include "app/fiscal/fiscal_module.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/sale/ui/cart_actions.h"
#include "app/tables/tables_module.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// Money that somebody has given for a sale that didn't come about.
class GivenMoney : public Register {
  protected:
    static QString table(int number) { return shop::sampleId(u"table-%1"_s.arg(number)); }
    const PaymentSummary& payment() { return *till->host().answer(LastSaleState{})->payment; }
    // Leaves without confirming, and waits until the payment is really gone, so that opening it
    // again starts from what the order has kept.
    void closePayment() {
        key(Qt::Key_Escape);
        until([&] { return !lastSaleIsPaid(); });
        settle();
    }
    Tugriks due() { return priceOrder(*order(), priceRules(till->host())).due; }
};

TEST_F(GivenMoney, OfTwoTablesThatComeTogetherCountsForBoth) {
    OpenTables& tables = till->tables().open();
    ASSERT_FALSE(tables.open(table(1), 2));
    scan(codeOf(u"Багет"_s));
    const Tugriks first = due();
    chargeInVain();
    const auto& members = till->host().answer(MembersQuery{});
    until([&] { return !members->empty(); });
    // The member is chosen at the first table only, and has to come along when that table is
    // merged into the second.
    editOrder(order(), setOrderMember, std::optional(members->front().id));
    tables.leave();
    ASSERT_FALSE(tables.open(table(2), 2));
    scan(codeOf(u"Круассан"_s));
    const Tugriks second = due();
    chargeInVain();
    ASSERT_FALSE(tables.merge(table(1)));
    openPayment();
    EXPECT_EQ(payment().applied, first + second);
    EXPECT_TRUE(shows(u"payment-member-clear"_s)) << "nor are the member's points";
    // Opened a second time, the payment must show the same sum: what was given is neither lost nor
    // counted twice.
    closePayment();
    openPayment();
    EXPECT_EQ(payment().applied, first + second);
}

TEST_F(GivenMoney, FollowsTheDishesToAnotherTable) {
    OpenTables& tables = till->tables().open();
    ASSERT_FALSE(tables.open(table(1), 2));
    scan(codeOf(u"Багет"_s));
    const Tugriks bread = due();
    scan(codeOf(u"Круассан"_s));
    const Tugriks all = due();
    chargeInVain();
    // One bread goes to the second table and takes its price out of the money given. The first
    // table keeps all − bread, so both are paid in full and nothing is counted at two tables.
    ASSERT_FALSE(tables.moveLine(product(u"Багет"_s)->id, Thousandths(1000), table(2)));
    openPayment();
    EXPECT_TRUE(payment().canConfirm);
    EXPECT_EQ(payment().applied, all - bread);
    closePayment();
    ASSERT_FALSE(tables.open(table(2)));
    openPayment();
    EXPECT_TRUE(payment().canConfirm);
    EXPECT_EQ(payment().applied, bread);
}

// The customer fetches more money, or thinks it over.
TEST_F(GivenMoney, IsNoMoreThanWasCharged) {
    scan(codeOf(u"Багет"_s));
    const Tugriks charged = due();
    chargeInVain();
    scan(codeOf(u"Круассан"_s));
    openPayment();
    EXPECT_EQ(payment().applied, charged);
    key(Qt::Key_F2);
    // The amount is raised to the new total, which would do for confirming. Closing drops what was
    // only typed, and the charged sum is left.
    type(QString::number(due().value));
    EXPECT_TRUE(payment().canConfirm);
    closePayment();
    openPayment();
    EXPECT_EQ(payment().applied, charged) << "the rest was never charged";
}

// It waits among the money to send back: paid out in cash as well, it would go back twice.
TEST_F(GivenMoney, ByPhoneDoesNotGoBackOutOfTheDrawer) {
    scan(codeOf(u"Багет"_s));
    const auto give = [this](PaymentKind kind) {
        for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{}))
            if (method.kind == kind) editOrder(order(), addMoneyByPhone, u"any"_s, method.id, Tugriks(500));
    };
    const auto advice = [this] { return moneyToGiveBackText(till->host(), *order()); };
    EXPECT_EQ(advice(), QString());
    give(PaymentKind::qpay);
    EXPECT_TRUE(advice().contains(u"QPay 500 ₮ төлсөн: буцаан шилжүүлнэ үү"_s)) << advice().toStdString();
    EXPECT_FALSE(advice().contains(u"буцааж өгнө үү"_s));
    give(PaymentKind::card);
    // Both sums are named, 500 by QPay and 500 by card, but with different advice: the first is to
    // be transferred back, the second handed back.
    EXPECT_EQ(advice().count(u"500 ₮"_s), 2);
    EXPECT_TRUE(advice().contains(u"буцааж өгнө үү"_s));
}

TEST_F(GivenMoney, IsNamedWhenTheLastDishGoes) {
    till->host().answer(ChosenSaleModeState{}).set(SaleMode::table);
    tap(u"menu-sell"_s);
    ASSERT_FALSE(till->tables().open().open(table(1), 2));
    settle();
    scan(codeOf(u"Багет"_s));
    chargeInVain();
    EXPECT_FALSE(isTold(u"буцааж өгнө үү"_s));
    // The line holds one piece, so one step down removes it and empties the order. That is the
    // last moment to tell the cashier of the money.
    tap(u"table-new-"_s + line().product.id + u"-less"_s);
    EXPECT_TRUE(order()->lines.empty());
    EXPECT_TRUE(isTold(u"буцааж өгнө үү"_s));
}

}  // namespace
}  // namespace zeq
