#pragma once

#include "app/inventory/ui/stock_desk.h"

namespace zeq {

/// The screens of stock, for the menu.
std::vector<ModulePage> stockPages(const StockDesk& desk);

}  // namespace zeq
