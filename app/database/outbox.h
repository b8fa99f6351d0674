#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// The business that this till belongs to (its tenant id), or an empty text. Outbox records and journals bear
/// it, so that work done for one business is never sent or counted for another.
QString readRegistrationId(Database& database);

/// A new id that sorts by its time (UUID version 7).
QString newUuidV7(Instant time = now());
/// Whether the server would take the text as a record's id.
bool isUuid(const QString& text);

/// What the outbox's two indexes of operations beside sales hold: nobody replays sales unless they pay for an
/// appointment.
struct ReplayedIndex {
    static QByteArray waiting();
    static QByteArray answered();
};
/// The SQL condition for operations of these types that wait for their answer, or had it since some moment:
/// `replayed("= 'api.call'", "resolved_at >= ?")`. They are found at once, however many sales the outbox
/// holds.
QByteArray replayed(const QByteArray& types, const QByteArray& answeredSince);

/// Something that the server has to hear of.
struct OutboxOperation {
    QString type;
    Instant occurredAt;
    Json payload = Json::object();
    std::optional<QString> groupId;
    std::optional<QString> operationId;
};

/// Queues the operation in the caller's transaction and gives its id.
QString enqueueOutboxOperation(Database& database, const OutboxOperation& operation);

}  // namespace zeq
