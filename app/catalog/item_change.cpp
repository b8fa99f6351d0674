/*
 * Lays one change over a product, field by field, so that the same change can serve many products.
 * A tag is added only where it is lacking, so applying the change twice does no more than once.
 */
#include "app/catalog/item_change.h"

#include "app/server/server_records.h"

namespace zeq {

void ItemChange::apply(Product& product) const {
    if (categoryId) product.categoryId = textOrNone(*categoryId);
    if (supplierId) product.supplierId = textOrNone(*supplierId);
    product.unit = unit.value_or(product.unit);
    product.active = active.value_or(product.active);
    product.trackStock = trackStock.value_or(product.trackStock);
    product.taxCategoryIds = taxCategoryIds.value_or(product.taxCategoryIds);
    if (addedTagId && !product.tagIds.contains(*addedTagId)) product.tagIds << *addedTagId;
}

}  // namespace zeq
