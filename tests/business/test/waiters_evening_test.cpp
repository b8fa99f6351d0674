/*
 * Plays a waiter's evening at till 1 while staff, kitchen routes or the signed-in person change
 * around him. The fixture signs both tills in, opens their days and synchronises; tests then open
 * tables, order, move and pay mostly at till 1. Till 2 serves as a second pair of eyes. Where a
 * test ends with expectQuiet(), the server must have taken what was sent without a refusal.
 */
#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// An evening of one waiter, beside whom the office and a second till change what he stands on.
class WaitersEvening : public testing::Test {
  protected:
    WaitersEvening() {
        for (const auto& till : business_.tills()) {
            till->signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
    }
    // Builds the sample id from the number: 2 gives that of "table-2".
    static QString table(int number) { return shop::sampleId(u"table-%1"_s.arg(number)); }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    OpenTables& tables(int number) { return till(number)->tables().open(); }
    void order(int number, const QString& product, int count = 1) {
        ASSERT_FALSE(
            editOrder(till(number).order(), addProductsToOrder, till(number).product(product), count));
    }
    // Opens the table first, since sell() takes the order in hand. A refusal is reported with its
    // text, and FAIL() leaves only this helper.
    void pay(int number, const QString& table) {
        ASSERT_FALSE(tables(number).open(table));
        const SaleOutcome outcome = till(number).sell();
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    }
    // Refusals can only be judged after the server has answered, hence the synchronise() before
    // looking.
    void expectQuiet() {
        business_.synchronise();
        for (const auto& till : business_.tills())
            EXPECT_TRUE(readRefusals(till->database()).empty()) << till->number();
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T10:00:00Z"_s), 2, 5};
    const QString tea_ = shop::sampleId(u"product-Сүүтэй цай"_s),
                  buuz_ = shop::sampleId(u"product-Бууз 5 ширхэг"_s);
};

// The name is fixed at seating. It must outlast leaving the table, a restart, a colleague who
// signs in and orders, and a move to another table.
TEST_F(WaitersEvening, WhoSeatedBookedGuestsIsTheirWaiter) {
    ReservationBook& book = till(1)->tables().reservations();
    ASSERT_FALSE(
        book.book({.tableId = table(1), .guestName = u"Болд"_s, .startsAt = now() + 10min, .partySize = 2}));
    ASSERT_FALSE(book.seat(book.list()->at(0).id));
    const QString name = till(1)->tables().waiterOf(table(1));
    // Without this check two empty names would pass the comparisons below.
    EXPECT_FALSE(name.isEmpty());
    tables(1).leave();
    business_.synchronise();
    till(1).restart();
    EXPECT_EQ(till(1)->tables().waiterOf(table(1)), name);
    till(1).signIn(shop::sampleId(u"staff-cashier"_s), u"4444"_s);
    ASSERT_FALSE(tables(1).open(table(1)));
    order(1, tea_);
    ASSERT_FALSE(tables(1).moveTo(table(2)));
    EXPECT_EQ(till(1)->tables().waiterOf(table(2)), name);
    pay(1, table(2));
    expectQuiet();
}

// As the table's waiter of the day, or while this till had no line.
TEST_F(WaitersEvening, GuestsOfSomebodyWhoWasDismissedKeepTheirTable) {
    // The barista stays named in two places: as assigned to table 2, and as the one who opened
    // table 1 without a line.
    const QString barista = shop::sampleId(u"staff-barista"_s);
    till(1).signIn(barista, u"7777"_s);
    tables(1).assignStaff(table(2), barista);
    business_.synchronise();
    till(1).line().state = PlayedLine::down;
    ASSERT_FALSE(tables(1).open(table(1), 2));
    order(1, tea_);
    tables(1).leave();
    // Removed before till 1's opening could go out, so the server gets a record that names
    // somebody it no longer has.
    business_.book().remove(u"staff"_s, barista);
    business_.synchronise();
    till(1).signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
    ASSERT_FALSE(tables(1).open(table(2), 3));
    order(1, tea_);
    tables(1).leave();
    business_.pass(1min);
    business_.synchronise();
    for (const int number : {1, 2}) {
        // Till 2 can find both tables taken only if both openings reached it through the server.
        EXPECT_EQ(tables(2).open(table(number), 4), TableError::tableTaken) << number;
        pay(1, table(number));
    }
    expectQuiet();
}

// The office takes its dishes from the station while they are cooked.
TEST_F(WaitersEvening, ADishIsCancelledWhereItIsMade) {
    ASSERT_FALSE(tables(1).open(table(1), 2));
    order(1, buuz_, 2);
    EXPECT_TRUE(business_.finish(till(1)->host().carryOut(SendTableOrderToKitchenCommand())));
    // Emptying the till's own copy of the routes plays the office's change; the next line makes
    // sure that the dish has no station now.
    till(1).database().run("DELETE FROM mirror_kitchen_routes");
    ASSERT_EQ(till(1)->host().answer(KitchenStationsQuery{})->of(till(1).product(buuz_)), QString());
    // Takes back one of the two portions, 1000 thousandths. The ticket must still be written
    // although the route is gone.
    business_.finish(till(1)->host().carryOut(VoidTableLinesCommand{{}, {{buuz_, Thousandths(1000)}}, {}}));
    EXPECT_TRUE(
        till(1).database().value<qint64>("SELECT 1 FROM outbox_records WHERE operation_type = "
                                         "'kitchen.ticket' AND payload ->> '$.kind' = 'void'"));
}

TEST_F(WaitersEvening, WhoLeavesEarlyPaysWithTheTablesDiscount) {
    ASSERT_FALSE(tables(1).open(table(1), 2));
    order(1, tea_, 2);
    // 1000 basis points are 10 percent. Discount and waived service charge must follow each
    // portion that is moved.
    editOrder(till(1).order(), [](SaleOrder& order) {
        order.discount = BasisPoints(1000);
        order.serviceChargeWaived = true;
        order.customerId = shop::sampleId(u"member-2"_s);
    });
    const Tugriks due = priceOrder(*till(1).order(), priceRules(till(1)->host())).due;
    ASSERT_FALSE(tables(1).moveLine(tea_, Thousandths(1000), table(2)));
    // Has to be read between the moves: one portion is left now, none after the second move.
    const Tugriks rest = priceOrder(*till(1).order(), priceRules(till(1)->host())).due;
    ASSERT_FALSE(tables(1).moveLine(tea_, Thousandths(1000), table(3)));
    const auto& orders = tables(1).state()->orders;
    // The customer stays with the original order at the first move and goes along with its last
    // line.
    EXPECT_FALSE(orders.at(table(2))->order.customerId);
    EXPECT_TRUE(orders.at(table(3))->order.customerId);
    for (const int number : {2, 3})
        EXPECT_EQ(priceOrder(orders.at(table(number))->order, priceRules(till(1)->host())).due, rest)
            << number;
    // Nothing is lost or charged twice by splitting: the two halves make up the first amount.
    EXPECT_EQ(rest + rest, due);
    pay(1, table(2));
    pay(1, table(3));
    expectQuiet();
}

}  // namespace
}  // namespace zeq
