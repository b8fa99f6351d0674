#pragma once

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {

/// Keeps the stock levels and credit balances that the server worked out when it took an operation: they are
/// newer than the till's copies until the next pull.
void keepServerFigures(Database& database, const OutboxRecordRow& record, const Json& response);

}  // namespace zeq
