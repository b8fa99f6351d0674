#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a storage is changed, archived or, without an id, made.
Task<> editStorage(const QWidget* from, const StockDesk& desk, Storage storage);

/// So many different goods lie in the storage, or are missing there.
int goodsIn(const std::vector<StockLevel>& levels, const QString& storageId);

}  // namespace zeq
