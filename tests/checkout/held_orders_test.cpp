/*
 * Takes an order through being held, stored and resumed, checking that the screen gives it up only
 * after the database has it. Holding an empty order answers an empty string and a stored one
 * answers its number.
 */
#include <gtest/gtest.h>

#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

TEST(HeldOrders, LeaveTheScreenOnceTheyAreSaved) {
    SellingTill till;
    till.fill();
    EXPECT_EQ(waitFor(till.host.carryOut(HoldOrderCommand{})), QString());
    till.add(u"tea"_s);
    // The trigger aborts the insert, so the hold fails midway and the tea line must still be
    // there.
    till.database.run(
        "CREATE TRIGGER full BEFORE INSERT ON local_parked_orders BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_THROW(waitFor(till.host.carryOut(HoldOrderCommand{})), Failure);
    EXPECT_EQ(till.order()->lines.size(), 1u);
    till.database.run("DROP TRIGGER full");
    EXPECT_EQ(waitFor(till.host.carryOut(HoldOrderCommand{})), u"1");
    EXPECT_TRUE(till.order()->lines.empty());
    const auto& held = till.host.answer(HeldOrdersQuery{});
    ASSERT_EQ(held->size(), 1u);
    EXPECT_EQ(held->at(0).order.heldBy, u"Сараа");

    till.add(u"wine"_s);
    // Resuming is refused while the current order has lines; once it is emptied the same number
    // works.
    EXPECT_FALSE(waitFor(till.host.carryOut(ResumeHeldOrderCommand{{}, u"1"_s})));
    till.order().set({});
    EXPECT_TRUE(waitFor(till.host.carryOut(ResumeHeldOrderCommand{{}, u"1"_s})));
    EXPECT_EQ(till.order()->lines[0].product.id, u"tea");
    EXPECT_TRUE(held->empty());
}

}  // namespace
}  // namespace zeq
