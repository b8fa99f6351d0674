/*
 * Derives a product's VAT type from its tax categories, read once at construction, and caches it
 * under the exact list of their ids.
 */
#include "app/fiscal/goods_vat.h"

#include <algorithm>

#include "app/catalog/tax_reader.h"

namespace zeq {

GoodsVat::GoodsVat(Database& database) : taxes_(readTaxCategories(database)) {}

const QString& GoodsVat::typeOf(const Product& product) {
    const auto known =
        std::ranges::find(types_, product.taxCategoryIds, &std::pair<QStringList, QString>::first);
    if (known != types_.end()) return known->second;
    // The reference holds only until another set of taxes makes the vector grow.
    return types_.emplace_back(product.taxCategoryIds, taxTypeOf(taxesOf(product, taxes_))).second;
}

}  // namespace zeq
