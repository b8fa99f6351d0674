/*
 * Reads from the outbox what became of one operation; having no row and having a pending one give
 * the same default verdict.
 */
#include "app/sync/verdict.h"

#include "app/database/rows/sync.h"

namespace zeq {

OperationVerdict readVerdict(Database& database, const QString& operationId) {
    const auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
    if (!record || record->state == u"pending") return {};
    // A duplicate is one the server already has, so it counts as taken. Every other settled state
    // is a refusal.
    const bool isTaken = record->state == u"accepted" || record->state == u"duplicate";
    OperationVerdict verdict{.kind = isTaken ? OperationVerdict::taken : OperationVerdict::refused};
    verdict.reasonCode = record->reasonCode.value_or(QString());
    if (record->response) verdict.response = parseJson(record->response->toUtf8());
    return verdict;
}

}  // namespace zeq
