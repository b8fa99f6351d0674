#include "app/sale/ui/sale_index.h"

namespace zeq {

std::shared_ptr<const ItemIndex> saleIndex(const ItemShelves& shelves, const QSet<QString>& without) {
    std::vector<IndexedItem> items;
    items.reserve(shelves.products().size());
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

}  // namespace zeq
