/*
 * Reads queued operations back out of the outbox, so that callers can lay them over the mirror
 * rows or report refusals. Both public functions only phrase a condition; readOperations binds the
 * registration and the types, runs the query and parses the JSON.
 */
#include "app/database/overlay.h"

#include "app/core/literals.h"
#include "app/database/journal.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

// The types travel as one JSON array. The number in ?2 matters: replayed() puts this text in
// twice, yet it is bound once.
const QByteArray ofTypes = "IN (SELECT value FROM json_each(?2))";

// A condition may use ?1 for the registration and ?2 for the types; further values start at ?3.
std::vector<ReplayedOperation> readOperations(Database& database, const QStringList& types,
                                              const QByteArray& condition, auto... values) {
    Rows rows = database.query(
        "SELECT operation_id, operation_type, occurred_at, state <> 'pending', payload, response FROM "
        "outbox_records WHERE " +
            condition + " ORDER BY +seq",
        readRegistrationId(database), jsonText(Json(types)), values...);
    std::vector<ReplayedOperation> operations;
    while (rows.next()) {
        auto payload = parseJson(rows.get<QString>(4).toUtf8());
        // Callers may look up members without checking: a payload that isn't an object drops its
        // operation.
        if (!payload || !payload->is_object()) continue;
        const auto response = rows.get<std::optional<QString>>(5);
        operations.push_back({rows.get<QString>(0), rows.get<QString>(1), rows.get<Instant>(2),
                              rows.get<bool>(3), std::move(*payload),
                              response ? parseJson(response->toUtf8()) : std::nullopt});
    }
    return operations;
}

}  // namespace

std::vector<ReplayedOperation> operationsToReplay(Database& database, const QStringList& types) {
    // The outbox keeps every operation for good, and thousands wait after days off line.
    return readOperations(database, types,
                          replayed(ofTypes, answeredSincePull) +
                              " AND +registration = ?1 AND +state IN ('pending', 'accepted', 'duplicate')");
}

std::vector<ReplayedOperation> refusedOperations(Database& database, const QStringList& types,
                                                 Instant since) {
    // Without a moment, `since` is the start of 1970. A refusal without resolved_at counts
    // whatever the moment.
    return readOperations(database, types,
                          "operation_type " + ofTypes +
                              " AND registration = ?1 AND state IN ('rejected', 'blocked') "
                              "AND (resolved_at IS NULL OR resolved_at >= ?3)",
                          since);
}

}  // namespace zeq
