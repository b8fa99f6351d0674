#pragma once

#include "app/catalog/product_list.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// What the shop sells.
struct ItemsForSale {
    int all = 0;
    /// Taxed ones that can't stand on a receipt yet.
    int withoutCode = 0;
    /// A shop that pays no VAT can't sell them.
    int withVat = 0;
    bool operator==(const ItemsForSale&) const = default;
};
ItemsForSale readItemsForSale(Database& database, const ProductList& products);
struct ItemsForSaleQuery : HostQuery<const Live<ItemsForSale>&> {};

}  // namespace zeq
