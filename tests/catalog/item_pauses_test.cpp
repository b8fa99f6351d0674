/*
 * Checks which products a branch shows as paused when the till's own queued pauses and resumptions
 * are laid over the mirrored rows. The tests queue changes, write the server's answer and the time
 * of the last pull straight into the tables, and ask again after each step.
 */
#include "app/catalog/item_pauses.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

class ItemPausesTest : public testing::Test {
  protected:
    Database database{u":memory:"_s};

    // Without a WHERE this answers every queued record, so it has to be called before records that
    // should stay open are queued.
    void answer(const char* state, Instant resolvedAt) {
        database.run("UPDATE outbox_records SET state = ?, resolved_at = ?", QString::fromUtf8(state),
                     resolvedAt);
    }
    bool isPaused(const QString& product) { return itemPausesForBranch(database, u"b"_s).contains(product); }
};

TEST_F(ItemPausesTest, TheTillsOwnPausesShowUntilAPullHasCaughtUp) {
    pauseItem(database, u"b"_s, u"soup"_s, {}, u"staff"_s);
    pauseItem(database, u"other branch"_s, u"tea"_s, {}, {});
    EXPECT_TRUE(isPaused(u"soup"_s));
    EXPECT_FALSE(isPaused(u"tea"_s));

    const Instant answered{100s};
    answer("accepted", answered);
    EXPECT_TRUE(isPaused(u"soup"_s)) << "no pull yet";
    // A pull at 99 s can't contain what was accepted at 100 s, so the till's own record still
    // counts. After one at 101 s the mirror alone decides, and it has no such row here.
    database.put(SyncPullStateRow{.caughtUpAt = answered - 1s});
    EXPECT_TRUE(isPaused(u"soup"_s)) << "the last pull was before the answer";
    database.put(SyncPullStateRow{.caughtUpAt = answered + 1s});
    EXPECT_FALSE(isPaused(u"soup"_s)) << "the mirror would have it by now";
}

TEST_F(ItemPausesTest, ResumingCountsUnlessItIsRefused) {
    database.put(MirrorItemPauseRow{u"1"_s, u"b"_s, u"soup"_s});
    resumeItem(database, u"b"_s, u"soup"_s, {});
    EXPECT_FALSE(isPaused(u"soup"_s));
    answer("rejected", Instant(1s));
    EXPECT_TRUE(isPaused(u"soup"_s));
    pauseItem(database, u"b"_s, u"tea"_s, {}, {});
    resumeItem(database, u"b"_s, u"tea"_s, {});
    EXPECT_FALSE(isPaused(u"tea"_s)) << "in the order of queuing";
    EXPECT_EQ(database.value<QString>("SELECT group_id FROM outbox_records ORDER BY seq DESC"),
              u"item_pause:tea"_s);
}

}  // namespace
}  // namespace zeq
