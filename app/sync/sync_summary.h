#pragma once

#include <optional>
#include <vector>

#include "app/sync/refusals.h"

namespace zeq {

/// How the till's operations stand with the server. All but the stranded ones are of the present
/// registration.
struct SyncStatusSummary {
    qint64 pending = 0;
    /// Of those, sales.
    qint64 pendingOrders = 0;
    std::vector<RefusedOperation> refusals;
    /// Of an earlier registration: they can't be sent any more.
    qint64 stranded = 0;
    std::optional<Instant> lastSuccessAt;
    /// When the server had no more changes for the till.
    std::optional<Instant> caughtUpAt;
    bool operator==(const SyncStatusSummary&) const = default;
};

SyncStatusSummary readSyncStatus(Database& database);

}  // namespace zeq
