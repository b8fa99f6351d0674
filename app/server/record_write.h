#pragma once

#include "app/server/server_write.h"

namespace zeq {

/// Saving a record: a new one is POSTed to its collection ("/catalog/tags") with its id, a known one PUT over
/// the version that the till has.
ServerWrite saveRecord(const TouchedRecord& record, const QString& collection,
                       std::optional<qint64> storedVersion, const Json& body);
/// Another change of a known record. `part` is what it changes ("/active"); empty: the record itself.
ServerWrite changeRecord(const QString& method, const TouchedRecord& record, const QString& collection,
                         const QString& part, qint64 storedVersion, std::optional<Json> body = {});

/// The mirror row that a change starts from. Throws when the record isn't there.
template <class Row>
Row mirroredRow(Database& database, const TouchedRecord& record) {
    if (auto row = database.find<Row>(record.id)) return std::move(*row);
    throw Failure(FailureKind::state, {},
                  record.kind + u' ' + record.id + QStringLiteral(" is not in the mirror"));
}
/// The same for saving: none for a record without an id, which is a new one.
template <class Row>
std::optional<Row> storedRowOf(Database& database, const TouchedRecord& record) {
    if (record.id.isEmpty()) return {};
    return mirroredRow<Row>(database, record);
}
/// The row that the till writes over the stored one, or for a new record: the next write goes by its version.
template <class Row>
Row nextRow(std::optional<Row> stored) {
    Row row = stored.value_or(Row{});
    ++row.version;
    if (!stored) row.serverUpdatedAt = now();
    return row;
}

/// What the server takes for "none".
Json textOrNull(const QString& text);
/// A column's value for a text that may be empty.
std::optional<QString> textOrNone(const QString& text);

}  // namespace zeq
