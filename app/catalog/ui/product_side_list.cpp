/*
 * Picks products by a condition and fills a side list with them. The chosen products are passed on
 * as pointers into the catalogue's list, so that list has to outlive them.
 */
#include "app/catalog/ui/product_side_list.h"

#include "app/core/text.h"

namespace zeq {

/// Who wants to see more looks into the list of items.
static constexpr size_t mostShown = 60;

std::vector<const Product*> productsWhere(const ProductList& products,
                                          const std::function<bool(const Product&)>& passes) {
    std::vector<const Product*> found;
    for (const Product& product : products) {
        if (passes(product)) found.push_back(&product);
    }
    return found;
}

KitSideList* withProducts(KitSideList* list, const std::vector<const Product*>& products) {
    std::vector<SideListItem> items;
    for (const Product* product : products) {
        if (items.size() == mostShown) break;
        items.push_back({.id = product->id,
                         .name = product->name,
                         .subtitle = product->barcodes.value(0, product->sku),
                         .value = formatMoney(product->price)});
    }
    // Counts all products, not the rows: 75 products give 60 rows and the number 75.
    list->setItems(items, groupedDigits(qint64(products.size())));
    return list;
}

QString itemsTitle(const QString& name) {
    return name + u" · бараа"_s;
}

QString itemCountText(qint64 count) {
    return groupedDigits(count) + u" бараа"_s;
}

}  // namespace zeq
