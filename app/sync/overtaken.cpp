/*
 * Brings waiting writes up to date when the server's record has changed meanwhile.
 * `waitAfterConflict` chooses the reason code under which a conflicting write waits: `awaitsPull`
 * for the till's copy, `awaitsRecord` for a reading from the server. `layOverCopy` and
 * `layOverServersRecords` then lay the till's own changes, kept in `queued_changes`, over the
 * newest body and renew the version. `readAnewBehind` makes later writes to the same path wait
 * too, and `noteEarlierChanges` fills in `queued_changes` where it has no row yet.
 */
#include "app/sync/overtaken.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/record_changes.h"
#include "app/server/module_api.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/push_batch.h"
#include "app/sync/push_plan.h"

namespace zeq {

namespace {

/// As `RecordBodies` knows it. A reservation is changed by an operation of its own.
QString pathOf(const OutboxRecordRow& record, const Json& payload) {
    return record.operationType == u"api.call"
               ? textAt(payload, "path")
               : record.operationType + u'/' + textAt(payload, "reservation_id");
}

bool isConflict(const QString& reasonCode) {
    // The two loan codes mean the same but lack the common ending, so they are named one by one.
    return reasonCode.endsWith(u".version_conflict") || reasonCode == u"customers.loan_terms_changed" ||
           reasonCode == u"customers.loan_policy_changed";
}

/// The body for the record as the server has it, without what waits here.
std::optional<RecordBody> bodyAtServer(Database& database, const RecordBodies& bodies, const QString& path,
                                       const std::vector<PendingMirrorEditRow>& edits) {
    // `fromRows` reads the copies, so these are set back to the server's rows for the moment and
    // then returned to what the till shows. Both steps belong to one transaction; apart, the
    // till's changes could vanish from its copies.
    return database.transaction([&] {
        std::vector<std::pair<MirrorEntityKey, std::optional<Json>>> shown;
        for (const PendingMirrorEditRow& edit : edits) {
            const MirrorEntityKey key{edit.entityType, edit.entityId};
            // Has to be read before the restore below overwrites it.
            shown.emplace_back(key, readMirrorRow(database, key));
            const Json row = storedJson(edit.beforeRow);
            // A null `beforeRow` means that the server had no such row, so the copy is taken away
            // while the body is built.
            restoreMirrorRow(database, key, row.is_null() ? std::nullopt : std::optional(row));
        }
        auto body = bodies.fromRows(path);
        for (const auto& [key, row] : shown)
            restoreMirrorRow(database, key, row);
        return body;
    });
}

/// An earlier release didn't note what a write changes. A PIN is all of its body.
bool isChangeKnown(Database& database, const OutboxRecordRow& record, const QString& path) {
    return database.find<QueuedChangesRow>(record.operationId) || path.endsWith(u"/pin");
}

/// False: it says the same as before.
bool rewrite(Database& database, OutboxRecordRow& record, const std::optional<RecordBody>& newest,
             const std::optional<QString>& ifMatch) {
    // Changes `record` in memory only; storing it is up to the caller.
    Json payload = storedJson(record.payload);
    // The server refuses it, by name, where somebody was faster.
    if (payload.contains("body") && !isChangeKnown(database, record, textAt(payload, "path"))) return false;
    // Without noted changes the body stays as queued, and only `if_match` may be renewed.
    const auto changes = storedJson(database.value<QString>(
        "SELECT body FROM queued_changes WHERE operation_id = ?", record.operationId));
    // A record that is gone has nothing to be laid over.
    if (newest && !newest->body.is_null() && changes.is_object()) {
        // The payload of a reservation's operation is itself the body, while "api.call" wraps the
        // body beside its path and `if_match`.
        if (record.operationType != u"api.call")
            payload = withChanges(newest->body, changes);
        else if (payload.contains("body"))
            payload["body"] = withChanges(newest->body, changes);
    }
    // Renewed only where the write had one: a write that was queued without a version check
    // doesn't get one here.
    if (ifMatch && payload.contains("if_match")) payload["if_match"] = *ifMatch;
    const QString text = jsonText(payload);
    // `std::exchange` stores the new text and hands back the old one, so the comparison tells
    // whether anything changed.
    return std::exchange(record.payload, text) != text;
}

}  // namespace

// Empty means that the write isn't to wait and the refusal stands. That is so for other
// operations, for other codes, and for a body whose changes weren't noted, as nothing could be
// laid over the newer record.
QString waitAfterConflict(Database& database, const RecordBodies& bodies, const OutboxRecordRow& record,
                          const QString& reasonCode) {
    if (record.operationType != u"api.call" || !isConflict(reasonCode)) return {};
    const Json payload = storedJson(record.payload);
    const QString path = textAt(payload, "path");
    // Who deletes a record changes nothing of it.
    if (payload.contains("body") && !isChangeKnown(database, record, path)) return {};
    if (bodies.sourceFor(path) == RecordBodies::Source::server) return awaitsRecord;
    // A pull helps only if the write has changed copies, since their `beforeRow` is where the
    // newer version is looked for.
    return !mirrorEditsOf(database, record.operationId).empty() ? awaitsPull : QString();
}

// True if the payload now differs from the queued one. False also covers a write with neither
// edits nor a body that can be built from rows, as there is nothing to compare it with.
bool layOverCopy(Database& database, const RecordBodies& bodies, OutboxRecordRow& record) {
    const Json payload = storedJson(record.payload);
    const QString path = pathOf(record, payload), seen = textAt(payload, "if_match");
    const bool isKnown = bodies.sourceFor(path) == RecordBodies::Source::rows;
    const auto edits = mirrorEditsOf(database, record.operationId);
    if (edits.empty() && !isKnown) return false;
    // The first edit stands for the record that the write addresses; its version becomes the
    // `if_match` to fall back on.
    const Json row = edits.empty() ? Json() : storedJson(edits[0].beforeRow);
    const auto version =
        Fields(row.is_object() ? row : Json::object(), {}, Fields::lenient).optionalInteger("version");
    const auto own = version ? std::optional(ifMatchValue(*version)) : std::nullopt;
    // Without a body to lay it over, only the version tells whether somebody was faster. With one it mustn't:
    // it also fits where a colleague changed the record as often as this till had in vain.
    if (!isKnown && !seen.isEmpty() && seen == own && !buildsOnMissing(database, edits)) return false;
    const auto newest = isKnown ? bodyAtServer(database, bodies, path, edits) : std::nullopt;
    // The version that came with the body goes first, as it belongs to just what the changes are
    // laid over.
    return rewrite(database, record, newest, newest && newest->ifMatch ? newest->ifMatch : own);
}

void readAnewBehind(Database& database, const RecordBodies& bodies, const OutboxRecordRow& refused) {
    const QString path = textAt(storedJson(refused.payload), "path");
    if (refused.operationType != u"api.call" || bodies.sourceFor(path) != RecordBodies::Source::server)
        return;
    // Touches only writes behind the refused one that were never tried, have no reason yet and
    // have a noted body to lay over. The mark lets `layOverServersRecords` find them. `json_valid`
    // sits in a CASE because `->>` raises an error on malformed JSON and AND promises no order of
    // evaluation; such a payload gives NULL and matches no path.
    database.run(
        "UPDATE outbox_records SET reason_code = ? WHERE registration = ? AND state = 'pending' AND seq > ? "
        "AND attempts = 0 AND reason_code IS NULL AND operation_type = 'api.call' AND "
        "CASE WHEN json_valid(payload) THEN payload ->> '$.path' END = ? AND "
        "operation_id IN (SELECT operation_id FROM queued_changes WHERE body IS NOT NULL)",
        awaitsRecord, refused.registration, refused.seq, path);
}

// Takes only writes that have edits but no row in `queued_changes`. As each one gets its row here,
// a second run passes over it.
void noteEarlierChanges(Database& database, const RecordBodies& bodies) {
    const auto waiting = database.all<OutboxRecordRow>(
        "WHERE registration = ? AND state = 'pending' AND operation_type = 'api.call' AND operation_id IN "
        "(SELECT operation_id FROM pending_mirror_edits) AND operation_id NOT IN "
        "(SELECT operation_id FROM queued_changes) ORDER BY seq",
        readRegistrationId(database));
    for (const OutboxRecordRow& record : waiting) {
        handleAlone(database, record.seq, [&] {
            const auto edits = mirrorEditsOf(database, record.operationId);
            const Json payload = storedJson(record.payload);
            QueuedChangesRow queued{record.operationId, jsonText(changesOfRows(database, edits))};
            // Compared with the server's row, not with the shown copy: that already contains this
            // write, and the difference would come out empty. Where no body can be built, the row
            // is stored without one.
            const auto before = payload.contains("body")
                                    ? bodyAtServer(database, bodies, textAt(payload, "path"), edits)
                                    : std::nullopt;
            if (before) queued.body = jsonText(changesBetween(before->body, payload["body"]));
            database.insert(queued);
        });
    }
}

// `last_attempt_at IS NULL` yields 0 or 1 and is compared with the flag: true asks for waiting
// writes without a time of last attempt, false for those that have one.
bool writesAwaitPull(Database& database, bool caughtUp) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE registration = ? AND state = 'pending' AND reason_code = ? "
            "AND (last_attempt_at IS NULL) = ? LIMIT 1",
            readRegistrationId(database), awaitsPull, caughtUp)
        .has_value();
}

// Runs on across `co_await`, so `database` and `bodies` must outlive the task. A write whose
// record can't be read keeps its reason code and is found again by the next call.
Task<> layOverServersRecords(Database& database, const RecordBodies& bodies) {
    const auto waiting = database.all<OutboxRecordRow>(
        "WHERE registration = ? AND state = 'pending' AND reason_code = ? ORDER BY seq",
        readRegistrationId(database), awaitsRecord);
    for (const OutboxRecordRow& record : waiting) {
        auto reading = bodies.fromServer(textAt(storedJson(record.payload), "path"));
        if (!reading) continue;
        const auto newest = co_await std::move(*reading);
        // The list dates from before the wait, during which the record may have been sent, changed
        // or removed. It is read again, and left alone unless it is still pending.
        auto present = newest ? database.find<OutboxRecordRow>(record.seq) : std::nullopt;
        if (!present || present->state != u"pending") continue;
        handleAlone(database, record.seq, [&] {
            rewrite(database, *present, newest, newest->ifMatch);
            // Cleared even if `rewrite` changed nothing, for the newest record has been read and
            // there is no more to wait for. Payload and reason are stored together by the one
            // `put`.
            present->reasonCode.reset();
            database.put(*present);
        });
    }
}

}  // namespace zeq
