#pragma once

#include "app/catalog/discount.h"
#include "app/catalog/product.h"
#include "app/catalog/tax.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// All goods and services by name, archived ones too.
struct CatalogProductsQuery : HostQuery<const Live<std::vector<Product>>&> {};
/// None: no such product that the till can sell.
struct ProductQuery : HostQuery<std::optional<Product>> {
    QString id;
};
/// The products with this barcode or product code, in any letter case and with blanks around it.
struct ProductsWithCodeQuery : HostQuery<std::vector<Product>> {
    QString code;
};
/// All categories by their place, archived ones too.
struct CatalogCategoriesQuery : HostQuery<const Live<std::vector<ProductCategory>>&> {};
/// Follows the rules, the categories and the day.
struct ActiveDiscountsQuery : HostQuery<const Live<ActiveDiscounts>&> {};
/// By name; taxes without a rate are left out.
struct TaxCategoriesQuery : HostQuery<const Live<std::vector<TaxCategory>>&> {};
struct TaxPriceModeQuery : HostQuery<const Live<TaxPriceMode>&> {};

}  // namespace zeq
