/*
 * Chooses the tax for a new product: the default one, unless that is VAT and the shop pays none or
 * its active goods bear only other taxes; then the most used of the others that can stand alone.
 */
#include "app/catalog/new_item_tax.h"

#include "app/catalog/item_draft.h"

namespace zeq {

namespace {

bool isVat(const TaxCategory& tax) {
    return tax.code.toUpper() == u"VAT";
}

bool mayStandAlone(const TaxCategory& tax) {
    return tax.active && !isVat(tax) && tax.code.toUpper() != u"CITY";
}

/// How many products bear it. A shop that pays no VAT names that first.
auto fitness(const TaxCategory& tax, const QHash<QString, int>& uses) {
    const QString code = tax.code.toUpper();
    // The count weighs first: (3, false) beats (1, true). The code decides only between equal
    // counts, such as the zeros of a shop without products.
    return std::pair(uses.value(tax.id), code == u"NOT_VAT" || code == u"NO_VAT");
}

}  // namespace

QString newItemTax(const std::vector<TaxCategory>& taxes, const ProductList& products,
                   std::optional<bool> paysVat) {
    const QString usual = defaultTaxCategoryId(taxes);
    const auto found = std::ranges::find(taxes, usual, &TaxCategory::id);
    if (!isVat(*found)) return usual;
    QHash<QString, int> uses;
    for (const Product& product : products) {
        if (!product.active) continue;
        // No answer counts as paying, for an empty optional differs from false.
        if (paysVat != false && product.taxCategoryIds.contains(usual)) return usual;
        for (const QString& id : product.taxCategoryIds)
            ++uses[id];
    }
    if (paysVat != false && uses.isEmpty()) return usual;
    const TaxCategory* best = nullptr;
    for (const TaxCategory& tax : taxes) {
        if (mayStandAlone(tax) && (!best || fitness(tax, uses) > fitness(*best, uses))) best = &tax;
    }
    return best ? best->id : usual;
}

}  // namespace zeq
