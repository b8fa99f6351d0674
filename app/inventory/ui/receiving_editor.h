#pragma once

#include "app/inventory/delivery.h"
#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which goods that came from a supplier are scanned and booked.
Task<> receiveDelivery(const QWidget* from, const StockDesk& desk, Delivery delivery = {});

}  // namespace zeq
