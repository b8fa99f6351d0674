#pragma once

#include "app/inventory/ui/stock_rows.h"
#include "app/kit/summary_footer.h"

class QWidget;

namespace zeq {

/// A product in a storage: what it is, what moved it last, and the way to correct it.
std::vector<QWidget*> stockDetails(const StockDesk& desk, const StockRow& row);
/// The same with its figure in a window, for tall layouts.
Task<> showStockItem(const QWidget* from, const StockDesk& desk, const StockRow& row);

/// "Үлдэгдэл", with the way to the receiving page.
PanelPrimaryAction* receiveAction(const StockDesk& desk);

}  // namespace zeq
