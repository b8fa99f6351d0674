#pragma once

#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// The one way of an operation out of "pending". `state` is "accepted", "duplicate", "rejected" or "blocked";
/// a reason may be empty. Its writes are settled, its secrets blanked, and when it was refused, what builds
/// on it in its group is blocked with it. The record's other members are stored as they stand. Gives the
/// kinds whose copies changed.
EntityKinds settle(Database& database, OutboxRecordRow record, const QString& state,
                   const QString& reasonCode = {});

/// Operations of an earlier registration, which can't be sent any more.
qint64 countStrandedOperations(Database& database);
/// Gives their number. Where they had changed copies of the server's records, the next pull reads all of them
/// again.
int deleteStrandedOutboxRecords(Database& database);

}  // namespace zeq
