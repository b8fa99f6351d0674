#pragma once

#include "app/core/json.h"
#include "app/sale/order_line.h"

namespace zeq {

/// The line with its product, as orders and sales keep it.
Json lineToJson(const OrderLine& line);
/// Throws when the quantity or an option can't be read; leaves out whatever else it can't.
OrderLine lineFromJson(const Fields& fields, Product product);

/// The order as it is put aside. What only the screen needs isn't part of it.
Json orderToJson(const SaleOrder& order);
/// Products that the catalogue still has are as they are there, the others as they were. Throws when the
/// order can't be read or can't be priced.
SaleOrder orderFromJson(const Fields& fields, const ProductList& products);

}  // namespace zeq
