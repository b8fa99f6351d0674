#pragma once

#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/item_unit.h"
#include "app/core/json.h"
#include "app/core/values.h"

namespace zeq {

/// The till sells goods and services. Composites are only read, in stored orders.
enum class ItemKind { good, service, composite };
template <>
std::span<const Name<ItemKind>> namesOf<ItemKind>();

/// A piece when no unit has the code.
ItemUnit unitFromCode(const QString& code);

/// What one unit of a composite takes of another product.
struct ProductComponent {
    QString productId;
    Thousandths quantity;
    bool operator==(const ProductComponent&) const = default;
};

struct Product {
    /// Empty: not saved yet.
    QString id;
    QString sku;
    QString name;
    QString description;
    ItemKind kind = ItemKind::good;
    ItemUnit unit = ItemUnit::piece;
    std::optional<QString> categoryId;
    std::optional<QString> supplierId;
    QStringList taxCategoryIds;
    Tugriks price;
    std::optional<Tugriks> cost;
    /// The primary one first.
    QStringList barcodes;
    bool trackStock = false;
    /// False: archived.
    bool active = true;
    /// Receipts name it by a classification code of its own.
    bool hasOwnCode = false;
    std::vector<ProductComponent> components;
    QStringList tagIds;
    /// Of services only.
    std::optional<qint64> durationMinutes;
    bool operator==(const Product&) const = default;
};

/// The short form that stored orders keep: barcodes, cost and the like are left out on purpose.
Json productToJson(const Product& product);
/// Throws for a form that isn't one.
Product productFromJson(const Fields& fields);

struct ProductCategory {
    QString id;
    QString name;
    QString description;
    /// None: it stands at the top.
    std::optional<QString> parentId;
    qint64 sortOrder = 0;
    bool active = true;
    bool operator==(const ProductCategory&) const = default;
};

struct Tag {
    QString id;
    QString name;
    bool operator==(const Tag&) const = default;
};

}  // namespace zeq
