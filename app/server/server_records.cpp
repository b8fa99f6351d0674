/*
 * Makes the requests behind ServerRecords: a stored version decides between a PUT to the record's
 * own path and a POST to the collection, and a change of a known record carries that version as
 * its ifMatch.
 */
#include "app/server/server_records.h"

namespace zeq {

ServerWrite detail::saveRequest(const TouchedRecord& record, const QString& collection,
                                std::optional<qint64> storedVersion, const Json& body) {
    if (storedVersion) {
        return changeRequest(u"PUT"_s, record, collection + u'/' + pathSegment(record.id), *storedVersion,
                             body);
    }
    // Without a stored version the path names only the collection, so the body has to bring the
    // id.
    Json whole{{"id", record.id}};
    whole.update(body);
    return {.method = u"POST"_s, .path = collection, .body = std::move(whole), .touched = {record}};
}

ServerWrite detail::changeRequest(const QString& method, const TouchedRecord& record, const QString& path,
                                  qint64 storedVersion, std::optional<Json> body) {
    return {.method = method,
            .path = path,
            .body = std::move(body),
            .ifMatch = ifMatchValue(storedVersion),
            .touched = {record}};
}

std::optional<QString> textOrNone(const QString& text) {
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

}  // namespace zeq
