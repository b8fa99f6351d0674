#pragma once

#include <QStringList>
#include <optional>

#include "app/catalog/product.h"

namespace zeq {

/// What is changed in several items at once; none: it stays as it is in each.
struct ItemChange {
    /// The empty text takes it away, as with the supplier.
    std::optional<QString> categoryId;
    std::optional<QString> supplierId;
    std::optional<ItemUnit> unit;
    std::optional<bool> active;
    std::optional<bool> trackStock;
    std::optional<QStringList> taxCategoryIds;
    /// Stands beside the product: `apply` leaves it to whoever stores that.
    std::optional<QString> taxProductCode;
    /// Beside those that each item has.
    std::optional<QString> addedTagId;

    void apply(Product& product) const;
    bool isEmpty() const { return *this == ItemChange(); }
    bool operator==(const ItemChange&) const = default;
};

}  // namespace zeq
