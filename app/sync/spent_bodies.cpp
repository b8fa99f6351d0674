#include "app/sync/spent_bodies.h"

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

constexpr auto keptFor = std::chrono::days(7);
constexpr auto mostTime = 4ms;

/// False: nothing of it is spent. Returns read what payments were captured with, however old they are.
bool emptyBody(OutboxRecordRow& record) {
    static const QStringList types{u"order.create"_s, u"stock.movement"_s, u"order.complete"_s,
                                   u"fiscal.record_filing"_s};
    const bool isTaken = record.state == u"accepted" || record.state == u"duplicate";
    if (!isTaken || !types.contains(record.operationType)) return false;
    const OutboxRecordRow before = record;
    record.payload = u"{}"_s;
    // The levels in it were kept when it came.
    if (record.operationType == u"stock.movement") record.response.reset();
    return record != before;
}

}  // namespace

void emptySpentBodies(Database& database) {
    const Instant start = now();
    // Sold goods enter the stock's journal from there.
    database.payDebts();
    const auto caughtUp = database.value<Instant>("SELECT caught_up_at FROM sync_pull_states WHERE id = 1");
    if (!caughtUp) return;
    const Instant limit = std::min(start - keptFor, *caughtUp);
    const QString mark = u"spent bodies and answers"_s, registration = readRegistrationId(database);
    database.transaction([&] {
        const auto done = database.find<LocalSequenceRow>(mark);
        qint64 place = done ? done->value : 0;
        while (!hasPassed(mostTime, start)) {
            auto record = database.first<OutboxRecordRow>("WHERE seq > ? ORDER BY seq LIMIT 1", place);
            if (!record || record->resolvedAt.value_or(record->occurredAt) > limit) break;
            // What a till left waiting in another business is never sent.
            if (record->state == u"pending" && record->registration == registration) break;
            place = record->seq;
            if (!emptyBody(*record)) continue;
            // SQLite gives back the room of a row that goes, not of one that becomes shorter.
            database.remove<OutboxRecordRow>(place);
            database.put(*record);
        }
        if (!done || done->value != place) database.put(LocalSequenceRow{mark, place});
    });
}

}  // namespace zeq
