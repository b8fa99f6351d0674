#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens a transfer that has left: its goods and their way, what has come, and the way to turn it back.
Task<> showTransfer(const QWidget* from, const StockDesk& desk, Transfer transfer);

}  // namespace zeq
