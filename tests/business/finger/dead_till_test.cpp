/*
 * Plays a table that two tills want to pay or cook for, through taps on the tills' screens. In two
 * tests the tablet, till 1, orders, synchronises and is switched off; the counter takes the table
 * over, and the tablet comes back to a table already dealt with. The third leaves all tills on and
 * opens two payments for one table. Each test then looks at the server's sums or the tills' state
 * to see that nothing was sold or sent twice.
 */
#include <gtest/gtest.h>

#include "app/core/text.h"
#include "app/tables/tables_module.h"
#include "tests/business/finger/finger.h"
#include "tests/business/trade.h"

namespace zeq {
namespace {

/// The waiter's tablet dies with guests at a table, and is back later.
class DeadTillByFinger : public testing::Test {
  protected:
    DeadTillByFinger() {
        for (size_t i = 0; i < 3; ++i)
            begin(i);
    }
    // Also used for the tablet's return, where a new Finger takes the place of the one
    // orderAndDie() let go.
    void begin(size_t i) {
        waiters[i] = std::make_unique<Finger>(business, i);
        waiters[i]->beginAtTables(u"staff-manager"_s, u"2222"_s);
    }
    // Orders directly at the till, not by taps, as only what comes after is under test.
    void orderAndDie(const QString& product) {
        PlayedTill& tablet = *business.tills()[1];
        ASSERT_FALSE(tablet->tables().open().open(table, 2));
        editOrder(tablet.order(), addProductsToOrder, tablet.product(product), 2);
        // 1000 basis points are 10 percent. The discount lets a test see whether the whole order
        // is taken over and not just its lines.
        editOrder(tablet.order(), [](SaleOrder& order) { order.discount = BasisPoints(1000); });
        tablet->tables().open().leave();
        // Has to come before the switching off, since the others learn of this table only through
        // the server.
        business.synchronise();
        // The finger goes before the till it works on is switched off.
        waiters[1].reset();
        tablet.switchOff();
        business.pass(1min);
    }
    // Goes as far as the full sum in cash but doesn't confirm, so that two tills can stand at this
    // point at once.
    void openPayment(Finger& waiter) {
        waiter.tap(u"sell-pay"_s);
        // Questions may come before the dialog, in any number and order, and each is answered as
        // it shows. After 100 waits of 100 ms, ten seconds of the business's time, it gives up.
        for (int wait = 0; !waiter.sees(u"sell-payment-dialog"_s); ++wait) {
            if (wait == 100) waiter.giveUp(u"paying"_s);
            for (const QString& key : {u"kitchen-unsent-skip"_s, u"confirm-shop-yes"_s})
                if (waiter.sees(key)) waiter.tap(key);
            business.pass(100ms);
        }
        waiter.tap(u"payment-full-"_s + shop::sampleId(u"payment-cash"_s));
    }
    void comeBack() {
        begin(1);
        business.pass(30s);
    }

    // Declared before the fingers, so it is destroyed after them. In the same way tile needs table
    // to be there first.
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 17h, 3, 4};
    std::unique_ptr<Finger> waiters[3];
    const QString table = shop::sampleId(u"table-1"_s), tile = u"sell-table-"_s + table;
};

TEST_F(DeadTillByFinger, ItsGuestsPayOnce) {
    Finger &counter = *waiters[0], &other = *waiters[2];
    const QString cola = shop::sampleId(u"product-Кола 0.5 л"_s);
    orderAndDie(cola);
    // This till looks at the held table from the start, so that its screen has to follow what the
    // counter does.
    other.tap(tile);
    counter.tap(tile);
    // Read before the take-over, to be compared with the table's total after it.
    const QString sum = counter.read(u"held-total"_s);
    counter.keepPicture(u"dead-held"_s);
    counter.tap(u"held-pay-here"_s);
    counter.keepPicture(u"dead-question"_s);
    counter.tap(u"question-yes"_s);
    EXPECT_EQ(counter.read(u"table-total"_s), sum) << "with its discount";
    // Time for the take-over to reach the other till, which may still offer to pay as long as no
    // money was taken.
    business.pass(10s);
    other.keepPicture(u"dead-being-paid"_s);
    EXPECT_TRUE(other.sees(u"held-pay-here"_s)) << "the second till may die as well";
    openPayment(counter);
    counter.tap(u"payment-confirm"_s);
    counter.awaits(u"sale-next"_s);
    counter.tap(u"sale-next"_s);
    business.pass(10s);
    other.keepPicture(u"dead-paid"_s);
    EXPECT_FALSE(other.sees(u"held-pay-here"_s));
    other.tap(u"held-back"_s);
    other.keepPicture(u"dead-paid-floor"_s);

    comeBack();
    Finger& tablet = *waiters[1];
    tablet.keepPicture(u"dead-back-floor"_s);
    EXPECT_FALSE(tablet.till()->tables().open().state()->isInUse(table)) << "nobody has to be asked";
    business.synchronise();
    // Two pieces in thousandths. Had the tablet sold them again on its return, it would be 4000.
    EXPECT_EQ(Trade(business.book()).sums().sold[cola], 2000);
    EXPECT_FALSE(other.till()->tables().open().state()->isInUse(table));
}

TEST_F(DeadTillByFinger, ItsGuestsAreCookedForOnce) {
    Finger& counter = *waiters[0];
    orderAndDie(shop::sampleId(u"product-Банштай шөл"_s));
    counter.tap(tile);
    counter.tap(u"held-pay-here"_s);
    counter.tap(u"question-yes"_s);
    // The counter sends the soup but leaves the table unpaid, so the tablet finds the order still
    // open.
    counter.tap(u"sell-kitchen-send"_s);
    business.pass(10s);

    comeBack();
    Finger& tablet = *waiters[1];
    tablet.keepPicture(u"dead-back-cooked"_s);
    tablet.tap(tile);
    // The tablet never sent these two itself; the quantity has to come from the counter's sending.
    // With 0 here the next tap would have them cooked again.
    EXPECT_EQ(tablet.till().order()->lines.front().sentQuantity, Thousandths(2000));
    tablet.tap(u"sell-kitchen-send"_s);
    EXPECT_FALSE(tablet.sees(u"kitchen-elsewhere"_s)) << "nothing is left to be sent";
}

/// The waiter has named the sum, and the guests went to the cashier's. All tills work.
TEST_F(DeadTillByFinger, OfTwoOpenPaymentsOneTakesTheMoney) {
    Finger &waiter = *waiters[0], &cashier = *waiters[2];
    const QString cola = shop::sampleId(u"product-Кола 0.5 л"_s);
    ASSERT_FALSE(waiter.till()->tables().open().open(table, 2));
    editOrder(waiter.till().order(), addProductsToOrder, waiter.till().product(cola), 2);
    // No synchronise() is needed, as all lines hold and ten seconds are enough for the cashier to
    // see the table.
    business.pass(10s);
    // The waiter's dialog is open before the cashier takes the table, so it stands on an order
    // that is then paid elsewhere.
    openPayment(waiter);
    cashier.tap(tile);
    cashier.tap(u"held-pay-here"_s);
    cashier.tap(u"question-yes"_s);
    openPayment(cashier);
    cashier.tap(u"payment-confirm"_s);
    cashier.awaits(u"sale-next"_s);
    // The cashier's payment has to reach the waiter's till first, or there would be nothing to ask
    // about.
    business.pass(2s);
    waiter.tap(u"payment-confirm"_s);
    waiter.awaits(u"pay-twice-question"_s);
    waiter.keepPicture(u"two-payments"_s);
    // Refusing the second payment is what keeps the sum at 2000.
    waiter.tap(u"question-no"_s);
    business.pass(10s);
    EXPECT_EQ(Trade(business.book()).sums().sold[cola], 2000);
    waiter.keepPicture(u"two-payments-after"_s);
    waiter.tap(u"sell-table-back"_s);
    // The cola was never sent from here, so leaving the table may bring up the kitchen's question.
    if (waiter.sees(u"kitchen-unsent-skip"_s)) waiter.tap(u"kitchen-unsent-skip"_s);
    business.pass(10s);
    EXPECT_FALSE(waiter.till()->tables().open().state()->isInUse(table));
}

}  // namespace
}  // namespace zeq
