#pragma once

#include <QSet>
#include <QString>
#include <vector>

#include "app/catalog/product.h"

namespace zeq {

/// Categories nest this deep at most.
inline constexpr int mostCategoryLevels = 4;

struct CategoryTreeEntry {
    ProductCategory category;
    /// 1 at the top.
    int depth = 1;
    bool operator==(const CategoryTreeEntry&) const = default;
};

/// Each category before those below it, siblings by their place. What hangs on an unknown parent stands at
/// the top.
std::vector<CategoryTreeEntry> flattenCategoryTree(const std::vector<ProductCategory>& categories);

/// The category and all below it.
QSet<QString> categoryAndDescendantIds(const std::vector<ProductCategory>& categories, const QString& id);

}  // namespace zeq
