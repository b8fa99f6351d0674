/*
 * Builds the index by which goods are found and renews it while somebody watches. Each change of
 * the products or categories leads to `renew`, which goes on only if something indexed differs. A
 * short list is indexed on the spot, a long one on a worker by `makeBeside`; `isOld_` marks data
 * that no run has taken up yet. The new index then replaces the last one, and `tellChanged`
 * follows.
 */
#include "app/catalog/goods_index.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/core/workers.h"

namespace zeq {

QHash<QString, QString> topCategories(const std::vector<ProductCategory>& categories) {
    // Damaged data may hold a loop.
    constexpr int mostLevels = 8;
    // All parents are gathered before the climb, so the categories may come in any order. One
    // without a parent is its own top.
    QHash<QString, QString> parents, tops;
    for (const ProductCategory& category : categories) {
        if (category.parentId) parents.insert(category.id, *category.parentId);
    }
    for (const ProductCategory& category : categories) {
        QString top = category.id;
        // If A lies under B and B under A, the climb from A stops after eight steps, back at A,
        // instead of running for ever.
        for (int level = 0; level < mostLevels && parents.contains(top); ++level)
            top = parents.value(top);
        tops.insert(category.id, top);
    }
    return tops;
}

GoodsIndex::GoodsIndex(const Live<ProductList>& products,
                       const Live<std::vector<ProductCategory>>& categories)
    : products_(products), categories_(categories) {}

void GoodsIndex::firstWatcherCame() const {
    watches_.push_back(products_.watch([this] { renew(); }));
    watches_.push_back(categories_.watch([this] { renew(); }));
    // Nothing was watched until now, so changes from before have to be caught up with.
    renew();
}

// A price has no place in it.
bool GoodsIndex::areIndexedAlike(const Goods& one, const Goods& other) {
    const auto isAlike = [](const Product& left, const Product& right) {
        return &left == &right || (left.id == right.id && left.name == right.name && left.sku == right.sku &&
                                   left.barcodes == right.barcodes && left.categoryId == right.categoryId &&
                                   left.active == right.active);
    };
    return one.tops == other.tops && std::ranges::equal(one.products, other.products, isAlike);
}

std::shared_ptr<const ItemIndex> GoodsIndex::indexOf(const Goods& goods) {
    std::vector<IndexedItem> items;
    items.reserve(goods.products.size());
    for (const Product& product : goods.products) {
        // A category that `tops` doesn't know serves as its own colour key; without a category the
        // key is empty.
        const QString category = product.categoryId.value_or(QString());
        items.push_back({.id = product.id,
                         .name = product.name,
                         .code = product.sku,
                         .barcodes = product.barcodes,
                         .colourKey = goods.tops.value(category, category),
                         .offered = product.active});
    }
    if (items.size() < manyProducts) return std::make_shared<const ItemIndex>(std::move(items));
    return freedOnWorker(std::make_unique<const ItemIndex>(std::move(items)));
}

void GoodsIndex::renew() const {
    Goods goods{*products_, topCategories(*categories_)};
    const bool isAlike = areIndexedAlike(goods, goods_);
    // Taken in any case: what both share is the same without a look at it.
    goods_ = std::move(goods);
    if (isAlike) return;
    isOld_ = true;
    // The running flow finds `isOld_` set when its worker is done and goes round again, so a
    // second one isn't needed.
    if (flows_.anyRunning()) return;
    if (goods_.products.size() >= manyProducts) return flows_.start(makeBeside(), u"index the goods"_s);
    isOld_ = false;
    index_ = indexOf(goods_);
    tellChanged();
}

// It is never called off: what the worker brings has to be freed by the worker, too.
Task<> GoodsIndex::makeBeside() const {
    // The mark is cleared before the goods are copied: a change during the work sets it again and
    // brings another round.
    while (std::exchange(isOld_, false)) {
        // The worker gets its own copy, as `renew` may replace `goods_` in the meantime.
        auto work = [goods = goods_] { return indexOf(goods); };
        isBeingMade_ = true;
        index_ = co_await onWorker(std::move(work));
        // If the goods changed meanwhile, this index is shown all the same, but the next one is
        // already due.
        isBeingMade_ = isOld_;
        tellChanged();
    }
}

}  // namespace zeq
