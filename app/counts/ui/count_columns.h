#pragma once

#include "app/counts/stock_count_sheet.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

/// Of the sheet while it is counted, and of its result.
enum class CountTable { sheet, result };
std::vector<ListColumn> countColumns(CountTable table, std::function<bool()> hasMoved);

/// "+1.5", "-2", "0".
QString signedQuantity(Thousandths quantity);

}  // namespace zeq
