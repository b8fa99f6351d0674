#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// Opens a window with what the product cost each time it came.
Task<> showCostHistory(const QWidget* from, CatalogDesk desk, QString productId);

}  // namespace zeq
