#pragma once

#include <QString>
#include <optional>

#include "app/core/host.h"
#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// What became of an operation.
struct OperationVerdict {
    enum Kind {
        /// The server hasn't said anything final: there is no line, or it was put off.
        pending,
        taken,
        /// It will never take effect, by the server's word or because something before it was refused.
        refused,
    };
    Kind kind = pending;
    /// Of a refusal: "order_numbers.taken".
    QString reasonCode;
    /// What the server answered to one that it took.
    std::optional<Json> response;
};

OperationVerdict readVerdict(Database& database, const QString& operationId);

/// Sends what waits, and answers as soon as the server's word on this operation is known. In the limit it may
/// come to nothing: the operation stays in the queue then, and takes effect later.
struct HearVerdictCommand : HostCommand<OperationVerdict> {
    QString operationId;
    milliseconds limit = std::chrono::seconds(5);
};

}  // namespace zeq
