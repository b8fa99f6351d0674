#pragma once

#include <vector>

#include "app/catalog/classification.h"
#include "app/catalog/discount.h"
#include "app/catalog/product_list.h"
#include "app/database/database.h"

namespace zeq {

/// By their place, then by name.
std::vector<ProductCategory> readCategories(Database& database);
/// The classification codes, of the categories that have one.
QHash<QString, QString> readCategoryCodes(Database& database);
/// The tax authority's code of all goods that have one; empty: none has, or they differ.
QString readUsualTaxCode(Database& database);
/// By name.
std::vector<Tag> readTags(Database& database);
/// In the order in which they apply.
std::vector<DiscountRule> readDiscountRules(Database& database);
/// With the codes of these, which are all.
CatalogSnapshot readCatalogSnapshot(Database& database, const ProductList& products);
/// Of these products and their categories only.
CatalogSnapshot readCatalogSnapshot(Database& database, const QStringList& productIds);
ActiveDiscounts readActiveDiscounts(Database& database, QDate day);

}  // namespace zeq
