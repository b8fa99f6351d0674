/*
 * Queues this till's changes to a whole set once more when the server's copy has lost them. Rows
 * in queued_changes keep what an operation changed. After a pull, sendSweptSetsAgain gathers the
 * answered ones by path, builds the body as the server has it, lays the changes over it and sends
 * the result if it differs. The old rows go when the set is sent anew or has been watched long
 * enough. awaitPullForSets marks operations that never got an answer, so that they wait for a
 * pull.
 */
#include "app/sync/swept_sets.h"

#include <map>

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/record_changes.h"
#include "app/server/server_write.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/swept_codes.h"

namespace zeq {

namespace {

/// A server that doesn't keep what it takes isn't asked for ever.
constexpr int mostTries = 5;
constexpr auto triesKey = "tries";

/// What this till has changed in one set lately.
struct NewSet {
    std::vector<OutboxRecordRow> records;
    Json changes = Json::object();
    /// Their rows by kind and id.
    Json rows = Json::object();
};

// A unary plus keeps SQLite from using an index for that term, which leaves operation_id to lead
// the search. The order by seq matters: newSets lays later changes over earlier ones.
std::vector<OutboxRecordRow> takenSets(Database& database) {
    return database.all<OutboxRecordRow>(
        "WHERE operation_id IN (SELECT operation_id FROM queued_changes) AND +registration = ? AND +state IN "
        "('accepted', 'duplicate') ORDER BY +seq",
        readRegistrationId(database));
}

std::map<QString, NewSet> newSets(Database& database) {
    std::map<QString, NewSet> sets;
    for (OutboxRecordRow& record : takenSets(database)) {
        // Is there for each record, since takenSets selects by the ids in queued_changes.
        const auto queued = database.find<QueuedChangesRow>(record.operationId);
        const Json payload = storedJson(record.payload);
        NewSet& set = sets[Fields(payload, {}, Fields::lenient).optionalText("path").value_or(QString())];
        set.changes = joinedChanges(std::move(set.changes), storedJson(queued->body));
        // A later record's entries replace earlier ones of the same key. The count of tries stays
        // if a later edit brings none.
        set.rows.update(storedJson(queued->rows));
        set.records.push_back(std::move(record));
    }
    return sets;
}

/// As the server has it. This till's own rows stand until the feed has missed them twice.
std::optional<RecordBody> bodyAtServer(Database& database, const RecordBodies& bodies, const QString& path,
                                       const Json& rows) {
    // The awaited rows leave the mirror only while the body is built, and then return as they
    // were. The caller's transaction holds both steps together.
    std::vector<std::pair<MirrorEntityKey, std::optional<Json>>> missing;
    for (const auto& [name, changes] : rows.items()) {
        const QString record = QString::fromStdString(name);
        // Only the first colon divides: "a:b:c" gives the kind "a" and the id "b:c".
        const MirrorEntityKey key{record.section(u':', 0, 0), record.section(u':', 1)};
        if (name == triesKey || !isAwaited(database, key)) continue;
        missing.emplace_back(key, readMirrorRow(database, key));
        restoreMirrorRow(database, key, {});
    }
    auto body = bodies.fromRows(path);
    for (const auto& [key, row] : missing)
        restoreMirrorRow(database, key, row);
    return body;
}

// A change that still waits will write the set itself, so the check is left until that one is
// answered. IS also matches a group that is null on both sides, which = would not.
bool isChangedAnew(Database& database, const OutboxRecordRow& record) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE registration = ? AND state = 'pending' AND group_id IS ? "
            "LIMIT 1",
            record.registration, record.groupId)
        .has_value();
}

void sendAnew(Database& database, const OutboxRecordRow& record, const Json& before, const Json& after,
              int tries) {
    Json payload = storedJson(record.payload);
    payload["body"] = after;
    const QString id = enqueueOutboxOperation(
        database, {record.operationType, now(), std::move(payload), record.groupId, newUuidV7()});
    // Keeps only the difference from the server's body, so the next check looks for just what was
    // missing this time. The count of tries travels in the place of the rows.
    database.insert(
        QueuedChangesRow{id, jsonText(Json{{triesKey, tries}}), jsonText(changesBetween(before, after))});
}

}  // namespace

bool writesWholeSet(const OutboxRecordRow& record) {
    if (record.operationType != u"api.call") return false;
    const Json payload = storedJson(record.payload);
    return payload.is_object() && payload.value("method", Json()) == "PUT" && !payload.contains("if_match");
}

void awaitPullForSets(Database& database, const std::vector<PushOperation>& sent) {
    for (const PushOperation& operation : sent) {
        // Read afresh, because the server's answer to the resolve request may have settled the
        // record since it was selected.
        auto record = database.find<OutboxRecordRow>(operation.seq);
        if (!record || record->state != u"pending" || record->reasonCode || !writesWholeSet(*record) ||
            !database.find<QueuedChangesRow>(record->operationId))
            continue;
        record->reasonCode = awaitsPull;
        record->lastAttemptAt = now();
        database.put(*record);
    }
}

bool hasNewSets(Database& database) {
    return !takenSets(database).empty();
}

bool sendSweptSetsAgain(Database& database, const RecordBodies& bodies) {
    bool any = false;
    for (const auto& [path, set] : newSets(database)) {
        const OutboxRecordRow& last = set.records.back();
        if (isChangedAnew(database, last)) continue;
        database.transaction([&] {
            const auto present = bodyAtServer(database, bodies, path, set.rows);
            const Json wanted = present ? withLostChanges(present->body, set.changes) : Json();
            // Counts from 0: the fifth repeat carries 5, and after that the set isn't sent again
            // even if changes are still missing.
            const int tries = set.rows.value(triesKey, 0);
            const bool isSwept = present && wanted != present->body && tries < mostTries;
            if (isSwept) sendAnew(database, last, present->body, wanted, tries + 1);
            any |= isSwept;
            // The answer's time is that of the next whole second.
            if (!isSwept && !hasPassed(codeIsSafeAfter - 1s, last.resolvedAt.value_or(last.occurredAt)))
                return;
            // Reached when the changes were queued anew under another id, or when the time to
            // watch them is over. Until then the rows stay for the next pull.
            for (const OutboxRecordRow& record : set.records)
                database.remove<QueuedChangesRow>(record.operationId);
        });
    }
    return any;
}

}  // namespace zeq
