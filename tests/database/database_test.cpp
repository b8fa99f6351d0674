/*
 * Runs the database layer against real SQLite: transactions, live queries, owed rows, the outbox,
 * the journal of unconfirmed operations and the reports of errors. The fixture gives its tests a
 * fresh database in memory, while tests that look at the file itself or need a large one make it
 * in a temporary folder. Commits tell watchers which tables changed, and live queries use that to
 * read again. Their watchers are told later, so a test calls settle() before it counts notices.
 * Outbox and journal meet in the operation id, which a movement and its queued operation share.
 */
#include "app/database/database.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QFileInfo>
#include <QTemporaryDir>

#include "app/core/error.h"
#include "app/core/text.h"
#include "app/database/error_reports.h"
#include "app/database/journal.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"
#include "app/database/unread_lists.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

MirrorTagRow tag(const QString& id, const QString& name = u"Шинэ"_s) {
    return {id, name, 1, Instant(1s), 1};
}

class Databases : public testing::Test {
  protected:
    size_t tags() { return database_.all<MirrorTagRow>().size(); }

    Database database_{u":memory:"_s};
};

// A failure that leaves the outer transaction undoes everything and tells no watcher. One that is
// caught around an inner transaction costs just the inner writes: a and c stay, b goes, and the
// whole is told as one commit.
TEST_F(Databases, TransactionsAreAllOrNothingAndInnerOnesAreUndoneAlone) {
    std::vector<TableSet> commits;
    const Watch watch = database_.watchCommits([&](TableSet changed) { commits.push_back(changed); });
    EXPECT_THROW(database_.transaction([&] {
        database_.put(tag(u"a"_s));
        throw Failure(FailureKind::state, {}, {});
    }),
                 Failure);
    EXPECT_EQ(tags(), 0u);
    EXPECT_TRUE(commits.empty());

    database_.transaction([&] {
        database_.put(tag(u"a"_s));
        try {
            database_.transaction([&] {
                database_.put(tag(u"b"_s));
                // insert fails on a key that is already there, where put would replace the row.
                // That failure is what takes b back.
                database_.insert(tag(u"a"_s));
            });
        } catch (const Failure&) {
        }
        database_.transaction([&] { database_.put(tag(u"c"_s)); });
    });
    EXPECT_EQ(tags(), 2u);
    EXPECT_EQ(commits, std::vector{tableSet("mirror_tags")});
}

/// As when a clock that ran ahead for thousands of sales is set back. What SQLite could take back is larger
/// here than it writes in one piece.
TEST(LargeChanges, AreNoFullDisk) {
    QTemporaryDir folder;
    Database database(folder.filePath(u"till.sqlite"_s));
    const QString name(1500, u'x');
    database.transaction([&] {
        for (int number = 0; number < 15'000; ++number)
            database.put(tag(QString::number(number), name));
    });
    // One statement touches 15,000 rows with 1,500 letters each, about 22 MB that must stay
    // revocable until it ends.
    EXPECT_NO_THROW(database.transaction([&] { database.run("UPDATE mirror_tags SET version = 2"); }));
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM mirror_tags WHERE version = 2"), 15'000);
}

TEST(Checkpoints, BringTheLogIntoTheFileWhileTheTillGoesOn) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"till.sqlite"_s);
    Database database(path);
    constexpr int pages = 1500, pageSize = 4096;
    database.transaction([&] {
        for (int n = 0; n < pages; ++n)
            database.put(tag(QString::number(n), QString(pageSize, u'x')));
    });
    // With a write-ahead log, commits reach the main file through a checkpoint. The rows hold 1500
    // * 4096 bytes of text, so the file passes that size once they have moved over. QFileInfo is
    // made anew at each try because it caches what it read.
    until([&] { return QFileInfo(path).size() > pages * pageSize; });
}

TEST_F(Databases, MisspeltColumnsAreErrors) {
    // By default SQLite takes a double-quoted name that fits no column for a string. The statement
    // would then compare two texts, delete nothing and report success.
    EXPECT_THROW(database_.run("DELETE FROM mirror_tags WHERE \"nmae\" = 'x'"), Failure);
    // This time lies some 9,000 years after 1970 and must be refused at writing, before a row
    // exists that can't be read back.
    EXPECT_THROW(database_.put(MirrorTagRow{u"a"_s, {}, 1, Instant(std::chrono::hours(24 * 366 * 9000)), 1}),
                 Failure);
}

TEST_F(Databases, StatementsArePreparedOnce) {
    const auto count = [this] { return database_.query("SELECT COUNT(*) FROM mirror_tags"); };
    // The raw handle is used after its Rows are gone, so the database must keep the statement
    // instead of finalizing it.
    sqlite3_stmt* const statement = count().handle();
    database_.query("SELECT 1");
    EXPECT_TRUE(count().next());
    // Counts how often SQLite had to compile the statement anew by itself, as it does after a
    // change of the schema.
    EXPECT_EQ(sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_REPREPARE, 0), 0);
}

TEST_F(Databases, LiveQueriesFollowTheTablesThatTheyRead) {
    int reads = 0;
    Live<std::vector<MirrorTagRow>> live(database_, [&](Database& database) {
        ++reads;
        return database.all<MirrorTagRow>("ORDER BY id");
    });
    int told = 0;
    {
        const Watch watch = live.watch([&] { ++told; });
        database_.put(tag(u"a"_s));
        database_.put(tag(u"b"_s));
        settle();
        // Two puts before settle() bring one notice and one further read, not two.
        EXPECT_EQ(std::pair(told, reads), std::pair(1, 2));
        EXPECT_EQ(live->size(), 2u);
        database_.put(LocalStockMovementRow{u"m"_s});
        // Writes the same row again. The table changed, so the query is read a third time, but the
        // answer is equal and nobody is told.
        database_.put(tag(u"b"_s));
        settle();
        EXPECT_EQ(std::pair(told, reads), std::pair(1, 3));
    }
    database_.put(tag(u"c"_s));
    settle();
    // Without a watcher a change causes no read. The next access below reads, and finds the third
    // tag.
    EXPECT_EQ(reads, 3);
    EXPECT_EQ(live->size(), 3u);
}

TEST_F(Databases, LiveQueriesAreRightBehindAWriteAndAfterItsEnd) {
    database_.put(tag(u"a"_s));
    const Live<std::vector<MirrorTagRow>> live(
        database_, [](Database& database) { return database.all<MirrorTagRow>("ORDER BY id"); });
    const Derived<size_t> count([&] { return live->size(); }, live);
    const auto write = [&](bool fails) {
        database_.transaction([&] {
            // A reference, not a copy: the read two lines on must not alter or free the answer
            // that it refers to.
            const auto& before = *live;
            database_.put(tag(u"b"_s));
            // Inside the transaction the live query already sees the write that isn't committed
            // yet.
            EXPECT_EQ(live->size(), 2u);
            EXPECT_EQ(before.size(), 1u) << "whoever holds the earlier answer keeps it";
            if (fails) throw Failure(FailureKind::state, {}, {});
        });
    };
    EXPECT_THROW(write(true), Failure);
    // The answer of two tags was read in a transaction that failed, so it must not outlive the
    // rollback.
    EXPECT_EQ(live->size(), 1u);
    settle();
    EXPECT_EQ(*count, 1u);
    write(false);
    EXPECT_EQ(live->size(), 2u);
    settle();
    EXPECT_EQ(*count, 2u);
}

/// Each tag owes a counter.
void writeCounters(Database& database) {
    // Leaves out the tags that have a counter, so it can run again at any time and adds just what
    // is missing.
    database.run(
        "INSERT INTO local_sequences SELECT id, 0 FROM mirror_tags "
        "WHERE id NOT IN (SELECT name FROM local_sequences)");
}

TEST_F(Databases, OwedRowsStandBeforeAnybodyAsks) {
    const TableSet counters = tableSet("local_sequences");
    std::vector<TableSet> commits;
    const Watch watch = database_.watchCommits([&](TableSet changed) { commits.push_back(changed); });
    const auto add = [&](const QString& id) {
        database_.transaction([&] {
            database_.put(tag(id));
            // Puts the writing of the counters off until somebody reads their table, while the
            // commit already names that table as changed.
            database_.owe(counters, writeCounters);
        });
    };
    const auto count = [&] { return *database_.value<qint64>("SELECT COUNT(*) FROM local_sequences"); };
    add(u"a"_s);
    // Reading the counters first writes the owed one, which reads mirror_tags. That read belongs
    // to the writer and isn't charged to whoever asked.
    EXPECT_EQ(database_.tablesReadBy([&] { EXPECT_EQ(count(), 1); }), counters);
    EXPECT_EQ(commits, std::vector{counters | tableSet("mirror_tags")}) << "told once, and at once";

    add(u"b"_s);
    EXPECT_THROW(database_.transaction([&] {
        // Here the owed counter is written inside a transaction that fails. The rollback removes
        // it, so the debt must come back with it.
        EXPECT_EQ(count(), 2);
        throw Failure(FailureKind::state, {}, {});
    }),
                 Failure);
    EXPECT_EQ(count(), 2) << "owed again when it was taken back";

    add(u"c"_s);
    // Makes the owed writing fail. The debt stays, and once the trigger is gone the next read pays
    // it and finds 3.
    database_.run(
        "CREATE TRIGGER full BEFORE INSERT ON local_sequences BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_THROW(count(), Failure) << "what is missing isn't taken for nothing";
    database_.run("DROP TRIGGER full");
    EXPECT_EQ(count(), 3);
}

TEST_F(Databases, WhatCantBeReadIsntTakenForEmpty) {
    database_.put(tag(u"a"_s));
    const Live<std::vector<MirrorTagRow>> live(
        database_, [](Database& database) { return database.all<MirrorTagRow>(); });
    EXPECT_EQ(valueForRule(live).size(), 1u);
    // Puts a time into the row that is out of range, so that reading the row fails.
    database_.run("UPDATE mirror_tags SET server_updated_at = 9e15");
    EXPECT_THROW(valueForRule(live), Failure);
    // Plain access keeps the last good answer for display, while valueForRule throws, so that no
    // rule is decided on an old list. unreadLists names the list until a read succeeds again.
    EXPECT_EQ(live->size(), 1u);
    EXPECT_FALSE(unreadLists().isEmpty());
    database_.run("UPDATE mirror_tags SET server_updated_at = 1");
    EXPECT_EQ(valueForRule(live).size(), 1u);
    EXPECT_TRUE(unreadLists().isEmpty());
}

TEST_F(Databases, OperationsBearTheirTimeAndRegistration) {
    const Instant time = *parseIso(u"2026-05-01T00:00:00.123Z"_s);
    const QString first = enqueueOutboxOperation(database_, {u"order.create"_s, time, {{"b", 1}, {"a", 2}}});
    database_.put(DeviceRegistrationRow{1, u"registered"_s, u"tenant"_s, {}, {}, {}, time});
    enqueueOutboxOperation(database_, {u"order.create"_s, time, Json::object(), u"g"_s, u"given"_s});
    // An operation id can be queued once; the second try throws and leaves two rows.
    EXPECT_THROW(enqueueOutboxOperation(database_, {u"x"_s, time, {}, {}, u"given"_s}), Failure);

    const auto rows = database_.all<OutboxRecordRow>("ORDER BY seq");
    ASSERT_EQ(rows.size(), 2u);
    // The first 48 bits of a version 7 UUID are its time in milliseconds: 019de0d5c87b is
    // 1777593600123, the .123 of the time above included. The 7 is the version, and 8, 9, a or b
    // the variant.
    static const QRegularExpression form(u"019de0d5-c87b-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"_s);
    EXPECT_TRUE(matchesWhole(form, first)) << first.toStdString();
    // Keys stay in the order in which they were given, b before a.
    EXPECT_EQ(rows[0].payload, u"{\"b\":1,\"a\":2}");
    // Queued before the till was registered, so it bears no registration; the later one bears the
    // tenant of its time.
    EXPECT_EQ(rows[0].registration, QString());
    EXPECT_EQ(rows[1].registration, u"tenant");
    EXPECT_EQ(rows[1].state, u"pending");
}

TEST(Ids, OfOneMillisecondAreInTheirOrder) {
    QStringList ids;
    for (int i = 0; i < 1000; ++i)
        ids << newUuidV7(Instant(1s));
    // The time part is equal in all of them, so the digits behind it must rise too. Text order
    // suffices, as the ids have equal length.
    EXPECT_TRUE(std::ranges::is_sorted(ids));
}

TEST_F(Databases, JournalsNameWhatTheServerHasNotConfirmed) {
    const auto move = [&](const QString& operation, bool queued) {
        LocalStockMovementRow row{newUuidV7()};
        row.operationId = operation;
        database_.put(row);
        // Without this step a movement exists that no outbox record will ever send, which the
        // journal must still name.
        if (queued) enqueueOutboxOperation(database_, {u"stock.movement"_s, Instant(1s), {}, {}, operation});
    };
    Journal journal(database_, "local_stock_movements", "operation_id");
    EXPECT_TRUE(journal.pendingOperations().empty());
    move(u"sent"_s, true);
    move(u"lost"_s, false);
    move(u"waiting"_s, true);
    database_.run("UPDATE outbox_records SET attempts = 2 WHERE operation_id = 'sent'");
    // Queued operations come first, with their attempts; what has no outbox record follows with 0,
    // though it was written before "waiting".
    const std::vector<PendingOperation> all{{2, u"sent"_s}, {0, u"waiting"_s}, {0, u"lost"_s}};
    EXPECT_EQ(journal.pendingOperations(), all);
    database_.run("UPDATE outbox_records SET state = 'accepted' WHERE operation_id = 'sent'");
    EXPECT_EQ(journal.pendingOperations().size(), 2u);
    // No start goes through years again, whatever was lost in them.
    database_.run("DELETE FROM outbox_records WHERE operation_id = 'sent'");
    const std::vector<PendingOperation> open{{0, u"waiting"_s}, {0, u"lost"_s}};
    // "sent" has neither a record nor a place in this new journal's memory, yet isn't listed as
    // lost: its acceptance was noted in the database.
    EXPECT_EQ(Journal(database_, "local_stock_movements", "operation_id").pendingOperations(), open);
    database_.put(DeviceRegistrationRow{1, u"registered"_s, u"other"_s, {}, {}, {}, Instant(1s)});
    // Under a registration stored later, nothing written before counts as pending.
    EXPECT_TRUE(journal.pendingOperations().empty());
}

TEST_F(Databases, JournalsOfYearsAreReadBesideTheWindow) {
    QTemporaryDir folder;
    Database database(folder.filePath(u"till.sqlite"_s));
    for (const QString& operation : {u"sent"_s, u"lost"_s}) {
        LocalStockMovementRow row{newUuidV7()};
        row.operationId = operation;
        database.put(row);
    }
    enqueueOutboxOperation(database, {u"stock.movement"_s, Instant(1s), {}, {}, u"sent"_s});
    Journal journal(database, "local_stock_movements", "operation_id");
    waitFor(journal.readAhead());
    // Whoever looked through the old rows again would find this one, too.
    database.run("DELETE FROM outbox_records");
    const std::vector<PendingOperation> lost{{0, u"lost"_s}};
    EXPECT_EQ(journal.pendingOperations(), lost);
    // The second journal starts without the first one's memory, so what was found by reading ahead
    // must have been kept in the database.
    EXPECT_EQ(Journal(database, "local_stock_movements", "operation_id").pendingOperations(), lost);
}

TEST_F(Databases, ReportsOfErrorsAreFewAndClean) {
    ManualClock clock(Instant(1000h));
    const auto report = [&](const QString& text) {
        return recordAppError(database_, std::make_exception_ptr(Failure(FailureKind::network, {}, text)));
    };
    EXPECT_TRUE(report(u"Bearer abcdefgh was refused"_s));
    EXPECT_FALSE(report(u"Bearer abcdefgh was refused"_s));
    // With the first report these nine make ten, the most that are taken until the clock moves on.
    for (int i = 1; i < 10; ++i)
        EXPECT_TRUE(report(QString::number(i)));
    EXPECT_FALSE(report(u"one too many"_s));
    clock.advance(10min);
    // Ten minutes later there is room again, and the same text no longer counts as a repetition.
    EXPECT_TRUE(report(u"Bearer abcdefgh was refused"_s));
    const auto first = database_.first<OutboxRecordRow>("ORDER BY seq");
    EXPECT_EQ(first->payload,
              u"{\"severity\":\"error\",\"code\":\"Failure\",\"message\":\"[REDACTED] was refused\","
              u"\"context\":{\"app_version\":\"" ZEQ_VERSION u"\"}}");
}

}  // namespace
}  // namespace zeq
