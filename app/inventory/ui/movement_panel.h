#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Of another till: its source and papers aren't known, only its reason.
bool isReported(const StockMovement& movement);

/// Opens all that is known of one movement of stock.
Task<> showMovement(const QWidget* from, StockDesk desk, StockMovement movement);

}  // namespace zeq
