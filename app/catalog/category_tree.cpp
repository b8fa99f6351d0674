#include "app/catalog/category_tree.h"

#include <QHash>
#include <algorithm>

namespace zeq {

namespace {

/// By their parents; those at the top under the empty text.
using Siblings = QHash<QString, std::vector<const ProductCategory*>>;

void addBelow(const Siblings& siblings, const QString& parent, int depth,
              std::vector<CategoryTreeEntry>& entries) {
    const auto found = siblings.constFind(parent);
    if (found == siblings.cend()) return;
    for (const ProductCategory* category : *found) {
        entries.push_back({*category, depth});
        addBelow(siblings, category->id, depth + 1, entries);
    }
}

}  // namespace

std::vector<CategoryTreeEntry> flattenCategoryTree(const std::vector<ProductCategory>& categories) {
    Siblings siblings;
    for (const ProductCategory& category : categories)
        siblings[category.parentId.value_or(QString())].push_back(&category);
    const auto isBefore = [](const ProductCategory* a, const ProductCategory* b) {
        return a->sortOrder < b->sortOrder;
    };
    for (auto& group : siblings)
        std::stable_sort(group.begin(), group.end(), isBefore);
    std::vector<CategoryTreeEntry> entries;
    addBelow(siblings, {}, 1, entries);
    return entries;
}

QSet<QString> categoryAndDescendantIds(const std::vector<ProductCategory>& categories, const QString& id) {
    QSet<QString> ids{id};
    for (qsizetype before = 0; before != ids.size();) {
        before = ids.size();
        for (const ProductCategory& category : categories) {
            if (category.parentId && ids.contains(*category.parentId)) ids.insert(category.id);
        }
    }
    return ids;
}

}  // namespace zeq
