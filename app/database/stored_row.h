#pragma once

#include <QString>
#include <optional>

#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// A row of a mirror table as it is stored: SQL names and stored values. None: no such row.
std::optional<Json> storedRow(Database& database, const Table& table, const QString& id);

/// Puts such a row in place of the present one with its id. Members that the table no longer has are left
/// out.
void restoreStoredRow(Database& database, const Table& table, const Json& row);

}  // namespace zeq
