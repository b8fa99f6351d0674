/*
 * Sells while the server is down, then brings it back and pushes until nothing is pending. The
 * sale must arrive as one completed order, with each queued operation accepted and applied a
 * single time.
 */
#include "app/database/database.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {
namespace {

using JoinedSale = JoinedTill;

TEST_F(JoinedSale, ReachesTheServerWholeAndOnce) {
    const QString member = server.cafe().book.rows(u".customer"_s).begin()->first;
    server.stop();
    editOrder(order(), [&](SaleOrder& order) {
        order.customerId = member;
        order.discount = BasisPoints(500);
    });
    add(u"Сүүтэй цай", 3000);
    add(u"Улаан дарс 0.75 л", 1000);
    const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
    CheckoutPayment payment{.credit = Tugriks(10'000)};
    // Credit of 10,000, card of 20,000 and cash for the rest add up to exactly the amount due.
    payment.tenders = {tender(PaymentKind::card, Tugriks(20'000)),
                       tender(PaymentKind::cash, totals.due - Tugriks(30'000))};
    const auto outcome = waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), totals, payment}));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));

    // The same port is taken again because the till keeps the address it was opened with.
    server.start(server.http().port());
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    for (const auto& row : till->database().all<OutboxRecordRow>()) {
        EXPECT_EQ(row.state, u"accepted")
            << row.operationType.toStdString() << ' ' << row.reasonCode.value_or(QString()).toStdString();
        EXPECT_EQ(server.timesApplied(row.operationId), 1);
    }
    const auto& orders = server.cafe().book.rows(u".order"_s);
    ASSERT_EQ(orders.size(), 1u);
    const Json& sold = orders.begin()->second;
    EXPECT_EQ(sold["state"], "completed");
    EXPECT_EQ(sold["total"], totals.due.value);
    // Credit is owed, not received, so the captured sum is 10,000 below the total.
    EXPECT_EQ(sold["captured"], totals.due.value - 10'000);
    EXPECT_EQ(sold["customer_id"], member.toStdString());
}

}  // namespace
}  // namespace zeq
