#pragma once

#include "app/catalog/ui/item_rows.h"

class QWidget;

namespace zeq {

/// What stands beside the list of items: the picked one with its figures and what moved it.
std::vector<QWidget*> itemDetails(const CatalogDesk& desk, const ItemRow& row);

}  // namespace zeq
