/*
 * Turns a ServerWrite into a queued outbox operation, together with the notes that let it be
 * undone or laid over newer data. queueServerWrite checks the write and seals its payload, then in
 * one transaction keeps the touched rows, runs the local change, notes what changed and enqueues
 * the operation. The rows are read both before and after the local change, so these steps can't
 * trade places. Some writes are marked as well to wait for a pull.
 */
#include "app/server/server_write.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/mirrors.h"
#include "app/database/outbox.h"
#include "app/database/record_changes.h"
#include "app/database/rows/sync.h"
#include "app/database/stored_row.h"

namespace zeq {

const QString awaitsPull = u"terminal.awaits_pull"_s;

namespace {

[[noreturn]] void refuse(const char16_t* argument, const char16_t* reason, const QString& value) {
    throw Failure(FailureKind::argument, QString::fromUtf16(argument),
                  QString::fromUtf16(reason) + u": "_s + value);
}

// Runs before anything is sealed or stored, so a wrong write leaves nothing behind. The method may
// be in either case; the path starts with a slash and has neither the /v1/ prefix nor a query, and
// each touched kind needs a mirror.
void check(const ServerWrite& write) {
    static const QStringList methods{u"POST"_s, u"PUT"_s, u"PATCH"_s, u"DELETE"_s};
    if (!methods.contains(write.method.toUpper())) refuse(u"method", u"not a write", write.method);
    if (!write.path.startsWith(u'/') || write.path.startsWith(u"/v1/") || write.path.contains(u'?')) {
        refuse(u"path", u"a route under /v1", write.path);
    }
    for (const TouchedRecord& record : write.touched) {
        if (!findMirror(record.kind)) refuse(u"touches", u"not mirrored", record.kind);
    }
}

struct TouchedRow {
    TouchedRecord record;
    Json before;
};

Json rowOf(Database& database, const TouchedRecord& record) {
    return storedRow(database, mirrorTableFor(record.kind), record.id).value_or(Json());
}

/// The rows as the server has them: where a write waits already, as that one found them.
std::vector<TouchedRow> keepMirrorRows(Database& database, const ServerWrite& write,
                                       const QString& operationId, Instant moment) {
    std::vector<TouchedRow> rows;
    for (const TouchedRecord& record : write.touched) {
        // A record that is listed twice gets one row and one pending edit.
        if (std::ranges::count(rows, record, &TouchedRow::record) > 0) continue;
        rows.push_back({record, rowOf(database, record)});
        // The oldest waiting edit is the pattern for the new one, because its beforeRow is from
        // before the first queued write. If a product goes from A to B and then to C while both
        // writes wait, both edits keep A.
        auto edit =
            database
                .first<PendingMirrorEditRow>("WHERE entity_type = ? AND entity_id = ? ORDER BY id LIMIT 1",
                                             record.kind, record.id)
                .value_or(PendingMirrorEditRow{.entityType = record.kind, .entityId = record.id});
        // An empty operationId means that no edit was found, so the row as it stands now is the
        // one to keep. A record that isn't mirrored yet has none to keep.
        if (edit.operationId.isEmpty() && !rows.back().before.is_null())
            edit.beforeRow = jsonText(rows.back().before);
        // The found edit belongs to another operation and stays as it is; its copy mustn't go in
        // under the same id.
        edit.id = 0;
        edit.operationId = operationId;
        edit.createdAt = moment;
        database.insert(edit);
    }
    return rows;
}

void keepChanges(Database& database, const ServerWrite& write, const QString& operationId,
                 const std::vector<TouchedRow>& rows) {
    if (rows.empty() && !write.replaces) return;
    Json changes = Json::object();
    // Runs after the local change, so the second reading shows what this write did. The keys look
    // like "product:7".
    for (const TouchedRow& row : rows)
        changes[(row.record.kind + u':' + row.record.id).toStdString()] =
            changesBetween(row.before, rowOf(database, row.record));
    QueuedChangesRow queued{operationId, jsonText(changes)};
    if (write.replaces && write.body) queued.body = jsonText(changesBetween(*write.replaces, *write.body));
    database.insert(queued);
}

/// What replaces a whole set without a version that tells of it would undo what has been added elsewhere.
bool replacesUnseen(const ServerWrite& write) {
    // A PUT with both `replaces` and `ifMatch` goes without waiting, unless `holdsSet` is true.
    // Without `replaces` there is nothing to lay over newer data, so it doesn't wait either.
    return write.method.toUpper() == u"PUT" && write.replaces && (!write.ifMatch || write.holdsSet);
}

Json payloadOf(const ServerWrite& write, const QString& staffId) {
    Json payload{{"staff_id", staffId}, {"method", write.method.toUpper()}, {"path", write.path}};
    if (write.ifMatch) payload["if_match"] = *write.ifMatch;
    if (write.body) payload["body"] = *write.body;
    return payload;
}

void awaitPull(Database& database, const QString& operationId) {
    // Changes a row that has to be in the outbox already: before enqueueOutboxOperation it would
    // match nothing, and the write would go without waiting.
    database.run("UPDATE outbox_records SET reason_code = ?, last_attempt_at = ? WHERE operation_id = ?",
                 awaitsPull, now(), operationId);
}

}  // namespace

void layOverNewest(Database& database, const QString& operationId, const Json& before, const Json& after) {
    // The empty object stands for the changes of mirror rows, of which there are none here; only
    // the difference between the two bodies is kept.
    database.insert(QueuedChangesRow{operationId, u"{}"_s, jsonText(changesBetween(before, after))});
    awaitPull(database, operationId);
}

QString queueServerWrite(Database& database, const QueuedSecrets& secrets, const QString& staffId,
                         const ServerWrite& write, const std::function<void()>& localChange) {
    if (staffId.isEmpty()) throw PersonRequired();
    check(write);
    OutboxOperation operation{u"api.call"_s, write.occurredAt.value_or(now()),
                              secrets.seal(payloadOf(write, staffId)), write.group, write.operationId};
    // A version 7 UUID begins with its time, so an id made from occurredAt sorts by when the thing
    // happened, not by when it was queued.
    if (!operation.operationId) operation.operationId = newUuidV7(operation.occurredAt);
    if (!operation.groupId && !write.touched.empty()) {
        operation.groupId = write.touched[0].kind + u':' + write.touched[0].id;
    }
    return database.transaction([&] {
        const auto rows = keepMirrorRows(database, write, *operation.operationId, operation.occurredAt);
        if (localChange) localChange();
        keepChanges(database, write, *operation.operationId, rows);
        enqueueOutboxOperation(database, operation);
        if (replacesUnseen(write)) awaitPull(database, *operation.operationId);
        return *operation.operationId;
    });
}

}  // namespace zeq
