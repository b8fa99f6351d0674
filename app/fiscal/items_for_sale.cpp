/*
 * Counts the active products, those among them that bear VAT, and the taxed ones whose receipt
 * codes are incomplete. The category ids and barcodes that have a code are loaded into sets first,
 * so the pass over the products needs no query for each item.
 */
#include "app/fiscal/items_for_sale.h"

#include <QSet>

#include "app/fiscal/goods_vat.h"

namespace zeq {

namespace {

QSet<QString> textsOf(Rows rows) {
    QSet<QString> texts;
    while (rows.next())
        texts.insert(rows.get<QString>(0));
    return texts;
}

}  // namespace

// The same way to a code as `classificationRows`: the item's own, that of a barcode, that of its category.
ItemsForSale readItemsForSale(Database& database, const ProductList& products) {
    const auto categories = textsOf(database.query(
        "SELECT id FROM mirror_product_categories WHERE TRIM(COALESCE(classification_code, '')) <> ''"));
    const auto barcodes = textsOf(
        database.query("SELECT barcode FROM fiscal_barcode_codes WHERE TRIM(COALESCE(code, '')) <> ''"));
    const auto hasCode = [&](const Product& item) {
        return item.hasOwnCode || (item.categoryId && categories.contains(*item.categoryId)) ||
               std::ranges::any_of(item.barcodes,
                                   [&](const QString& barcode) { return barcodes.contains(barcode); });
    };
    // Most shops have no such goods.
    std::optional<QSet<QString>> taxCodes;
    // The query waits for the first VAT-free item that has a classification code, and its result
    // serves the rest of the pass.
    const auto hasTaxCode = [&](const Product& item) {
        if (!taxCodes)
            taxCodes = textsOf(database.query(
                "SELECT id FROM mirror_products WHERE TRIM(COALESCE(tax_product_code, '')) <> ''"));
        return taxCodes->contains(item.id);
    };
    GoodsVat vat(database);
    ItemsForSale items;
    for (const Product& item : products) {
        if (!item.active) continue;
        ++items.all;
        // Items without a tax category count in `all` alone.
        if (item.taxCategoryIds.isEmpty()) continue;
        if (vat.isBorneBy(item)) ++items.withVat;
        // An item that lacks both codes counts once.
        if (!hasCode(item) || (vat.isFree(item) && !hasTaxCode(item))) ++items.withoutCode;
    }
    return items;
}

}  // namespace zeq
