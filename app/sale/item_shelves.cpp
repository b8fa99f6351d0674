#include "app/sale/item_shelves.h"

#include <QSet>
#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

/// No category has this id.
static const QString others = u"others"_s;

ItemShelves::ItemShelves(ProductList products, const std::vector<ProductCategory>& categories)
    : products_(std::move(products)), tops_(topCategories(categories)) {
    for (const ProductCategory& category : categories) {
        if (!category.parentId && category.active) categories_.push_back(category);
    }
    std::ranges::stable_sort(categories_, {}, &ProductCategory::sortOrder);
}

QString ItemShelves::shelfOf(const Product& product) const {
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
        if (!product.active) continue;
        const bool isThere = categoryId == others ? !shown.contains(shelfOf(product))
                                                  : categoryId.isEmpty() || shelfOf(product) == categoryId;
        if (isThere) items.push_back(&product);
    }
    return items;
}

std::vector<ProductCategory> ItemShelves::filled() const {
    QSet<QString> used;
    for (const Product& product : products_) {
        if (product.active) used.insert(shelfOf(product));
    }
    std::vector<ProductCategory> filled = categories_;
    std::erase_if(filled, [&](const ProductCategory& category) { return !used.remove(category.id); });
    if (!filled.empty() && !used.isEmpty()) filled.push_back({.id = others, .name = u"Бусад"_s});
    return filled;
}

ItemShelves shelvesOf(const Host& host) {
    return {*host.answer(CatalogProductsQuery{}), *host.answer(CatalogCategoriesQuery{})};
}

}  // namespace zeq
