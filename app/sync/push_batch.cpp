#include "app/sync/push_batch.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/sync/order_ids.h"
#include "app/sync/push_plan.h"
#include "app/sync/settlement.h"

namespace zeq {

namespace {

constexpr size_t batchSize = 500;

bool followsRefused(Database& database, const OutboxRecordRow& record) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE registration = ? AND state IN ('rejected', 'blocked') "
            "AND seq < ? AND group_id = ? LIMIT 1",
            record.registration, record.seq, *record.groupId)
        .has_value();
}

/// Why the operation can never be sent; empty: `payload` is ready.
QString prepare(Database& database, const QueuedSecrets& secrets, OutboxRecordRow& record, Json& payload) {
    auto stored = parseJson(record.payload.toUtf8());
    if (stored && stored->is_object()) stored = secrets.open(std::move(*stored));
    if (!stored || !stored->is_object()) return u"terminal.unreadable_payload"_s;
    payload = std::move(*stored);
    if (!record.groupId || !isPartOfSale(record.operationType)) return {};
    if (followsRefused(database, record)) return u"terminal.earlier_record_rejected"_s;
    if (!needsServerOrderId(record.operationType, payload)) return {};
    const QString orderId = orderIdFromEarlierCreate(database, record);
    if (orderId.isEmpty()) return u"terminal.no_order_id"_s;
    payload = withServerOrderId(record.operationType, std::move(payload), orderId);
    record.payload = jsonText(payload);
    database.put(record);
    return {};
}

Json wireForm(const OutboxRecordRow& record, Json payload) {
    return {{"operation_id", record.operationId},
            {"operation_type", record.operationType},
            {"occurred_at", isoText(record.occurredAt)},
            {"payload", std::move(payload)}};
}

}  // namespace

std::vector<PushOperation> selectPushBatch(Database& database, const QueuedSecrets& secrets) {
    return database.transaction([&] {
        std::vector<PushOperation> batch;
        for (;;) {
            const PushPlan plan(database, readRegistrationId(database), batchSize);
            for (const qint64 seq : plan.chosen()) {
                auto record = database.find<OutboxRecordRow>(seq);
                Json payload;
                const QString obstacle = prepare(database, secrets, *record, payload);
                if (obstacle.isEmpty()) {
                    batch.push_back({seq, record->operationId, wireForm(*record, std::move(payload))});
                } else {
                    settle(database, *record, u"blocked"_s, obstacle);
                }
            }
            // What was blocked makes room for others: a batch is empty only when nothing can go.
            if (!batch.empty() || plan.chosen().empty()) return batch;
        }
    });
}

std::vector<PushOperation> selectUnresolvedOperations(Database& database) {
    Rows rows = database.query(
        "SELECT seq, operation_id FROM outbox_records "
        "WHERE registration = ? AND state = 'pending' AND attempts > 0 ORDER BY seq LIMIT ?",
        readRegistrationId(database), batchSize);
    std::vector<PushOperation> found;
    while (rows.next())
        found.push_back({rows.get<qint64>(0), rows.get<QString>(1)});
    return found;
}

void markPushAttempt(Database& database, const std::vector<PushOperation>& batch) {
    database.transaction([&] {
        const Instant time = now();
        for (const PushOperation& operation : batch)
            database.run(
                "UPDATE outbox_records SET attempts = attempts + 1, last_attempt_at = ? WHERE seq = ?", time,
                operation.seq);
    });
}

}  // namespace zeq
