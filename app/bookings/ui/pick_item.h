#pragma once

#include "app/catalog/product.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// One of these goods or services, found by its name or code, or scanned.
Task<std::optional<Product>> pickVisitItem(const QWidget* from, std::vector<Product> items, QString title);

}  // namespace zeq
