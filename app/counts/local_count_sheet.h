#pragma once

#include "app/core/host.h"
#include "app/counts/stock_count_sheet.h"
#include "app/database/database.h"

namespace zeq {

// The sheet that a till makes itself while no server tells it one.

/// What is counted, with what this till's books say of it: what moved after it was counted isn't expected.
std::vector<StockCountLine> countScope(Database& database, const Host& host, const StockCount& count);

/// By name, with this till's entries.
StockCountSheet buildCountSheet(std::vector<StockCountLine> scope, const StockCount& count);

/// In a full count, what nobody counted is missing.
StockCountSheet finishedCountSheet(StockCountSheet sheet, StockCountMode mode);

}  // namespace zeq
