/*
 * Tells which products a branch has paused and queues new pauses and resumes. The set starts from
 * the mirrored rows, and the operations still to be replayed are then laid over it in turn.
 * Pausing and resuming don't touch the mirror here; they only add to the outbox.
 */
#include "app/catalog/item_pauses.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"

namespace zeq {

namespace {

const QString pauseType = u"item.pause"_s;
const QString resumeType = u"item.resume"_s;

void enqueue(Database& database, const QString& type, Json payload, const QString& productId,
             Instant occurredAt) {
    // One group for both kinds keeps a pause and the resume after it in order.
    enqueueOutboxOperation(database, {type, occurredAt, std::move(payload), u"item_pause:"_s + productId});
}

}  // namespace

QSet<QString> itemPausesForBranch(Database& database, const QString& branchId) {
    QSet<QString> paused;
    Rows rows = database.query("SELECT product_id FROM mirror_item_pauses WHERE branch_id = ?", branchId);
    while (rows.next())
        paused.insert(rows.get<QString>(0));
    for (const ReplayedOperation& operation : operationsToReplay(database, {pauseType, resumeType})) {
        const Fields payload(operation.payload, {}, Fields::lenient);
        const auto productId = payload.optionalText("product_id");
        // The operations aren't chosen by branch beforehand, so another branch's are passed over
        // here, as are those that name no product.
        if (!productId || payload.optionalText("branch_id") != branchId) continue;
        if (operation.type == pauseType) {
            paused.insert(*productId);
        } else {
            // The last operation decides: pause, resume and pause again leave the product paused.
            // Removing one that isn't in the set does nothing.
            paused.remove(*productId);
        }
    }
    return paused;
}

void pauseItem(Database& database, const QString& branchId, const QString& productId, Instant occurredAt,
               const std::optional<QString>& staffId) {
    Json payload{{"branch_id", branchId}, {"product_id", productId}};
    // Without a known person the field is left out rather than sent empty.
    if (staffId && !staffId->isEmpty()) payload["staff_id"] = *staffId;
    enqueue(database, pauseType, std::move(payload), productId, occurredAt);
}

void resumeItem(Database& database, const QString& branchId, const QString& productId, Instant occurredAt) {
    enqueue(database, resumeType, {{"branch_id", branchId}, {"product_id", productId}}, productId,
            occurredAt);
}

}  // namespace zeq
