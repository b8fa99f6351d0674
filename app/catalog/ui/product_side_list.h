#pragma once

#include <functional>

#include "app/catalog/product_list.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

/// In the catalogue's order.
std::vector<const Product*> productsWhere(const ProductList& products,
                                          const std::function<bool(const Product&)>& passes);

/// Fills the list beside a category, tag or discount with its products, their code and price. Of very many
/// only the first show, and the number tells how many there are.
KitSideList* withProducts(KitSideList* list, const std::vector<const Product*>& products);

/// "Ундаа · бараа"
QString itemsTitle(const QString& name);
/// "12 бараа"
QString itemCountText(qint64 count);

}  // namespace zeq
