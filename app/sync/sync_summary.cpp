/*
 * Gathers the till's sync figures from the outbox, the refusals and the stored push and pull
 * states into one summary.
 */
#include "app/sync/sync_summary.h"

#include "app/database/outbox.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/refusals.h"
#include "app/sync/settlement.h"

namespace zeq {

SyncStatusSummary readSyncStatus(Database& database) {
    SyncStatusSummary summary;
    const QString registration = readRegistrationId(database);
    // Aggregates without GROUP BY give exactly one row even when nothing is pending, so one
    // `next()` is enough and the counts are then 0.
    Rows counts = database.query(
        "SELECT COUNT(*), COUNT(*) FILTER (WHERE operation_type = 'order.create'), "
        "COUNT(*) FILTER (WHERE operation_type = 'order.complete') FROM outbox_records "
        "WHERE registration = ? AND state = 'pending'",
        registration);
    counts.next();
    summary.pending = counts.get<qint64>(0);
    summary.pendingOrders = counts.get<qint64>(1);
    summary.uncountedSales = counts.get<qint64>(2);
    summary.refused = countRefusals(database);
    summary.stranded = countStrandedOperations(database);
    // Until that row exists, `lastSuccessAt` stays empty, which the texts tell apart from a time.
    if (const auto state = database.find<SyncPushStateRow>(1)) summary.lastSuccessAt = state->lastSuccessAt;
    summary.caughtUpAt = readSyncPullState(database).caughtUpAt;
    return summary;
}

}  // namespace zeq
