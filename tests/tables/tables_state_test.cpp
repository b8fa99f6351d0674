/*
 * Checks how a till works out the state of its tables from two sources: the mirror rows that tell
 * what the server knows, and its own operations that still wait in the outbox. The operations are
 * laid over the rows in memory of time, so an operation older than the seating or release it would
 * change has no effect, and a rejected one counts for nothing. Each call of state() reads the
 * database anew, so a test can change a row and look again.
 */
#include "app/tables/tables_state.h"

#include <gtest/gtest.h>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"
#include "app/tables/table_operations.h"

namespace zeq {
namespace {

// Fixed at 20 000 whole days after the epoch instead of the current time; the tests count minutes
// and hours from it.
constexpr Instant noon{std::chrono::hours(480'000)};

class TablesStateTest : public testing::Test {
  protected:
    Database database{u":memory:"_s};
    const QDate day = businessDay(noon);

    TablesStateTest() { database.put(MirrorDiningTableRow{.id = u"t"_s}); }
    // The till under test is the device "own", so a row held by any other device id belongs to
    // another till.
    TablesState state() { return readTablesState(database, u"own"_s, day); }
    // The row's id is made from the opening time, which is how release() finds the same seating
    // again. Two seatings opened at the same instant would overwrite each other.
    void hold(const QString& device, Instant openedAt = noon) {
        MirrorTableStateRow row;
        row.id = u"state-"_s + isoText(openedAt);
        row.tableId = u"t"_s;
        row.deviceId = device;
        row.openedAt = openedAt;
        database.put(row);
    }
    // Needs a hold() with the same opening time before it, because the row is dereferenced
    // unchecked. The release is an hour after the opening, and calling it again rewrites reason
    // and cleaning time, so leaving cleanedAt out clears an earlier one.
    void release(Instant openedAt, const QString& reason, std::optional<Instant> cleanedAt = {}) {
        MirrorTableStateRow row = *database.find<MirrorTableStateRow>(u"state-"_s + isoText(openedAt));
        row.releasedAt = openedAt + 1h;
        row.releaseReason = reason;
        row.cleanedAt = cleanedAt;
        database.put(row);
    }
    // Stands in for a server that turned down everything in the outbox; the mirror rows stay as
    // they are.
    void refuseAll() { database.run("UPDATE outbox_records SET state = 'rejected', resolved_at = 1"); }
};

TEST_F(TablesStateTest, AnotherTillsTableStaysItsOwn) {
    hold(u"other"_s);
    // Both operations are written down, yet neither a claim nor a release by this till changes a
    // table that the server gives to another one.
    claimTable(database, noon + 1min, {.tableId = u"t"_s, .guests = 2});
    releaseTable(database, noon + 2min, u"t"_s, ReleaseReason::empty);
    EXPECT_TRUE(state().isHeldElsewhere(u"t"_s));
    EXPECT_EQ(state().heldByText(u"t"_s), u"Өөр касс барьж байна");
}

TEST_F(TablesStateTest, OwnOperationsShowAtOnceUntilTheyAreRefused) {
    claimTable(database, noon, {.tableId = u"t"_s, .staffId = u"bold"_s, .guests = 2});
    updateTable(database, noon + 1min, u"t"_s, {.billRequested = true});
    updateTable(database, noon + 2min, u"t"_s, {.guests = 5});
    // From an earlier seating.
    updateTable(database, noon - 1min, u"t"_s, {.guests = 9, .billRequested = false});
    const TablesState now = state();
    // Each update touches the fields it names: the five guests leave the bill request of a minute
    // earlier in place, and that request keeps its own time.
    const TableOccupancy& occupancy = now.occupancies.at(u"t"_s);
    EXPECT_TRUE(now.isHeldHere(u"t"_s));
    EXPECT_EQ(occupancy.guests, 5);
    EXPECT_EQ(occupancy.billRequestedAt, noon + 1min);
    EXPECT_EQ(now.staffIdOf(u"t"_s), u"bold"_s);
    updateTable(database, noon + 3min, u"t"_s, {.billRequested = false});
    EXPECT_EQ(state().occupancies.at(u"t"_s).billRequestedAt, std::nullopt);
    // No mirror row stands behind the claim, so once it is refused the table is free again.
    refuseAll();
    EXPECT_FALSE(state().isInUse(u"t"_s));
}

TEST_F(TablesStateTest, ATableIsCleanedAfterItWasPaid) {
    const auto isDirty = [&] { return state().toClean.contains(u"t"_s); };
    hold(u"own"_s);
    release(noon, u"paid"_s);
    EXPECT_TRUE(isDirty());
    // Cleaned before the guests had even left, which says nothing about the dirt they leave at
    // noon + 1h.
    markTableCleaned(database, noon - 1min, u"t"_s);
    EXPECT_TRUE(isDirty());
    // New guests at a dirty table end the cleaning, and when they have paid it is due again.
    claimTable(database, noon + 2h, {.tableId = u"t"_s});
    EXPECT_FALSE(isDirty());
    releaseTable(database, noon + 3h, u"t"_s, ReleaseReason::paid);
    EXPECT_TRUE(isDirty());
    refuseAll();
    // With the till's operations refused, the row alone decides. It was released after 60 minutes
    // and cleaned after 90, so nothing is left to do.
    release(noon, u"paid"_s, noon + 90min);
    EXPECT_FALSE(isDirty());
    // Guests who moved to another table leave nothing to clean, even without a cleaning time.
    release(noon, u"moved"_s);
    EXPECT_FALSE(isDirty());
}

TEST_F(TablesStateTest, WaitersAreThoseOfTheDay) {
    database.put(MirrorTableAssignmentRow{.id = u"1"_s,
                                          .tableId = u"t"_s,
                                          .staffId = u"bold"_s,
                                          .businessDate = dayText(day),
                                          .assignedAt = noon});
    database.put(MirrorTableAssignmentRow{.id = u"2"_s,
                                          .tableId = u"u"_s,
                                          .staffId = u"dorj"_s,
                                          .businessDate = dayText(day.addDays(-1)),
                                          .assignedAt = noon});
    EXPECT_EQ(state().waiters, (std::map<QString, QString>{{u"t"_s, u"bold"_s}}));
    // An empty staff id takes the waiter off t, while u gets one for the day; yesterday's row for
    // u played no part before.
    assignTables(database, noon + 1min, u"b"_s, day, {{u"t"_s, std::nullopt}, {u"u"_s, u"saraa"_s}});
    EXPECT_EQ(state().waiters, (std::map<QString, QString>{{u"u"_s, u"saraa"_s}}));
}

TEST_F(TablesStateTest, OperationsSayNoMoreThanIsKnown) {
    claimTable(database, noon, {.tableId = u"t"_s});
    // False is said aloud, while fields that weren't given are left out; otherwise an update could
    // reset the guests by accident.
    updateTable(database, noon, u"t"_s, {.billRequested = false});
    putTableOrder(database, noon, u"t"_s, Json::array(), Tugriks(-3));
    // The second order for the same table gets the next number, 2. The negative sum of the first
    // is sent as 0.
    putTableOrder(database, noon, u"t"_s, Json::array(), Tugriks(7));
    QStringList payloads;
    for (const auto& row : database.all<OutboxRecordRow>("ORDER BY seq"))
        payloads << row.payload;
    EXPECT_EQ(payloads[0], u"{\"table_id\":\"t\"}");
    EXPECT_EQ(payloads[1], u"{\"table_id\":\"t\",\"bill_requested\":false}");
    EXPECT_EQ(payloads[2],
              u"{\"table_id\":\"t\",\"seq\":1,\"lines\":[],\"currency\":\"MNT\",\"exponent\":0,"
              "\"total_amount\":0}"_s);
    EXPECT_TRUE(payloads[3].contains(u"\"seq\":2"_s));
}

}  // namespace
}  // namespace zeq
