#pragma once

#include "app/catalog/product.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// One of the services, or of the goods, found by its name or code, or scanned.
Task<std::optional<Product>> pickVisitItem(const QWidget* from, const Host& host, bool isService);

}  // namespace zeq
