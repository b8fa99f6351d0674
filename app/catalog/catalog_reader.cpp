/*
 * Turns rows of the local mirror tables into the catalogue's own types: categories, tags, discount
 * rules, codes, and the snapshots that classification works from. The readers are free functions
 * that query anew at each call and keep nothing between calls, so a caller that holds a result
 * holds the state of that moment. Row helpers at the top do the conversion, and the larger readers
 * build on the smaller ones.
 */
#include "app/catalog/catalog_reader.h"

#include "app/catalog/product_reader.h"
#include "app/core/json.h"
#include "app/core/text.h"
#include "app/database/rows/catalog.h"

namespace zeq {

namespace {

std::optional<QDate> dayOf(const std::optional<QString>& text) {
    return text ? parseDay(*text) : std::nullopt;
}

// A kind or target that can't be read from its wire text falls back to amount or to all. The kind
// is settled before the value, which depends on it.
DiscountRule ruleFromRow(const MirrorDiscountRuleRow& row) {
    DiscountRule rule;
    rule.id = row.id;
    rule.name = row.name;
    rule.kind = fromWire<DiscountKind>(row.kind).value_or(DiscountKind::amount);
    // One field carries two units. A percent rule with 1500 basis points gets 1500, meaning 15 %;
    // an amount rule gets its minor units. If the column that belongs to the kind is null, the
    // value is 0.
    rule.value = rule.kind == DiscountKind::percent ? row.percentBp.value_or(BasisPoints()).value
                                                    : row.amountMinor.value_or(0);
    rule.target = fromWire<DiscountTarget>(row.targetType).value_or(DiscountTarget::all);
    rule.targetIds = decodeIdList(row.targetIds);
    rule.precedence = row.precedence;
    rule.exclusive = row.exclusive;
    rule.active = row.active;
    rule.startsOn = dayOf(row.startsOn);
    rule.endsOn = dayOf(row.endsOn);
    return rule;
}

CatalogSnapshot::Category categoryOf(const MirrorProductCategoryRow& row) {
    return {row.id, row.name, row.classificationCode};
}

CatalogSnapshot::Item itemOf(const MirrorProductRow& row) {
    return {row.id,
            row.name,
            row.categoryId,
            row.classificationCode,
            row.taxProductCode,
            row.exciseStampRequired};
}

}  // namespace

// The order runs over the whole table, not within each parent, and archived categories are
// included. Code that groups by parent relies on this order to keep equal places sorted by name.
std::vector<ProductCategory> readCategories(Database& database) {
    std::vector<ProductCategory> categories;
    for (const auto& row :
         database.all<MirrorProductCategoryRow>("ORDER BY sort_order, name COLLATE NAMES")) {
        categories.push_back(
            {row.id, row.name, row.description.value_or(QString()), row.parentId, row.sortOrder, row.active});
    }
    return categories;
}

QHash<QString, QString> readCategoryCodes(Database& database) {
    QHash<QString, QString> codes;
    // In SQL a comparison with NULL isn't true, so this leaves out null codes as well as empty
    // ones.
    Rows rows = database.query(
        "SELECT id, classification_code FROM mirror_product_categories WHERE classification_code <> ''");
    while (rows.next())
        codes.insert(rows.get<QString>(0), rows.get<QString>(1));
    return codes;
}

// Two distinct codes are enough to know that the goods differ, hence the limit. If all active
// goods have A, there is one row and A is returned; with A and B the second row exists and the
// result is empty.
QString readUsualTaxCode(Database& database) {
    Rows rows = database.query(
        "SELECT DISTINCT tax_product_code FROM mirror_products WHERE active AND tax_product_code <> '' "
        "LIMIT 2");
    if (!rows.next()) return {};
    // Read before the next step, which moves on to another row.
    const QString code = rows.get<QString>(0);
    return rows.next() ? QString() : code;
}

std::vector<Tag> readTags(Database& database) {
    std::vector<Tag> tags;
    for (const auto& row : database.all<MirrorTagRow>("ORDER BY name COLLATE NAMES"))
        tags.push_back({row.id, row.name});
    return tags;
}

std::vector<DiscountRule> readDiscountRules(Database& database) {
    std::vector<DiscountRule> rules;
    for (const auto& row : database.all<MirrorDiscountRuleRow>("ORDER BY precedence, name COLLATE NAMES"))
        rules.push_back(ruleFromRow(row));
    return rules;
}

ActiveDiscounts readActiveDiscounts(Database& database, QDate day) {
    ActiveDiscounts discounts;
    discounts.rules = readDiscountRules(database);
    std::erase_if(discounts.rules, [&](const DiscountRule& rule) { return !rule.hasBegunBy(day); });
    // The parents are needed only to apply rules, so without a rule the categories aren't read at
    // all.
    if (discounts.rules.empty()) return discounts;
    for (const ProductCategory& category : readCategories(database)) {
        // A category at the top gets no entry.
        if (category.parentId) discounts.categoryParents.insert(category.id, *category.parentId);
    }
    return discounts;
}

CatalogSnapshot readCatalogSnapshot(Database& database, const ProductList& products) {
    CatalogSnapshot snapshot;
    for (const auto& row : database.all<MirrorProductCategoryRow>("ORDER BY name COLLATE NAMES"))
        snapshot.categories.push_back(categoryOf(row));
    // Half-filled items by product id, only for products with a code or the stamp flag. The rest
    // comes from the product list below, which also sets the order.
    QHash<QString, CatalogSnapshot::Item> codes;
    // Names, barcodes and their order are known already.
    Rows rows = database.query(
        "SELECT id, classification_code, tax_product_code, excise_stamp_required FROM mirror_products "
        "WHERE classification_code <> '' OR tax_product_code <> '' OR excise_stamp_required");
    while (rows.next()) {
        codes.insert(rows.get<QString>(0), {.classificationCode = rows.get<std::optional<QString>>(1),
                                            .taxProductCode = rows.get<std::optional<QString>>(2),
                                            .exciseStampRequired = rows.get<bool>(3)});
    }
    snapshot.items.reserve(products.size());
    for (const Product& product : products) {
        // A product that isn't in the hash gets a default item, without codes, so each product of
        // the list has exactly one item.
        CatalogSnapshot::Item& item = snapshot.items.emplace_back(codes.value(product.id));
        item.id = product.id;
        item.name = product.name;
        item.categoryId = product.categoryId;
        // A product without barcodes gets no key in the snapshot's barcodes.
        for (const QString& barcode : product.barcodes)
            snapshot.barcodes[product.id] << barcode.trimmed();
    }
    return snapshot;
}

CatalogSnapshot readCatalogSnapshot(Database& database, const QStringList& productIds) {
    CatalogSnapshot snapshot;
    QSet<QString> categories;
    // The set drops ids given twice, and with them the order of the list. Ids that aren't in the
    // mirror are passed over.
    for (const QString& id : QSet<QString>(productIds.begin(), productIds.end())) {
        const auto row = database.find<MirrorProductRow>(id);
        if (!row) continue;
        snapshot.items.push_back(itemOf(*row));
        for (const MirrorBarcodeRow& barcode : barcodeRows(database, id))
            snapshot.barcodes[id].push_back(barcode.code.trimmed());
        // Collected first, so that a category shared by several products is read and listed once.
        if (row->categoryId) categories.insert(*row->categoryId);
    }
    for (const QString& id : categories) {
        if (const auto row = database.find<MirrorProductCategoryRow>(id))
            snapshot.categories.push_back(categoryOf(*row));
    }
    return snapshot;
}

}  // namespace zeq
