#pragma once

#include <vector>

#include "app/catalog/catalog.h"
#include "app/catalog/classification.h"
#include "app/catalog/goods_index.h"
#include "app/catalog/product_changes.h"

namespace zeq {

/// The catalogue as the till shows it: what the mirrors hold, which the till's own changes reach at once.
struct CatalogStates {
    explicit CatalogStates(Database& database);

    ProductChanges productChanges;

    Live<ProductList> products;
    Live<std::vector<ProductCategory>> categories;
    GoodsIndex goodsIndex;
    /// The classification codes of the categories that have one.
    Live<QHash<QString, QString>> categoryCodes;
    /// The tax authority's code of all goods that have one; empty: none has, or they differ.
    Live<QString> usualTaxCode;
    Live<std::vector<Tag>> tags;
    Live<std::vector<DiscountRule>> discountRules;
    Live<ActiveDiscounts> activeDiscounts;
    Live<std::vector<TaxCategory>> taxCategories;
    Live<TaxPriceMode> taxPriceMode;
};

}  // namespace zeq
