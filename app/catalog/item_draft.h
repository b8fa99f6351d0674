#pragma once

#include <QString>
#include <QStringList>
#include <optional>
#include <variant>
#include <vector>

#include "app/catalog/product_list.h"
#include "app/catalog/tax.h"

namespace zeq {

/// Why an item can't be saved.
enum class ItemValidationError {
    requiredName,
    invalidDuration,
    requiredTax,
    invalidPrice,
    invalidCost,
    duplicateBarcode,
    duplicateSku,
    /// Goods made of other goods are kept by the back office.
    compositeUnavailable,
    /// Not exactly one tax besides that of the city.
    taxesNotStorable,
};

/// An item as a person has typed it.
struct ItemDraft {
    /// Empty: a new item.
    QString id;
    ItemKind kind = ItemKind::good;
    QString name;
    QString sku;
    QString description;
    ItemUnit unit = ItemUnit::piece;
    std::optional<QString> categoryId;
    /// Counts without a category id: found by its name or made.
    QString newCategoryName = {};
    std::optional<QString> supplierId;
    QStringList taxCategoryIds;
    QString price;
    QString cost;
    QString duration;
    QStringList barcodes;
    QStringList tagIds;
    bool trackStock = false;
    bool active = true;
};

/// The product that the draft describes, or the first thing that is wrong with it.
std::variant<Product, ItemValidationError> checkItem(const ItemDraft& draft, const ProductList& products);

/// Takes blanks, commas and the sign "₮" among up to 15 digits.
std::optional<Tugriks> parseWholeAmount(const QString& text);

struct ServiceDuration {
    bool valid = true;
    std::optional<qint64> minutes;
    bool operator==(const ServiceDuration&) const = default;
};
/// 5 minutes to a day; an empty text is no duration.
ServiceDuration parseServiceDurationMinutes(const QString& text);

/// The tax that a new item gets; the list must hold one.
QString defaultTaxCategoryId(const std::vector<TaxCategory>& taxes);

}  // namespace zeq
