#pragma once

#include "app/inventory/ui/stock_rows.h"
#include "app/kit/buttons/summary_footer.h"

class QWidget;

namespace zeq {

/// What can be done with a product in a storage. The page does it: the details are made anew whenever stock
/// moves, and an open window must outlive them.
struct StockItemActions {
    std::function<void(const Product&, const Storage&)> adjust;
    std::function<void(const Product&, const Storage&)> showHistory;
};

/// A product in a storage: what it is, what moved it last, and the way to correct it.
std::vector<QWidget*> stockDetails(const StockDesk& desk, const StockRow& row,
                                   const StockItemActions& actions);
/// The same with its figure in a window, for tall layouts.
Task<> showStockItem(const QWidget* from, const StockDesk& desk, const StockRow& row,
                     const StockItemActions& actions);

/// The way to the receiving page. `leave` closes the window that it starts from.
PanelPrimaryAction* receiveAction(const StockDesk& desk, std::function<void()> leave = {});

}  // namespace zeq
