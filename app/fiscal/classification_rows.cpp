/*
 * Works out which classification code applies to each category and product, and where it comes
 * from. Both ways of reading fill a ClassificationRow and leave the choice to takeFirstCode:
 * classificationRows for a whole catalogue, with the codes of barcodes and categories in maps, and
 * readItemClassification for one product as an editor has it. readClassificationRows feeds the
 * first from the database and then marks the products that bear no VAT and lack a tax product
 * code.
 */
#include "app/fiscal/classification_rows.h"

#include "app/catalog/catalog_reader.h"
#include "app/database/rows/catalog.h"
#include "app/fiscal/goods_vat.h"

namespace zeq {

namespace {

using Source = ClassificationSource;

// A code of nothing but spaces becomes empty, so a test for emptiness is enough from here on.
QString given(const std::optional<QString>& code) {
    return code.value_or(QString()).trimmed();
}

// The order of the barcodes decides: the first one with a code wins. An unknown barcode and one
// with an empty code are both passed over.
QString codeOfBarcodes(const QStringList& barcodes, const QHash<QString, QString>& codes) {
    for (const QString& barcode : barcodes) {
        if (const QString code = codes.value(barcode); !code.isEmpty()) return code;
    }
    return {};
}

/// The one that applies: the product's own before that of a barcode, and its category's last.
void takeFirstCode(ClassificationRow& row, const QString& ofBarcode, const QString& ofCategory) {
    const std::pair<Source, QString> ways[] = {
        {Source::own, row.ownCode}, {Source::barcodeTable, ofBarcode}, {Source::category, ofCategory}};
    // With no own code, A from a barcode and B from the category, the row gets A and barcodeTable.
    // If all three are empty it keeps its defaults: no code, source none.
    for (const auto& [source, code] : ways) {
        if (code.isEmpty()) continue;
        row.code = code;
        row.source = source;
        return;
    }
}

}  // namespace

std::vector<ClassificationRow> classificationRows(const CatalogSnapshot& catalog,
                                                  const QHash<QString, QString>& barcodeCodes) {
    std::vector<ClassificationRow> rows;
    rows.reserve(catalog.categories.size() + catalog.items.size());
    // Filled by the first loop and read by the second, so the categories have to come first.
    QHash<QString, QString> categoryCodes;
    for (const auto& category : catalog.categories) {
        const QString code = given(category.classificationCode);
        categoryCodes.insert(category.id, code);
        // A category has no other source, so its own code is also the one that applies.
        rows.push_back({ClassificationRowKind::category, category.id, category.name, code, code,
                        code.isEmpty() ? Source::none : Source::own});
    }
    for (const auto& item : catalog.items) {
        // lacksTaxProductCode stays false here; readClassificationRows sets it afterwards.
        ClassificationRow row{ClassificationRowKind::item, item.id, item.name};
        row.ownCode = given(item.classificationCode);
        row.categoryId = item.categoryId;
        row.barcodes = catalog.barcodes.value(item.id);
        row.taxProductCode = given(item.taxProductCode);
        row.exciseStampRequired = item.exciseStampRequired;
        takeFirstCode(row, codeOfBarcodes(row.barcodes, barcodeCodes),
                      categoryCodes.value(item.categoryId.value_or(QString())));
        rows.push_back(std::move(row));
    }
    return rows;
}

// An id that isn't stored leaves name and own code empty, yet the barcodes and the category can
// still give a code, so this works for a new product too.
ClassificationRow readItemClassification(Database& database, const ItemClassificationQuery& query) {
    ClassificationRow row{.kind = ClassificationRowKind::item, .id = query.productId};
    if (const auto product = database.find<MirrorProductRow>(query.productId)) {
        row.name = product->name;
        row.ownCode = given(product->classificationCode);
        row.taxProductCode = given(product->taxProductCode);
        row.exciseStampRequired = product->exciseStampRequired;
    }
    // Taken from the query, not from the stored product, so the answer shows what an unsaved
    // change would lead to.
    row.categoryId = query.categoryId;
    row.barcodes = query.barcodes;
    QHash<QString, QString> codes;
    // A barcode without a row and one whose code is null both end up as an empty text, which
    // codeOfBarcodes passes over.
    for (const QString& barcode : query.barcodes)
        codes.insert(barcode, database
                                  .value<QString>("SELECT trim(COALESCE(code, '')) FROM fiscal_barcode_codes "
                                                  "WHERE barcode = ?",
                                                  barcode)
                                  .value_or(QString()));
    const auto category = database.find<MirrorProductCategoryRow>(query.categoryId.value_or(QString()));
    takeFirstCode(row, codeOfBarcodes(query.barcodes, codes),
                  category ? given(category->classificationCode) : QString());
    return row;
}

ClassificationRows readClassificationRows(Database& database, const ProductList& products) {
    QHash<QString, QString> codes;
    Rows rows = database.query(
        "SELECT barcode, trim(code) FROM fiscal_barcode_codes WHERE trim(COALESCE(code, '')) <> ''");
    while (rows.next())
        codes.insert(rows.get<QString>(0), rows.get<QString>(1));
    auto all = classificationRows(readCatalogSnapshot(database, products), codes);
    GoodsVat vat(database);
    for (ClassificationRow& row : all) {
        // The VAT is looked up only where no tax product code is given. Category rows come through
        // here too and stay unmarked as long as no product has their id.
        const Product* product = row.taxProductCode.isEmpty() ? products.find(row.id) : nullptr;
        row.lacksTaxProductCode = product && vat.isFree(*product);
    }
    return std::make_shared<const std::vector<ClassificationRow>>(std::move(all));
}

}  // namespace zeq
