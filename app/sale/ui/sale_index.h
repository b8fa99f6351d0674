#pragma once

#include <QSet>

#include "app/kit/pickers/item_index.h"
#include "app/sale/item_shelves.h"

namespace zeq {

/// The way from a code or a name to what is sold. Archived goods and `without` are known, but not found.
std::shared_ptr<const ItemIndex> saleIndex(const ItemShelves& shelves, const QSet<QString>& without = {});

/// Whether both give the same index: a price has no place in it.
bool isIndexedAlike(const ItemShelves& one, const ItemShelves& other);

}  // namespace zeq
