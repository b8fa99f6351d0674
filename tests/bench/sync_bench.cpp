/*
 * Measures how fast the till writes pulled pages, pulls as a whole and pushes a queue of sales,
 * against a feed that stands in for the server. Pages are first applied directly and compared with
 * bare SQLite statements that write the same rows to a second file. Then the whole pull and the
 * push run through their own classes, once for their speed and once more for how long they hold
 * the window's thread. Before a repeated pull a full resync is begun, and before a repeated push
 * the queue is filled again.
 */
#include <sqlite3.h>

#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/sync_pull.h"
#include "app/sync/sync_push.h"
#include "tests/bench/bench.h"
#include "tests/bench/feed.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

constexpr int products = Feed::products, pageSize = Feed::pageSize;

/// The products of one file put into another by a single prepared statement, with a commit for each page.
double putBare(const QString& from, const QString& to) {
    sqlite3 *source = nullptr, *target = nullptr;
    sqlite3_open(from.toUtf8().constData(), &source);
    sqlite3_open(to.toUtf8().constData(), &target);
    // With WAL and FULL, SQLite syncs the log at each commit, so the bare side pays for durable
    // commits, too.
    sqlite3_exec(target, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
    const Table& table = tableOf<MirrorProductRow>();
    sqlite3_stmt *select = nullptr, *put = nullptr;
    sqlite3_prepare_v2(source, table.selectStatement().constData(), -1, &select, nullptr);
    // A column's value is valid just until the next step, so copies are kept, row after row in one
    // flat list. Reading everything beforehand also keeps it out of the measured time. The copies
    // belong to this function and are freed at its end.
    std::vector<sqlite3_value*> values;
    const int columns = int(table.columns().size());
    while (sqlite3_step(select) == SQLITE_ROW) {
        for (int at = 0; at < columns; ++at)
            values.push_back(sqlite3_value_dup(sqlite3_column_value(select, at)));
    }
    sqlite3_finalize(select);

    sqlite3_prepare_v2(target, table.putStatement().constData(), -1, &put, nullptr);
    const double seconds = secondsOf([&] {
        for (size_t row = 0; row < values.size() / size_t(columns); ++row) {
            // A transaction opens at a page's first row and commits at its last, so the number of
            // rows has to be a multiple of pageSize.
            if (row % pageSize == 0) sqlite3_exec(target, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
            for (int at = 0; at < columns; ++at)
                sqlite3_bind_value(put, at + 1, values[row * size_t(columns) + size_t(at)]);
            sqlite3_step(put);
            // A reset keeps the bound values, which does no harm, as the next row binds all
            // columns anew.
            sqlite3_reset(put);
            if (row % pageSize == pageSize - 1) sqlite3_exec(target, "COMMIT", nullptr, nullptr, nullptr);
        }
    });
    sqlite3_finalize(put);
    for (sqlite3_value* value : values)
        sqlite3_value_free(value);
    sqlite3_close(source);
    sqlite3_close(target);
    return seconds;
}

constexpr int sales = 1'000;

/// What a week off line leaves behind.
void queueSales(Database& database) {
    // The ten lines are built once and shared by all the sales; the operations differ by the
    // order's id.
    Json lines = Json::array();
    for (int line = 0; line < 10; ++line)
        lines.push_back(
            {{"product_id", newUuidV7()}, {"name", "Сүүтэй кофе"}, {"quantity", "1"}, {"amount", 12'500}});
    database.transaction([&] {
        for (int sale = 0; sale < sales; ++sale) {
            const QString id = newUuidV7();
            // One sale makes five operations: this one and the four of the loop below. The push's
            // speed counts on it with sales * 5.
            enqueueOutboxOperation(database, {u"order.create"_s, now(), {{"lines", lines}}, id, id});
            for (const char* type :
                 {"stock.movement", "payment.capture", "order.complete", "fiscal.record_filing"})
                enqueueOutboxOperation(
                    database, {QString::fromUtf8(type), now(), {{"order_id", id}, {"lines", lines}}, id});
        }
    });
}

void reportHold(const QString& what, const QString& aim, const std::function<void()>& work) {
    // The meter has to exist before the work begins, and is read while it is still alive.
    const HoldMeter meter;
    work();
    report(what + u", longest hold of the window"_s, meter.longest(), u"ms"_s, aim);
}

void run() {
    QTemporaryDir folder;
    const QString ours = folder.filePath(u"ours.sqlite"_s), bare = folder.filePath(u"bare.sqlite"_s);
    Database database(ours);
    database.open();
    // Opened and closed at once, so that the file has its tables: putBare prepares its statement
    // against them and creates none itself.
    Database(bare).open();
    DeviceSettings settings(folder.path());
    Feed feed;
    ApiClient server(
        u"https://server.test"_s, [] { return u"credential"_s; }, feed);
    Host host;
    Turns talks;
    SyncPull pull(database, server, settings, host, talks);

    for (const char* round : {"first pull", "full resync"}) {
        const QString name = QString::fromUtf8(round);
        double seconds = 0;
        for (int from = 0; from < products; from += pageSize) {
            // Parsing stays outside the measured time, which sums up the writing of the pages
            // alone.
            SyncPullPage page = parseSyncPullPage(*parseJson(feed.page(from)));
            seconds += secondsOf([&] { applySyncPullPage(database, std::move(page)); });
        }
        // Reads from our file what the pages have just put there, so it must follow them. In the
        // second round the bare file already holds these products, and its statement meets
        // existing rows.
        const double bareSeconds = putBare(ours, bare);
        report(name + u", written"_s, products / seconds, u"rows/s"_s);
        report(name + u", written by bare statements"_s, products / bareSeconds, u"rows/s"_s);
        report(name + u", times the bare time"_s, seconds / bareSeconds, {}, u"at most 2"_s);
        beginFullResync(database);
    }
    const double pullSeconds = secondsOf([&] { waitFor(pull.pullOnce()); });
    report(u"whole pull, with the JSON read on another thread"_s, products / pullSeconds, u"rows/s"_s);
    beginFullResync(database);

    // On runs of their own: the meter keeps the window's thread busy.
    reportHold(u"pull"_s, u"at most 50"_s, [&] { waitFor(pull.pullOnce()); });

    const SecretStore secretStore(folder.path(), {});
    const QueuedSecrets secrets(secretStore);
    const RecordBodies bodies;
    SyncPush push(database, server, secrets, bodies, talks);
    queueSales(database);
    const double seconds = secondsOf([&] { waitFor(push.pushOnce()); });
    report(u"push"_s, sales * 5 / seconds, u"operations/s"_s);
    queueSales(database);
    reportHold(u"push"_s, {}, [&] { waitFor(push.pushOnce()); });
}

const Topic topic("sync", run);

}  // namespace
}  // namespace zeq::bench
