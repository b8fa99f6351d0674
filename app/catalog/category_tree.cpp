/*
 * Puts a flat list of categories in tree order and finds what lies below one of them. Tree does
 * its work while it is constructed: it groups the categories by parent, sorts each group and walks
 * down from the top, filling the entries. Both ways end even if parents form a loop, since a
 * category counts only once.
 */
#include "app/catalog/category_tree.h"

#include <QHash>
#include <QSet>
#include <algorithm>

namespace zeq {

namespace {

class Tree {
  public:
    explicit Tree(const std::vector<ProductCategory>& categories) {
        QSet<QString> known;
        for (const ProductCategory& category : categories)
            known.insert(category.id);
        for (const ProductCategory& category : categories) {
            const QString parent = category.parentId.value_or(QString());
            // Categories with no parent or an unknown one share the empty key, where the walk
            // starts.
            siblings_[known.contains(parent) ? parent : QString()].push_back(&category);
        }
        for (auto& group : siblings_)
            std::ranges::stable_sort(group, {}, &ProductCategory::sortOrder);
        // Must run before the loop below, which then adds only what the top doesn't lead to. If A
        // and B are each other's parent, A comes at depth 1 and B at 2.
        addBelow({}, 1);
        // Two tills can put two categories under each other. Whoever parts them must see them.
        for (const ProductCategory& category : categories)
            add(category, 1);
    }
    std::vector<CategoryTreeEntry> entries;

  private:
    void addBelow(const QString& parent, int depth) {
        for (const ProductCategory* category : siblings_.value(parent))
            add(*category, depth);
    }
    void add(const ProductCategory& category, int depth) {
        if (reached_.contains(category.id)) return;
        // Marked before going down, so a loop stops when it comes back here.
        reached_.insert(category.id);
        entries.push_back({category, depth});
        addBelow(category.id, depth + 1);
    }

    /// By their parents; those at the top under the empty text.
    QHash<QString, std::vector<const ProductCategory*>> siblings_;
    QSet<QString> reached_;
};

}  // namespace

std::vector<CategoryTreeEntry> flattenCategoryTree(const std::vector<ProductCategory>& categories) {
    return Tree(categories).entries;
}

QSet<QString> categoryAndDescendantIds(const std::vector<ProductCategory>& categories, const QString& id) {
    QSet<QString> ids{id};
    // Repeats until a pass adds nothing, so the order of the list doesn't matter. With C under B
    // listed before B under A, the first pass from A finds B, the second C, and the third ends it.
    for (qsizetype before = 0; before != ids.size();) {
        before = ids.size();
        for (const ProductCategory& category : categories) {
            if (category.parentId && ids.contains(*category.parentId)) ids.insert(category.id);
        }
    }
    return ids;
}

}  // namespace zeq
