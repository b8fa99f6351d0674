#pragma once

#include <vector>

#include "app/sync/push_batch.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// The server's word on one operation.
struct SyncPushResult {
    QString operationId;
    /// "accepted", "duplicate", "rejected" or "deferred"; anything else counts as no answer.
    QString status;
    std::optional<Json> response;
    QString reasonCode;
    QString reasonMessage;
    QString nextAction;
    std::optional<QString> rejectId;
};

struct SyncPushBatchResult {
    int accepted = 0;
    int rejected = 0;
    EntityKinds changedKinds;
};

/// Leaves out what names no operation. Throws `ApiFailure` ("unreadable_push") without a list of results.
std::vector<SyncPushResult> parseSyncPushResults(const QByteArray& answer);

/// Writes what the server said to the operations that were sent or asked about. What isn't written when the
/// program ends is asked about again. Both lists stay until it is over.
Task<SyncPushBatchResult> applyPushResults(Database& database, const RecordBodies& bodies,
                                           const std::vector<PushOperation>& sent,
                                           const std::vector<SyncPushResult>& results);

}  // namespace zeq
