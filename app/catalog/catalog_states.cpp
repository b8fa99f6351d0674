/*
 * Binds the live states to the functions that load them. Members are built in the order the header
 * declares them: productChanges comes before products, whose loader reads through it, and products
 * and categories come before goodsIndex, which takes both.
 */
#include "app/catalog/catalog_states.h"

#include "app/catalog/catalog_reader.h"
#include "app/catalog/tax_reader.h"

namespace zeq {

// The loader of products captures this, so the object must stay where it was built.
CatalogStates::CatalogStates(Database& database)
    : products(database, [this](Database& from) { return productChanges.read(from); }),
      categories(database, readCategories),
      goodsIndex(products, categories),
      categoryCodes(database, readCategoryCodes),
      usualTaxCode(database, readUsualTaxCode),
      tags(database, readTags),
      discountRules(database, readDiscountRules),
      activeDiscounts(
          database, [](Database& from) { return readActiveDiscounts(from, today()); }, endOfDay),
      taxCategories(database, readTaxCategories, nextTaxChange),
      taxPriceMode(database, readTaxPriceMode, nextTaxChange) {}

}  // namespace zeq
