#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the list of all that moved a product in a storage during some days.
Task<> showStockHistory(const QWidget* from, const StockDesk& desk, Product product, Storage storage);

}  // namespace zeq
