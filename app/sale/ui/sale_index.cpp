/*
 * Builds the search index of what is sold, and tells whether two sets of shelves would give the
 * same one, so that an index can be kept.
 */
#include "app/sale/ui/sale_index.h"

namespace zeq {

std::shared_ptr<const ItemIndex> saleIndex(const ItemShelves& shelves, const QSet<QString>& without) {
    std::vector<IndexedItem> items;
    items.reserve(shelves.products().size());
    // Every product goes in; the offered flag alone marks those that are inactive or left out.
    for (const Product& product : shelves.products()) {
        items.push_back({.id = product.id,
                         .name = product.name,
                         .code = product.sku,
                         .barcodes = product.barcodes,
                         .colourKey = shelves.shelfOf(product),
                         .offered = product.active && !without.contains(product.id)});
    }
    return std::make_shared<const ItemIndex>(std::move(items));
}

bool isIndexedAlike(const ItemShelves& one, const ItemShelves& other) {
    if (one.categories() != other.categories()) return false;
    // Order and number count too. The fields compared must cover what saleIndex() reads: a new
    // indexed field belongs here as well, or its change goes unnoticed.
    return std::ranges::equal(
        one.products(), other.products(), [](const Product& left, const Product& right) {
            return &left == &right || (left.id == right.id && left.name == right.name &&
                                       left.sku == right.sku && left.barcodes == right.barcodes &&
                                       left.categoryId == right.categoryId && left.active == right.active);
        });
}

}  // namespace zeq
