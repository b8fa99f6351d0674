/*
 * Sorts the products on offer onto shelves, one for each active category without a parent, and one
 * more for products whose shelf doesn't show. shelfOf() finds a product's shelf, and in() and
 * filled() both build on it, so a tile and its contents agree. The functions at the end take
 * products, categories and service charge from the host and watch the same sources for changes.
 */
#include "app/sale/item_shelves.h"

#include <QSet>
#include <algorithm>

#include "app/admin/branch.h"
#include "app/core/literals.h"

namespace zeq {

/// No category has this id.
static const QString others = u"others"_s;

/// The branch's service for its charge, as long as it costs nothing: one that has a price is sold, too.
static QString chargeOf(const Host& host, const ProductList& products) {
    // Without a branch there are no policies to ask for, and no product is held back.
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    if (branch.isEmpty()) return {};
    const auto& id = host.answer(BranchPoliciesQuery{{}, branch})->serviceChargeProductId;
    const Product* charge = id ? products.find(*id) : nullptr;
    return charge && charge->price.isZero() ? charge->id : QString();
}

ItemShelves::ItemShelves(ProductList products, const std::vector<ProductCategory>& categories, QString charge)
    : products_(std::move(products)), tops_(topCategories(categories)), charge_(std::move(charge)) {
    for (const ProductCategory& category : categories) {
        if (!category.parentId && category.active) categories_.push_back(category);
    }
    // Being stable, the sort leaves categories with the same sortOrder in the order in which they
    // came.
    std::ranges::stable_sort(categories_, {}, &ProductCategory::sortOrder);
}

QString ItemShelves::shelfOf(const Product& product) const {
    // A category that tops_ doesn't know stands for itself; its products then land under "others",
    // unless it is shown.
    return product.categoryId ? tops_.value(*product.categoryId, *product.categoryId) : QString();
}

std::vector<const Product*> ItemShelves::in(const QString& categoryId) const {
    QSet<QString> shown;
    if (categoryId == others) {
        for (const ProductCategory& category : categories_)
            shown.insert(category.id);
    }
    std::vector<const Product*> items;
    for (const Product& product : products_) {
        if (!isOffered(product)) continue;
        const bool isThere = categoryId == others ? !shown.contains(shelfOf(product))
                                                  : categoryId.isEmpty() || shelfOf(product) == categoryId;
        if (isThere) items.push_back(&product);
    }
    return items;
}

std::vector<ProductCategory> ItemShelves::filled() const {
    QSet<QString> used;
    for (const Product& product : products_) {
        if (isOffered(product)) used.insert(shelfOf(product));
    }
    std::vector<ProductCategory> filled = categories_;
    // Taking out the ids that were matched leaves those without a shelf. With products under "a",
    // "x" and the empty id, and categories "a" and "b", "b" goes, and "x" and the empty id remain
    // to call for "others". If no category has goods, the result is empty, even when such products
    // exist.
    std::erase_if(filled, [&](const ProductCategory& category) { return !used.remove(category.id); });
    if (!filled.empty() && !used.isEmpty()) filled.push_back({.id = others, .name = u"Ангилалгүй"_s});
    return filled;
}

ItemShelves shelvesOf(const Host& host) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    return {products, *host.answer(CatalogCategoriesQuery{}), chargeOf(host, products)};
}

void watchShelves(Refresh& refresh, const Host& host) {
    refresh.watch(host.answer(CatalogProductsQuery{}));
    refresh.watch(host.answer(CatalogCategoriesQuery{}));
    refresh.watch(host.answer(CurrentBranchQuery{}));
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    if (!branch.isEmpty()) refresh.watch(host.answer(BranchPoliciesQuery{{}, branch}));
}

}  // namespace zeq
