#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a transfer is written, kept as a draft, sent or thrown away. Without an id it is
/// a new one.
Task<> writeTransfer(const QWidget* from, const StockDesk& desk, Transfer transfer);

}  // namespace zeq
