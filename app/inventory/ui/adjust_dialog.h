#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which somebody corrects what a storage holds of a product.
Task<> adjustStock(const QWidget* from, const StockDesk& desk, Product product, Storage storage);

}  // namespace zeq
