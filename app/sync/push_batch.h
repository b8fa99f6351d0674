#pragma once

#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/server/queued_secrets.h"

namespace zeq {

/// A record on its way to the server. Its secrets are open in the payload: never store it.
struct PushOperation {
    qint64 seq = 0;
    QString operationId;
    Json wire;
};

/// The next operations to send, in the order of queuing. What can never be sent is blocked on the way.
std::vector<PushOperation> selectPushBatch(Database& database, const QueuedSecrets& secrets);

/// Those that were sent before without an answer.
std::vector<PushOperation> selectUnresolvedOperations(Database& database);

void markPushAttempt(Database& database, const std::vector<PushOperation>& batch);

}  // namespace zeq
