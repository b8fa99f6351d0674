/*
 * Builds the writes that create, replace or change one record, each naming that record as touched,
 * and turns empty texts into null or none. Nothing is sent or queued here.
 */
#include "app/server/record_write.h"

#include "app/core/module_routes.h"
#include "app/core/text.h"
#include "app/server/module_api.h"

namespace zeq {

ServerWrite saveRecord(const TouchedRecord& record, const QString& collection,
                       std::optional<qint64> storedVersion, const Json& body) {
    if (storedVersion) return changeRecord(u"PUT"_s, record, collection, {}, *storedVersion, body);
    // The id goes in first, so an "id" in the body would win over the record's own.
    Json whole{{"id", record.id}};
    whole.update(body);
    return {.method = u"POST"_s, .path = collection, .body = std::move(whole), .touched = {record}};
}

ServerWrite changeRecord(const QString& method, const TouchedRecord& record, const QString& collection,
                         const QString& part, qint64 storedVersion, std::optional<Json> body) {
    // With "/catalog/tags", the id "7" and the part "/active" the path is
    // "/catalog/tags/7/active".
    return {.method = method,
            .path = collection + u'/' + pathSegment(record.id) + part,
            .body = std::move(body),
            .ifMatch = ifMatchValue(storedVersion),
            .touched = {record}};
}

Json textOrNull(const QString& text) {
    return text.isEmpty() ? Json() : Json(text);
}

std::optional<QString> textOrNone(const QString& text) {
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

}  // namespace zeq
