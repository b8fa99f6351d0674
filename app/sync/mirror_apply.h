#pragma once

#include <QString>

#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/sync_page.h"

namespace zeq {

struct PageApplyResult {
    EntityKinds kinds;
    /// The last page of a full resync: what the server no longer has is gone.
    bool swept = false;
    /// What was left out, as `SyncChange::malformed` tells it.
    QStringList malformed;
};

/// As it stands before the first pull when there is none.
SyncPullStateRow readSyncPullState(Database& database);
/// The next pull reads the feed from its start, and its last page removes what it didn't bring.
void beginFullResync(Database& database);

/// Writes the page and how far the till has come, all or nothing.
PageApplyResult applySyncPullPage(Database& database, SyncPullPage page);

/// The id of the policy that this till keeps for a branch until the server sends one.
QString tillPolicyKey(const QString& branchId);

}  // namespace zeq
