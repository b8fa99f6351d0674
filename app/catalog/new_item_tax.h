#pragma once

#include <vector>

#include "app/catalog/product_list.h"
#include "app/catalog/tax.h"
#include "app/core/host.h"

namespace zeq {

/// Whether the shop pays VAT, as the tax service on this PC has it; none: it doesn't say.
struct PaysVatQuery : HostQuery<std::optional<bool>> {};

/// The tax that a new product gets here, unless somebody chooses another; empty: there is none yet.
struct NewItemTaxQuery : HostQuery<QString> {};

/// VAT, but not in a shop that pays none or whose goods are free of it. `taxes`: at least one.
QString newItemTax(const std::vector<TaxCategory>& taxes, const ProductList& products,
                   std::optional<bool> paysVat);

}  // namespace zeq
