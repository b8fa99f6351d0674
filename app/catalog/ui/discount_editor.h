#pragma once

#include "app/catalog/ui/catalog_desk.h"

class QWidget;

namespace zeq {

/// Adds a discount that applies by itself when it is null, or changes or deletes one.
Task<> editDiscount(const QWidget* from, CatalogDesk desk, const DiscountRule* rule);

}  // namespace zeq
