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

/// The SQL condition for what has no answer yet, apart from sales: nobody replays these unless they pay for
/// an appointment. An index finds the rest however many sales wait, as long as a query has these very words.
QByteArray waitingBesideSales();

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
