#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Makes a product that a delivery holds and the catalogue lacks. `sought`: its code or its name, as far as
/// somebody has entered it. `supplierId`: empty when there is none. Gives it unless the person gave up.
Task<std::optional<Product>> makeNewItem(const QWidget* from, const StockDesk& desk, QString sought,
                                         QString supplierId);

}  // namespace zeq
