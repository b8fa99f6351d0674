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
    invalidTaxProductCode,
    duplicateBarcode,
    requiredComponent,
    invalidComponent,
    usedInComposite,
    duplicateSku,
    /// Only a preview keeps goods made of other goods.
    compositeUnavailable,
    /// Not exactly one tax besides that of the city.
    taxesNotStorable,
};

/// An item while a person edits it. Figures stand beside it as they are typed; they count in place of the
/// item's own.
struct ItemDraft : Product {
    struct Component {
        QString productId;
        QString quantity;
        bool operator==(const Component&) const = default;
    };

    ItemDraft() = default;
    explicit ItemDraft(const Product& product);

    QString typedPrice;
    QString typedCost;
    QString typedDuration;
    /// Of a bundle.
    std::vector<Component> typedComponents;
    /// Counts without a category id: found by its name or made.
    QString newCategoryName;
    /// Chosen for a new item; empty: its barcode or category decides.
    QString classificationCode;
    /// Counts where it bears no VAT.
    QString taxProductCode;
};

/// The product that the draft describes, or the first thing that is wrong with it.
std::variant<Product, ItemValidationError> checkItem(const ItemDraft& draft, const ProductList& products,
                                                     bool keepsBundles = false);

/// Of what somebody scanned or searched for in vain: "Pepsi" is a name.
bool isProductCode(const QString& text);
/// Its barcodes without blanks and repeats.
QStringList codesOf(const ItemDraft& draft);
/// The first barcode that is taken, by another one of the item or by another product; -1: none.
int takenBarcode(const ItemDraft& draft, const ProductList& products);

/// What one bundle costs; none: something in it has no cost.
std::optional<Tugriks> costOfComponents(const std::vector<ProductComponent>& components,
                                        const ProductList& products);
/// A bundle's follows the costs of its parts.
std::optional<Tugriks> presentCost(const Product& product, const ProductList& products);
/// As far as the quantities read; none: one doesn't.
std::optional<std::vector<ProductComponent>> parseComponents(const std::vector<ItemDraft::Component>& typed,
                                                             const ProductList& products);
/// Whether some bundle needs the product.
bool isInBundle(const QString& productId, const ProductList& products);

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
