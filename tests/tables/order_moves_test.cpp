/*
 * Checks how lines, kitchen sends, payments and stamps are split off one order and merged into
 * another, how lines travel through JSON, and how tables are placed on the floor and grouped into
 * halls. Orders are built by two small helpers, and most results are compared whole, so an extra
 * send fails a test as surely as a wrong quantity. Quantities count thousandths, 1000 being one
 * piece, and the second of a send decides which batch is the later one.
 */
#include "app/tables/order_moves.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/tables/dining_table.h"
#include "app/tables/table_order_json.h"

namespace zeq {
namespace {

// sent and sends are set independently, so a test has to keep them in step itself; the JSON test
// sets them apart on purpose.
OrderLine lineOf(const QString& id, qint64 quantity, qint64 sent = 0, std::vector<KitchenSend> sends = {}) {
    OrderLine line;
    line.product.id = line.product.name = id;
    line.product.price = Tugriks(1000);
    line.quantity = Thousandths(quantity);
    line.sentQuantity = Thousandths(sent);
    line.sends = std::move(sends);
    return line;
}
KitchenSend sendOf(int second, qint64 quantity) {
    return {Instant(milliseconds(second * 1000)), Thousandths(quantity), u"Бар"_s};
}

TEST(OrderMoves, WhatTheKitchenHasGoesFirstLatestBatchFirst) {
    // Of 5 pieces the kitchen has 3: one since second 1, two since second 2. Moving 2 takes the
    // whole later batch, so 3 stay, one of them sent and two still new.
    const auto [moving, staying] =
        splitOrderLine(lineOf(u"a"_s, 5000, 3000, {sendOf(1, 1000), sendOf(2, 2000)}), Thousandths(2000));
    EXPECT_EQ(moving, lineOf(u"a"_s, 2000, 2000, {sendOf(2, 2000)}));
    EXPECT_EQ(*staying, lineOf(u"a"_s, 3000, 1000, {sendOf(1, 1000)}));
    // Asking for 9 of 1.5 leaves nothing behind, and staying is then empty rather than a line of
    // zero.
    EXPECT_FALSE(splitOrderLine(lineOf(u"a"_s, 1500), Thousandths(9000)).staying);
}

TEST(OrderMoves, LinesOfOneProductBecomeOne) {
    SaleOrder order;
    order.lines = {lineOf(u"a"_s, 1000, 1000, {sendOf(5, 1000)})};
    order.lines[0].note = u"Халуун"_s;
    OrderLine other = lineOf(u"a"_s, 2000, 1000, {sendOf(3, 1000)});
    other.note = u"Хурдан"_s;
    order.given[u"card"_s] = Tugriks(500);
    // The second order has two lines of b, which must be joined with each other as well: 1000 +
    // 500 = 1500.
    const SaleOrder merged = mergeOrders(order, {.lines = {other, lineOf(u"b"_s, 1000), lineOf(u"b"_s, 500)},
                                                 .given = {{u"card"_s, Tugriks(300)}}});
    EXPECT_EQ(merged.given.at(u"card"_s), Tugriks(800));
    ASSERT_EQ(merged.lines.size(), 2u);
    // Quantities and sent quantities add up, and the sends are put in order of time, second 3
    // before second 5, whichever order they came from.
    OrderLine expected = lineOf(u"a"_s, 3000, 2000, {sendOf(3, 1000), sendOf(5, 1000)});
    // What was said of the first is with the kitchen.
    expected.note = u"Хурдан"_s;
    EXPECT_EQ(merged.lines[0], expected);
    EXPECT_EQ(merged.lines[1].quantity, Thousandths(1500));
}

TEST(OrderMoves, StampsGoAlongWithTheirBottles) {
    SaleOrder order;
    order.lines = {lineOf(u"a"_s, 1000)};
    order.stamps = {{u"a"_s, {u"A1"_s, u"A2"_s, u"A3"_s}}, {u"b"_s, {u"B1"_s}}};
    // One bottle of a is ordered and has three stamps: the first stays, the other two are spare.
    // Nothing of b is ordered, so its single stamp is spare too and its entry disappears from the
    // order.
    const StampCodes spare = takeSpareStamps(order, u"a"_s);
    EXPECT_EQ(spare, (StampCodes{{u"a"_s, {u"A2"_s, u"A3"_s}}}));
    EXPECT_EQ(takeSpareStamps(order, u"b"_s), (StampCodes{{u"b"_s, {u"B1"_s}}})) << "the last has gone";
    EXPECT_EQ(order.stamps, (StampCodes{{u"a"_s, {u"A1"_s}}}));
    EXPECT_EQ(mergeOrders(order, {.stamps = spare}).stamps,
              (StampCodes{{u"a"_s, {u"A1"_s, u"A2"_s, u"A3"_s}}}));
}

TEST(OrderMoves, WhatIsOrderedWhileATicketComesOutIsStillToBeCooked) {
    SaleOrder order;
    // One of the two that the kitchen had was taken back meanwhile, and one more was ordered.
    order.lines = {lineOf(u"a"_s, 3000, 1000, {sendOf(1, 1000)})};
    // The new send is added to what was sent before, 1000 + 1000, and the third piece stays
    // unsent.
    order = withKitchenSends(std::move(order), {{u"a"_s, sendOf(2, 1000)}});
    EXPECT_EQ(order.lines[0], lineOf(u"a"_s, 3000, 2000, {sendOf(1, 1000), sendOf(2, 1000)}));
}

TEST(OrderMoves, LinesTravelAsTheServerKnowsThem) {
    // Each odd value shows one rule of the JSON: 9 sent of 2.5 is cut to 2.5, the send of zero is
    // dropped and the negative price becomes 0. The service charge and the line of zero are left
    // out altogether.
    OrderLine line = lineOf(u"tea"_s, 2500, 9000, {sendOf(0, 2500), sendOf(1, 0)});
    line.product.price = Tugriks(-5);
    OrderLine charge = lineOf(u"charge"_s, 1000);
    charge.serviceCharge = BasisPoints(1000);
    const Json json = tableOrderLinesJson({line, charge, lineOf(u"none"_s, 0)});
    EXPECT_EQ(jsonText(json),
              u"[{\"key\":\"tea\",\"product_id\":null,\"name\":\"tea\",\"quantity\":\"2.5\",\"unit_price\":0,"
              "\"note\":\"\",\"sent_quantity\":\"2.5\",\"sends\":[{\"at\":\"1970-01-01T00:00:00.000Z\","
              "\"quantity\":\"2.5\",\"station\":\"Бар\"}]}]"_s);
    const auto back = tableOrderLinesFromJson(jsonText(json));
    ASSERT_EQ(back.size(), 1u);
    EXPECT_EQ(back[0].quantity, Thousandths(2500));
    EXPECT_EQ(back[0].sends, std::vector{sendOf(0, 2500)});
    // A key that isn't text and an entry that isn't an object are skipped without an error.
    EXPECT_TRUE(tableOrderLinesFromJson(u"[{\"key\":1},7]"_s).empty());
}

TEST(FloorLayout, TablesWithoutAPlaceStandInRowsBelowTheOthers) {
    const std::vector<DiningTable> tables{{.id = u"placed"_s, .x = 800, .y = 300},
                                          {.id = u"long"_s, .shape = TableShape::longTable},
                                          {.id = u"round"_s, .shape = TableShape::round},
                                          {.id = u"square"_s}};
    // The placed table ends at 300 + 110 = 410, so the rows begin 24 below it, at 434. The round
    // one stands at 24 + 420 + 24 = 468; the square one begins a new row at 434 + 120 + 24 = 578,
    // below the tallest of the row before.
    const auto places = layoutFloorTables(tables);
    EXPECT_EQ(places.at(u"placed"_s), QRectF(800, 300, 150, 110));
    EXPECT_EQ(places.at(u"long"_s), QRectF(24, 434, 420, 84));
    EXPECT_EQ(places.at(u"round"_s), QRectF(468, 434, 120, 120));
    EXPECT_EQ(places.at(u"square"_s), QRectF(24, 578, 150, 110));
    // The margin of 24 is added to the farthest edges: 800 + 150 + 24 = 974 and 578 + 110 + 24 =
    // 712. An empty floor still has a smallest size.
    EXPECT_EQ(floorContentSize(places), QSizeF(974, 712));
    EXPECT_EQ(floorContentSize({}), QSizeF(320, 200));
}

TEST(FloorLayout, HallsStandInTheOrderOfTheirFirstTables) {
    // Position 0 is in A, so A comes before B although B is given first; within A the tables are
    // sorted as well, 0 before 2.
    const auto halls = tablesByZone({{.id = u"1"_s, .name = u"1"_s, .zone = u"B"_s, .position = 1},
                                     {.id = u"2"_s, .name = u"2"_s, .zone = u"A"_s, .position = 2},
                                     {.id = u"0"_s, .name = u"0"_s, .zone = u"A"_s, .position = 0}});
    ASSERT_EQ(halls.size(), 2u);
    EXPECT_EQ(halls[0].name, u"A");
    EXPECT_EQ(halls[0].tables[1].id, u"2");
}

}  // namespace
}  // namespace zeq
