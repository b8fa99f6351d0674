#pragma once

#include <functional>
#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/server/queued_secrets.h"
#include "app/server/record_bodies.h"

namespace zeq {

/// A record on its way to the server. Its secrets are open in the payload: never store it.
struct PushOperation {
    qint64 seq = 0;
    /// As the server knows it.
    QString operationId;
    Json wire = {};
    /// See `kindOfOperation`.
    QString kind = {};
};

/// Notes the attempt, too. None: it can never be sent, and is blocked from now on.
std::optional<PushOperation> takeForSending(Database& database, const QueuedSecrets& secrets,
                                            const RecordBodies& bodies, qint64 seq);

/// Does this for one operation of the queue, whole or not at all. What the till itself can't read or write
/// down waits as if the server failed at it: no sale may stand behind it.
void handleAlone(Database& database, qint64 seq, const std::function<void()>& work);

/// Those that were sent before without an answer. What waits for a time of its own isn't among them.
std::vector<PushOperation> selectUnresolvedOperations(Database& database, size_t limit);

/// Lets the others go past the operation, or no longer.
void setServerFailsAt(Database& database, qint64 seq, bool fails);
/// Takes away the time that one at which the server fails has to wait.
void tryAgainAtOnce(Database& database, qint64 seq);
/// The same for those of a kind that were tried before this moment: one of them went through.
void tryKindAgainAtOnce(Database& database, const QString& kind, Instant triedBefore);
/// For all of them.
void tryAllAgainAtOnce(Database& database);

}  // namespace zeq
