#pragma once

#include <optional>
#include <vector>

#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {

/// How the till's operations stand with the server. All but the stranded ones are of the present
/// registration.
struct SyncStatusSummary {
    qint64 pending = 0;
    /// Of those, sales.
    qint64 pendingOrders = 0;
    /// Refused, or blocked behind a refused one, in the order of queuing.
    std::vector<OutboxRecordRow> failedOperations;
    /// Of an earlier registration: they can't be sent any more.
    qint64 stranded = 0;
    std::optional<Instant> lastSuccessAt;
    /// When the server had no more changes for the till.
    std::optional<Instant> caughtUpAt;
    bool operator==(const SyncStatusSummary&) const = default;
};

SyncStatusSummary readSyncStatus(Database& database);

}  // namespace zeq
