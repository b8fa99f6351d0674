#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// A draft is written, an order on its way is looked at, received and cancelled. A new one has no id.
Task<> openPurchaseOrder(const QWidget* from, const StockDesk& desk, PurchaseOrder order);

}  // namespace zeq
