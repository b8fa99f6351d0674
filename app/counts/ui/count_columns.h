#pragma once

#include "app/counts/stock_count_sheet.h"
#include "app/kit/tables/list_column.h"

class QWidget;

namespace zeq {

/// Of the sheet while it is counted, and of its result.
enum class CountTable { sheet, result };
std::vector<ListColumn> countColumns(CountTable table, std::function<bool()> hasMoved);

/// Whether the columns that matter have no room in it side by side.
bool hasNarrowRows(const QWidget* page);

}  // namespace zeq
