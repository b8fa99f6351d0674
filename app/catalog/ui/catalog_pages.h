#pragma once

#include "app/catalog/ui/catalog_desk.h"

namespace zeq {

/// The catalogue's pages, under the ids of the menu.
std::vector<ModulePage> catalogPages(const CatalogDesk& desk);

}  // namespace zeq
