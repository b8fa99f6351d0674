#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

/// The columns of the list of items, over its ItemRows.
std::vector<ListColumn> itemColumns(const CatalogDesk& desk);

}  // namespace zeq
