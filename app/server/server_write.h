#pragma once

#include <QString>
#include <functional>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/server/queued_secrets.h"

namespace zeq {

/// A record that the server owns: its kind ("product") and id.
struct TouchedRecord {
    QString kind;
    QString id;
    bool operator==(const TouchedRecord&) const = default;
};

/// A change of the server's data, which the till queues and sends when it can.
struct ServerWrite {
    QString method;
    /// Relative to /v1: "/payments/refunds".
    QString path;
    std::optional<Json> body = {};
    std::optional<QString> ifMatch = {};
    /// Their mirror rows are kept as they stand, so that a refusal can bring them back.
    std::vector<TouchedRecord> touched = {};
    /// Writes of one group are sent in their order. None: that of the first touched record.
    std::optional<QString> group = {};
    std::optional<QString> operationId = {};
    /// The body that would have written the record as the person saw it. `ModuleApiClient` finds it for the
    /// paths of `RecordBodies` by itself. By it both changes stay when somebody else was faster.
    std::optional<Json> replaces = {};
    /// Its body holds a set to which others add without a new version of the record: it goes over what a pull
    /// has brought.
    bool holdsSet = false;
    /// When it happened, where that was before it is written. None: now.
    std::optional<Instant> occurredAt = {};
};

/// The reason code of an operation that goes, over what the server has then, as soon as a pull has caught up.
extern const QString awaitsPull;

/// A write needs somebody who answers for it, and nobody is signed in.
class PersonRequired : public Failure {
  public:
    PersonRequired() : Failure(FailureKind::person, {}, QStringLiteral("nobody is signed in")) {}
};

/// Sends the queued operation only after a pull, with nothing but its own changes over what has come by then.
void layOverNewest(Database& database, const QString& operationId, const Json& before, const Json& after);

/// Queues the write for the person and carries out the change of local rows that goes with it: both or
/// neither. Gives the operation's id.
QString queueServerWrite(Database& database, const QueuedSecrets& secrets, const QString& staffId,
                         const ServerWrite& write, const std::function<void()>& localChange = {});

}  // namespace zeq
