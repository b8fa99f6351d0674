#pragma once

#include "app/catalog/discount.h"
#include "app/catalog/product_list.h"
#include "app/catalog/tax.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// All goods and services by name, archived ones too; also the way from a code or an id to its product.
struct CatalogProductsQuery : HostQuery<const Live<ProductList>&> {};
/// All categories by their place, archived ones too.
struct CatalogCategoriesQuery : HostQuery<const Live<std::vector<ProductCategory>>&> {};
/// Follows the rules, the categories and the day.
struct ActiveDiscountsQuery : HostQuery<const Live<ActiveDiscounts>&> {};
/// By name; taxes without a rate are left out.
struct TaxCategoriesQuery : HostQuery<const Live<std::vector<TaxCategory>>&> {};
struct TaxPriceModeQuery : HostQuery<const Live<TaxPriceMode>&> {};

}  // namespace zeq
