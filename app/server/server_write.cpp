#include "app/server/server_write.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/mirrors.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"
#include "app/database/stored_row.h"

namespace zeq {

namespace {

[[noreturn]] void refuse(const char16_t* argument, const char16_t* reason, const QString& value) {
    throw Failure(FailureKind::argument, QString::fromUtf16(argument),
                  QString::fromUtf16(reason) + u": "_s + value);
}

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

void keepMirrorRows(Database& database, const ServerWrite& write, const QString& operationId,
                    Instant moment) {
    for (auto record = write.touched.begin(); record != write.touched.end(); ++record) {
        if (std::find(write.touched.begin(), record, *record) != record) continue;
        const auto row = storedRow(database, mirrorTableFor(record->kind), record->id);
        PendingMirrorEditRow edit;
        edit.operationId = operationId;
        edit.entityType = record->kind;
        edit.entityId = record->id;
        if (row) edit.beforeRow = jsonText(*row);
        edit.createdAt = moment;
        database.insert(edit);
    }
}

Json payloadOf(const ServerWrite& write, const QString& staffId) {
    Json payload{{"staff_id", staffId}, {"method", write.method.toUpper()}, {"path", write.path}};
    if (write.ifMatch) payload["if_match"] = *write.ifMatch;
    if (write.body) payload["body"] = *write.body;
    return payload;
}

}  // namespace

QString queueServerWrite(Database& database, const QueuedSecrets& secrets, const QString& staffId,
                         const ServerWrite& write, const std::function<void()>& localChange) {
    if (staffId.isEmpty()) throw PersonRequired();
    check(write);
    OutboxOperation operation{u"api.call"_s, write.occurredAt.value_or(now()),
                              secrets.seal(payloadOf(write, staffId)), write.group, write.operationId};
    if (!operation.operationId) operation.operationId = newUuidV7(operation.occurredAt);
    if (!operation.groupId && !write.touched.empty()) {
        operation.groupId = write.touched[0].kind + u':' + write.touched[0].id;
    }
    return database.transaction([&] {
        keepMirrorRows(database, write, *operation.operationId, operation.occurredAt);
        if (localChange) localChange();
        return enqueueOutboxOperation(database, operation);
    });
}

}  // namespace zeq
