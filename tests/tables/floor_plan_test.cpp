/*
 * Checks the floor plan from its geometry to its storage. The first tests are pure arithmetic on
 * views and rectangles. The others save, place and archive tables through the till's store and
 * read them back from the list of tables, in one case from the server too. An empty answer from
 * the store means success, so EXPECT_FALSE on a call expects that it worked.
 */
#include "app/tables/plan_edit.h"
#include "app/tables/plan_view.h"
#include "app/tables/tables_module.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

TEST(PlanView, FitsWholePlansAndZoomsWithinBounds) {
    // The tighter side decides: 600/1200 is 0.5 and 600/800 is 0.75. A window larger than the plan
    // doesn't enlarge it beyond 1, and an empty plan gives the default view.
    EXPECT_EQ(fitView({1200, 800}, {600, 600}), (PlanView{{}, 0.5}));
    EXPECT_EQ(fitView({1200, 800}, {1600, 1200}), (PlanView{{}, 1}));
    EXPECT_EQ(fitView({}, {600, 600}), PlanView());
    const PlanView view = zoomedAbout({{10, 20}, 1}, {110, 120}, 1.25);
    // The point under the pointer must stay there while zooming: (110 - 10) / 1 is 100 before, and
    // it has to be 100 after the scale became 1.25.
    EXPECT_EQ(view.onPlan({110, 120}), QPointF(100, 100));
    // 1.8 × 1.25 would be 2.25 and 0.55 × 0.8 would be 0.44; both stop at the bounds 2 and 0.5.
    EXPECT_EQ(zoomedAbout({{}, 1.8}, {}, 1.25).scale, 2);
    EXPECT_EQ(zoomedAbout({{}, 0.55}, {}, 0.8).scale, 0.5);
}

TEST(PlanEdit, TablesStayOnThePlanAndRoundOnesRound) {
    const QRectF table(33, 10, 120, 120);
    EXPECT_EQ(movedTable(table, {-50, 4}), QRectF(0, 14, 120, 120));
    // Places snap to steps of 20, so 37 becomes 40 and 14 becomes 20.
    EXPECT_EQ(snappedPlace(movedTable(table, {4, 0})), QRectF(40, 20, 120, 120));
    const std::vector<QRectF> others{{224, 24, 150, 110}};
    // A neighbour's edge goes before the grid when it is near: 17 is 7 away from 24 and takes it,
    // while 37 is 13 away and snaps to 40.
    EXPECT_EQ(alignedPlace({396, 17, 150, 110}, others), QRectF(400, 24, 150, 110));
    EXPECT_EQ(alignedPlace({396, 37, 150, 110}, others), QRectF(400, 40, 150, 110));
    // A round table takes the larger of 150 and 130 for both sides. Otherwise the sides are
    // independent, and a width of 30 is raised to 80.
    EXPECT_EQ(resizedTable(table, {30, 10}, true), QRectF(33, 10, 150, 150));
    EXPECT_EQ(resizedTable(table, {-90, 10}, false), QRectF(33, 10, 80, 130));
    EXPECT_EQ(snappedSize({0, 0, 95, 111}, false), QRectF(0, 0, 100, 120));
}

class TableStoreTest : public WaitersTill {
  protected:
    DiningTableStore& store() { return till->tables().store(); }
    QString refusal(const DiningTable& table) {
        const auto result = store().save(table);
        return result ? result->text : QString();
    }
    // The table must exist, archived or not, because the result is dereferenced unchecked.
    DiningTable stored(int number) { return *tableWithId(*tables().tables(), table(number)); }
};

TEST_F(TableStoreTest, TablesAreAddedMovedAndArchived) {
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    // The name is stored without its outer spaces and x is cut to 4000. No size is given, so the
    // table gets 150 by 110.
    EXPECT_EQ(refusal({.branchId = branch, .name = u" VIP "_s, .zone = u"Террас"_s, .x = 5000}), QString());
    const auto added = std::ranges::find(*tables().tables(), u"VIP"_s, &DiningTable::name);
    ASSERT_NE(added, tables().tables()->end());
    EXPECT_EQ(added->x, 4000);
    EXPECT_EQ(added->size(), QSize(150, 110));
    // Names are compared without regard to case.
    EXPECT_EQ(refusal({.branchId = branch, .name = u"vip"_s, .zone = u"Террас"_s}),
              u"Ийм нэртэй ширээ бүртгэлтэй байна.");
    // A size out of range is corrected and not refused: 10 becomes 40 and 900 becomes 800. Seats
    // out of range are refused.
    EXPECT_FALSE(store().place(table(1), {60, 80, 10, 900}));
    EXPECT_EQ(stored(1).x, 60);
    EXPECT_EQ(stored(1).size(), QSize(40, 800));
    EXPECT_FALSE(store().archive(table(2)));
    EXPECT_FALSE(stored(2).active);
    EXPECT_EQ(tables().open(table(2)), TableError::unknownTable);
    DiningTable many = stored(3);
    many.seats = 51;
    EXPECT_EQ(refusal(many), u"Суудал 1-ээс 50 хооронд байна.");
    synchronise();
    expectNoRefusals();
    EXPECT_EQ((*server.cafe().book.find(u"dining_table"_s, table(1)))["x"], 60);
}

TEST_F(TableStoreTest, WhoMovesOneTableMovesNoOther) {
    const QString branch = till->host().answer(CurrentBranchQuery{})->id, hall = u"Шинэ танхим"_s;
    for (const char16_t* name : {u"A", u"B", u"C", u"D", u"E"})
        EXPECT_EQ(refusal({.branchId = branch, .name = QString::fromUtf16(name), .zone = hall}), QString());
    // The tables were saved without a place, so the layout computes one. What is shown is
    // compared, by name, because a placed table could otherwise push the computed ones about.
    const auto places = [&] {
        std::map<QString, QRectF> named;
        for (const Hall& each : tablesByZone(till->tables().branchTables())) {
            if (each.name != hall) continue;
            const auto shown = layoutFloorTables(each.tables);
            for (const DiningTable& table : each.tables)
                named[table.name] = shown.at(table.id);
        }
        return named;
    };
    auto expected = places();
    const auto moved = std::ranges::find(*tables().tables(), u"E"_s, &DiningTable::name);
    EXPECT_FALSE(store().place(moved->id, {700, 24, 150, 110}));
    expected[u"E"_s] = {700, 24, 150, 110};
    EXPECT_EQ(places(), expected);
}

TEST_F(TableStoreTest, TwoTablesOfOneNameCanStillBeChanged) {
    MirrorDiningTableRow twin = *till->database().find<MirrorDiningTableRow>(table(1));
    twin.id = u"twin"_s;
    // Written straight to the database, as the store would refuse a second table of this name.
    till->database().put(twin);
    EXPECT_FALSE(store().place(u"twin"_s, {60, 80, 150, 110}));
    EXPECT_FALSE(store().archive(u"twin"_s));
    DiningTable back = *tableWithId(*tables().tables(), u"twin"_s);
    // Placing and archiving pass although the name is double. Making the archived twin active
    // again brings the clash back, and that is refused.
    back.active = true;
    EXPECT_EQ(refusal(back), u"Ийм нэртэй ширээ бүртгэлтэй байна.");
}

}  // namespace
}  // namespace zeq
