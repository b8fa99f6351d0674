#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a storage is changed, archived or, without an id, made. `goods`: so many
/// different ones lie there, or are missing, of these levels.
Task<> editStorage(const QWidget* from, const StockDesk& desk, Storage storage, int goods,
                   StockLevelList levels = {});

}  // namespace zeq
