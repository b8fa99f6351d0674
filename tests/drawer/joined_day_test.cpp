/*
 * Runs a whole till against played servers to see that the drawer, the checkout, held orders and
 * the sync agree about the same cash. Orders are paid through the host's commands, and closeOf
 * then tells what the drawer expects. Money counts from when it is taken, and a later sale of the
 * same order must not add it again.
 */
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/drawer/drawer_totals.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/checkout/joined_till.h"

namespace zeq {
namespace {

using JoinedDay = JoinedTill;

TEST_F(JoinedDay, WhatWasSoldIsInTheDrawerAndTheServerLearnsOfIt) {
    Host& host = till->host();
    till->drawer().openDay(Tugriks(50'000));
    add(u"Сүүтэй цай", 2000);
    const SaleTotals totals = priceOrder(*order(), priceRules(host));
    CheckoutPayment payment;
    payment.tenders = {tender(PaymentKind::card, Tugriks(1'000)),
                       tender(PaymentKind::cash, totals.due - Tugriks(1'000))};
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(
        waitFor(host.carryOut(CompleteSaleCommand{{}, *order(), totals, payment}))));

    DrawerModule& drawer = till->drawer();
    const DrawerDayClose close = drawer.closeOf({.reason = CashGapReason::miscount});
    // Opening cash plus the cash tender: 50'000 + (due - 1'000). The 1'000 by card never reaches
    // the drawer.
    EXPECT_EQ(close.expected(), totals.due + Tugriks(49'000));
    EXPECT_EQ(close.totals.cardSales, Tugriks(1'000));
    EXPECT_EQ(close.closedBy, till->access().signedIn()->value().displayName);
    EXPECT_FALSE(close.tillName.isEmpty());
    drawer.closeDay(close);
    // One push may not empty the queue, so it is started again until nothing is pending. However
    // often that was, the server must have applied the close once.
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    const auto row = till->database().first<OutboxRecordRow>(
        "WHERE operation_type = 'drawer.close' AND state = 'accepted'");
    ASSERT_TRUE(row);
    EXPECT_EQ(server.timesApplied(row->operationId), 1);
}

// The customer has paid and gone; the code of his goods is put right the next day.
TEST_F(JoinedDay, CashForAnOrderThatWaitsCountsWhenItCameIn) {
    Host& host = till->host();
    DrawerModule& drawer = till->drawer();
    drawer.openDay(Tugriks(50'000));
    add(u"Сүүтэй цай", 2000);
    const SaleTotals totals = priceOrder(*order(), priceRules(host));
    PaymentTender cash = tender(PaymentKind::cash, totals.due);
    cash.received = Tugriks(20'000);
    const auto sell = [&] {
        return waitFor(host.carryOut(CompleteSaleCommand{{}, *order(), totals, {.tenders = {cash}}}));
    };
    // The tax service refuses the receipt, so there is no sale although the customer's cash is
    // taken. The fault is used up by then, and the second attempt goes through.
    taxService.http().fail(u"/rest/receipt"_s,
                           shop::Fault::answer({400, R"({"status":"ERROR","message":"no such code"})"}));
    ASSERT_TRUE(std::holds_alternative<SaleRefusal>(sell()));
    EXPECT_EQ(drawer.closeOf({}).expected(), Tugriks(50'000) + totals.due) << "the change went back";
    const QString number = waitFor(host.carryOut(HoldOrderCommand()));
    const DrawerDayClose close = drawer.closeOf({.reason = CashGapReason::miscount});
    EXPECT_EQ(close.expected(), Tugriks(50'000) + totals.due);
    ASSERT_FALSE(drawer.closeDay(close));

    // The opening cash already holds the sum due, so the waiting order must not add it again. When
    // the sale is completed, its cash is evened out in the same way and the expected sum stays.
    drawer.openDay(close.expected());
    EXPECT_EQ(drawer.closeOf({}).expected(), close.expected());
    ASSERT_TRUE(waitFor(host.carryOut(ResumeHeldOrderCommand{{}, number})));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(sell()));
    EXPECT_EQ(drawer.closeOf({}).expected(), close.expected());
}

TEST_F(JoinedDay, WhoPutsAPaidOrderAsideHasGivenItsChange) {
    Host& host = till->host();
    till->drawer().openDay(Tugriks(50'000));
    add(u"Сүүтэй цай", 2000);
    const Tugriks due = priceOrder(*order(), priceRules(host)).due;
    const QString cash = tender(PaymentKind::cash, {}).methodId;
    // More is given than is due. Holding the order cuts the given sum down to the due, because the
    // rest left the drawer as change.
    editOrder(order(), setMoneyGiven, std::map{std::pair(cash, Tugriks(20'000))});
    waitFor(host.carryOut(HoldOrderCommand()));
    const auto& held = *host.answer(HeldOrdersQuery{});
    EXPECT_EQ(held.at(0).order.given, (std::map{std::pair(cash, due)})) << "more would be given back";
    // Halving the prices makes the held order cheaper, but the cash in the drawer is still what
    // was paid.
    till->database().run("UPDATE mirror_products SET price_amount = price_amount / 2");
    EXPECT_EQ(till->drawer().closeOf({}).expected(), Tugriks(50'000) + due) << "whatever it costs by now";
}

}  // namespace
}  // namespace zeq
