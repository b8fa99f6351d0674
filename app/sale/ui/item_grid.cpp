/*
 * Shows products as tiles and works out their texts only when needed. Painting, part() and the
 * check for changes share the prices cached by priceOf(), which last until the next setItems().
 */
#include "app/sale/ui/item_grid.h"

#include "app/core/literals.h"
#include "app/sale/ui/item_tile.h"

namespace zeq {

ItemGrid::ItemGrid(std::function<void(int)> take) : TileBoard(u"sell-items"_s), take_(std::move(take)) {}

ItemGrid::Item ItemGrid::item(int index) const {
    const Product* product = items_[size_t(index)];
    return {product, shelf_(*product)};
}

void ItemGrid::setItems(std::vector<const Product*> items, TextOf shelf, TextOf price, bool plays) {
    const QStringList before = seenTexts();
    // The length is compared first, so that the range of seen tiles is applied to the new goods
    // only if there are as many as before. Equal texts spare the renewal.
    const bool isAsLong = items.size() == items_.size();
    items_ = std::move(items);
    shelf_ = std::move(shelf);
    price_ = std::move(price);
    // The keys are addresses and the prices come from the old function, so neither may outlast the
    // old goods.
    prices_.clear();
    // The server changes thousands of products, of which a few show.
    if (plays || !isAsLong || seenTexts() != before) renew(plays);
}

QStringList ItemGrid::seenTexts() const {
    QStringList texts;
    const auto [first, end] = seen();
    for (int i = first; i < end; ++i) {
        const Item item = this->item(i);
        texts << item.product->id << item.product->name << item.shelf << priceOf(*item.product);
    }
    return texts;
}

// The reference leads into the hash, and a later insertion can invalidate it.
const QString& ItemGrid::priceOf(const Product& product) const {
    QString& price = prices_[&product];
    if (price.isEmpty()) price = price_(product);
    return price;
}

QString ItemGrid::keyOf(int index) const {
    return u"sell-item-"_s + item(index).product->id;
}

Part ItemGrid::part(int index) const {
    const Product& product = *item(index).product;
    return {.key = keyOf(index), .name = product.name, .value = priceOf(product), .box = tileBox(index)};
}

void ItemGrid::paintTile(Canvas& canvas, int index, QRectF box, double) const {
    const Item item = this->item(index);
    // Goods without a shelf take their colour from the name, as ItemBrowser does for the flying
    // tile.
    const QString& colour = item.shelf.isEmpty() ? item.product->name : item.shelf;
    paintItemTile(canvas, box, {item.product->name, priceOf(*item.product), colour});
}

}  // namespace zeq
