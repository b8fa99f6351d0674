#pragma once

#include <optional>

#include "app/core/clock.h"
#include "app/database/database.h"

namespace zeq {

/// How the till's operations stand with the server. All but the stranded ones are of the present
/// registration.
struct SyncStatusSummary {
    qint64 pending = 0;
    /// Of those, sales.
    qint64 pendingOrders = 0;
    /// Sales that the server doesn't count yet: it may know them already.
    qint64 uncountedSales = 0;
    /// What `readRefusals` tells of, by number.
    qint64 refused = 0;
    /// Of an earlier registration: they can't be sent any more.
    qint64 stranded = 0;
    std::optional<Instant> lastSuccessAt;
    /// When the server had no more changes for the till.
    std::optional<Instant> caughtUpAt;
    bool operator==(const SyncStatusSummary&) const = default;
};

SyncStatusSummary readSyncStatus(Database& database);

}  // namespace zeq
