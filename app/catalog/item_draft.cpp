/*
 * Turns what a person typed for an item into a product, or names the first fault in it.
 * `checkItem` leads the way: it copies the draft, reads the typed figures in place of the copied
 * ones, has `takeComponents` fill in a bundle, and at the end lets `findTaken` look for codes that
 * other products hold. The parsers and finders that it uses can also be called alone. The product
 * list is only read here, never changed.
 */
#include "app/catalog/item_draft.h"

#include <algorithm>

#include "app/catalog/classification.h"
#include "app/core/text.h"

namespace zeq {

namespace {

/// Without empty texts and repeats, in their order.
QStringList distinct(const QStringList& texts) {
    QStringList result = texts;
    result.removeAll(QString());
    result.removeDuplicates();
    return result;
}

std::optional<ItemValidationError> findTaken(const Product& item, const ProductList& products) {
    // As a scan finds them: a barcode mustn't be another product's own code, either.
    const auto isTaken = [&](const QString& code) {
        // An item being edited may be in the list itself, so its own id doesn't count. A code
        // shared with any other product does.
        return std::ranges::any_of(products.withCode(code),
                                   [&item](const Product* other) { return other->id != item.id; });
    };
    if (!item.sku.isEmpty() && isTaken(item.sku)) return ItemValidationError::duplicateSku;
    if (std::ranges::any_of(item.barcodes, isTaken)) return ItemValidationError::duplicateBarcode;
    return {};
}

/// A bundle costs what is in it, and holds no other one.
std::optional<ItemValidationError> takeComponents(Product& item, const ItemDraft& draft,
                                                  const ProductList& products) {
    if (draft.typedComponents.empty()) return ItemValidationError::requiredComponent;
    auto components = parseComponents(draft.typedComponents, products);
    if (!components) return ItemValidationError::invalidComponent;
    // The list starts with the bundle's own id, so one that holds itself is refused just like one
    // that names a part twice.
    QStringList seen{draft.id};
    for (const ProductComponent& component : *components) {
        const Product* product = products.find(component.productId);
        if (!product || product->kind == ItemKind::composite || seen.contains(component.productId))
            return ItemValidationError::invalidComponent;
        seen << component.productId;
    }
    // The other half of the ban on nested bundles: what is already part of a bundle can't become
    // one. Thus the cost of a bundle never depends on that of another.
    if (isInBundle(draft.id, products)) return ItemValidationError::usedInComposite;
    item.components = std::move(*components);
    // Replaces the typed cost, and is none if some part has no cost.
    item.cost = costOfComponents(item.components, products);
    return {};
}

}  // namespace

// The base is copied before the other members are made, so `price`, `cost` and `durationMinutes`
// already hold the product's figures here.
ItemDraft::ItemDraft(const Product& product)
    : Product(product),
      typedPrice(groupedDigits(price.value)),
      typedCost(cost ? groupedDigits(cost->value) : QString()),
      typedDuration(durationMinutes ? QString::number(*durationMinutes) : QString()) {
    for (const ProductComponent& component : components)
        typedComponents.push_back({component.productId, formatThousandths(component.quantity)});
    // There is always a row to type into.
    if (barcodes.isEmpty()) barcodes = QStringList{QString()};
}

// Visible ASCII signs without blanks, at least one of them a digit: "AB-12" passes, "Cola 2"
// doesn't.
bool isProductCode(const QString& text) {
    static const QRegularExpression form(u"[!-~]*[0-9][!-~]*"_s);
    return matchesWhole(form, text);
}

QStringList codesOf(const ItemDraft& draft) {
    QStringList codes;
    for (const QString& typed : draft.barcodes)
        codes << typed.trimmed();
    return distinct(codes);
}

int takenBarcode(const ItemDraft& draft, const ProductList& products) {
    const auto isOther = [&](const Product* product) { return product->id != draft.id; };
    QStringList seen;
    // Counts the rows as they stand in the draft, blank ones included. With "111", "" and "111",
    // and no other product using that code, the result is 2.
    for (int place = 0; place < draft.barcodes.size(); ++place) {
        const QString code = draft.barcodes[place].trimmed();
        if (code.isEmpty()) continue;
        if (seen.contains(code) || std::ranges::any_of(products.withCode(code), isOther)) return place;
        seen << code;
    }
    return -1;
}

std::optional<Tugriks> costOfComponents(const std::vector<ProductComponent>& components,
                                        const ProductList& products) {
    // Without parts the cost is unknown, not zero.
    if (components.empty()) return {};
    std::optional<qint64> sum = 0;
    for (const ProductComponent& component : components) {
        const Product* product = products.find(component.productId);
        const auto cost =
            product && product->cost ? priceOf(*product->cost, component.quantity) : std::nullopt;
        if (cost) sum = checkedAdd(*sum, cost->value);
        // A missing product, a part without a cost or a sum that overflows leaves the whole
        // without a cost; a partial sum would look like a real one. It also keeps `sum` filled for
        // the next round.
        if (!cost || !sum) return {};
    }
    return Tugriks(*sum);
}

std::optional<Tugriks> presentCost(const Product& product, const ProductList& products) {
    return product.kind == ItemKind::composite ? costOfComponents(product.components, products)
                                               : product.cost;
}

std::optional<std::vector<ProductComponent>> parseComponents(const std::vector<ItemDraft::Component>& typed,
                                                             const ProductList& products) {
    std::vector<ProductComponent> components;
    for (const ItemDraft::Component& each : typed) {
        const Product* product = products.find(each.productId);
        // An unknown product is read as if it were counted in pieces; `takeComponents` refuses it
        // afterwards.
        const auto quantity =
            parseQuantityThousandths(each.quantity, product ? product->unit : ItemUnit::piece);
        if (!quantity || *quantity < Thousandths(1)) return {};
        components.push_back({each.productId, *quantity});
    }
    return components;
}

bool isInBundle(const QString& productId, const ProductList& products) {
    // An item not saved yet has an empty id, which is never looked for.
    return !productId.isEmpty() && std::ranges::any_of(products, [&](const Product& product) {
        return std::ranges::any_of(product.components, [&](const ProductComponent& component) {
            return component.productId == productId;
        });
    });
}

std::variant<Product, ItemValidationError> checkItem(const ItemDraft& draft, const ProductList& products,
                                                     bool keepsBundles) {
    using enum ItemValidationError;
    if (draft.kind == ItemKind::composite && !keepsBundles) return compositeUnavailable;
    // Copies only the Product part of the draft; the typed texts stay behind and are read one by
    // one below.
    Product item = draft;
    item.name = draft.name.trimmed();
    if (item.name.isEmpty()) return requiredName;
    // Cleared for every kind, so that an item which is no longer a service doesn't keep its old
    // duration.
    item.durationMinutes.reset();
    if (draft.kind == ItemKind::service) {
        const ServiceDuration duration = parseServiceDurationMinutes(draft.typedDuration);
        if (!duration.valid) return invalidDuration;
        item.durationMinutes = duration.minutes;
    }
    item.taxCategoryIds = distinct(draft.taxCategoryIds);
    if (item.taxCategoryIds.isEmpty()) return requiredTax;
    const auto price = parseWholeAmount(draft.typedPrice);
    if (!price) return invalidPrice;
    item.price = *price;
    item.cost = parseWholeAmount(draft.typedCost);
    // An empty text means that the cost isn't known; a text that doesn't read is a fault.
    if (!item.cost && !draft.typedCost.trimmed().isEmpty()) return invalidCost;
    item.barcodes = codesOf(draft);
    const auto isBlank = [](const QString& code) { return code.trimmed().isEmpty(); };
    // Fewer codes than filled rows means a repeat: "111", " " and "111" give one code, against 3 -
    // 1 = 2 filled rows.
    if (item.barcodes.size() < draft.barcodes.size() - std::ranges::count_if(draft.barcodes, isBlank))
        return duplicateBarcode;
    // The copied parts go in any case, so an item that is no longer a bundle keeps none.
    item.components.clear();
    if (draft.kind == ItemKind::composite) {
        if (const auto error = takeComponents(item, draft, products)) return *error;
    }
    item.sku = draft.sku.trimmed();
    item.description = draft.description.trimmed();
    item.tagIds = distinct(draft.tagIds);
    item.trackStock = draft.trackStock && draft.kind == ItemKind::good;
    // Has to follow the trimming of the own code and the barcodes, since it compares them as they
    // will be stored.
    if (const auto taken = findTaken(item, products)) return *taken;
    return item;
}

// "12,500 ₮" gives 12500; an empty text, a minus or a decimal point gives none. Fifteen digits fit
// into 64 bits, so the conversion can't overflow.
std::optional<Tugriks> parseWholeAmount(const QString& text) {
    static const QRegularExpression form(u"[0-9]{1,15}"_s);
    QString digits = text;
    // QString's own idea of white space: people paste amounts with no-break spaces.
    digits.removeIf([](QChar sign) { return sign.isSpace() || sign == u',' || sign == u'₮'; });
    if (!matchesWhole(form, digits)) return {};
    return Tugriks(digits.toLongLong());
}

ServiceDuration parseServiceDurationMinutes(const QString& text) {
    const QString digits = text.trimmed();
    // Valid but without minutes, unlike a text that doesn't read.
    if (digits.isEmpty()) return {};
    bool isNumber = false;
    const qint64 minutes = digits.toLongLong(&isNumber);
    // Both ends count: 5 and 1440 pass, 4 and 1441 don't.
    if (!isNumber || minutes < 5 || minutes > 24 * 60) return {false, {}};
    return {true, minutes};
}

QString defaultTaxCategoryId(const std::vector<TaxCategory>& taxes) {
    const auto isVat = [](const TaxCategory& tax) { return tax.active && tax.code.toUpper() == u"VAT"; };
    const auto isOther = [](const TaxCategory& tax) { return tax.code.toUpper() != u"CITY"; };
    const auto isUsed = [&](const TaxCategory& tax) { return tax.active && isOther(tax); };
    // Goes from the best choice to the worst: an active VAT, then any active tax but the city's,
    // then one that isn't active, and at last whatever stands first.
    auto found = std::find_if(taxes.begin(), taxes.end(), isVat);
    if (found == taxes.end()) found = std::find_if(taxes.begin(), taxes.end(), isUsed);
    if (found == taxes.end()) found = std::find_if(taxes.begin(), taxes.end(), isOther);
    return found == taxes.end() ? taxes.front().id : found->id;
}

}  // namespace zeq
