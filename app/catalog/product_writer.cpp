#include "app/catalog/product_writer.h"

#include <algorithm>

#include "app/catalog/product_reader.h"
#include "app/catalog/tax_reader.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/server/record_write.h"

namespace zeq {

namespace {

const QString collection = u"/catalog/products"_s;

TouchedRecord record(const QString& id) {
    return {u"product"_s, id};
}

struct ProductTaxes {
    QString main;
    std::optional<QString> city;
};

/// The server keeps one tax and the city's beside it.
ProductTaxes resolveProductTaxes(Database& database, const QStringList& ids) {
    if (ids.isEmpty()) return {};
    const auto codes = readTaxCodes(database, ids);
    QStringList city, others;
    for (const QString& id : ids)
        (codes.value(id) == u"CITY" ? city : others).push_back(id);
    if (others.size() != 1 || city.size() > 1) throw ItemNotStorable(u"taxes"_s);
    return {others[0], city.isEmpty() ? std::nullopt : std::optional(city[0])};
}

MirrorProductRow rowOf(const Product& product, const ProductTaxes& taxes,
                       std::optional<MirrorProductRow> stored) {
    // The server may know a unit under a text of its own: it stays while it means the same.
    const bool keepsUnit = stored && unitFromCode(stored->unit) == product.unit;
    const bool isService = product.kind == ItemKind::service;
    MirrorProductRow row = nextRow(std::move(stored));
    row.id = product.id;
    row.kind = wireText(product.kind);
    row.sku = product.sku.trimmed();
    row.name = product.name;
    row.description = textOrNone(product.description);
    row.categoryId = product.categoryId;
    row.supplierId = product.supplierId;
    row.taxCategoryId = taxes.main;
    if (!keepsUnit) row.unit = wireText(product.unit);
    row.priceAmount = product.price.value;
    row.priceCurrency = u"MNT"_s;
    row.priceExponent = 0;
    row.costAmount = product.cost ? std::optional(product.cost->value) : std::nullopt;
    row.trackStock = product.trackStock && product.kind == ItemKind::good;
    row.active = product.active;
    row.cityTaxCategoryId = taxes.city;
    QStringList tagIds = product.tagIds;
    tagIds.removeDuplicates();
    row.tagIds = jsonText(tagIds);
    row.durationMinutes = isService ? product.durationMinutes : std::nullopt;
    return row;
}

/// The product's codes as they will be: the first is the primary one. Rows of codes that stay are kept.
std::vector<MirrorBarcodeRow> barcodeRowsOf(const Product& product,
                                            const std::vector<MirrorBarcodeRow>& stored) {
    std::vector<MirrorBarcodeRow> rows;
    const auto hasCode = [](const QString& code) {
        return [code](const MirrorBarcodeRow& row) { return row.code == code; };
    };
    for (const QString& typed : product.barcodes) {
        const QString code = typed.trimmed();
        if (code.isEmpty() || std::any_of(rows.begin(), rows.end(), hasCode(code))) continue;
        const auto known = std::find_if(stored.begin(), stored.end(), hasCode(code));
        MirrorBarcodeRow row;
        if (known != stored.end()) {
            row = *known;
        } else {
            // Codes are listed by their time, which is stored in whole seconds.
            row = {newUuidV7(), product.id, code, {}, false, now() + std::chrono::seconds(rows.size()), 0};
        }
        row.isPrimary = rows.empty();
        rows.push_back(std::move(row));
    }
    return rows;
}

Json bodyOf(const MirrorProductRow& row, const Product& product,
            const std::vector<MirrorBarcodeRow>& barcodes) {
    const auto orNull = [](const std::optional<QString>& text) { return text ? Json(*text) : Json(); };
    Json body{{"kind", row.kind},
              {"sku", textOrNull(row.sku)},
              {"name", row.name},
              {"description", orNull(row.description)},
              {"category_id", orNull(row.categoryId)},
              {"supplier_id", orNull(row.supplierId)},
              {"tax_category_id", textOrNull(row.taxCategoryId)},
              {"city_tax_category_id", row.cityTaxCategoryId.value_or(QString())},
              {"unit", row.unit},
              {"price", moneyJson(product.price)},
              {"cost", product.cost ? moneyJson(*product.cost) : Json()},
              {"track_stock", row.trackStock},
              {"image_url", orNull(row.imageUrl)},
              {"active", row.active},
              {"barcodes", Json::array()},
              {"tag_ids", decodeIdList(row.tagIds)}};
    for (const MirrorBarcodeRow& barcode : barcodes)
        body["barcodes"].push_back({{"code", barcode.code}, {"is_primary", barcode.isPrimary}});
    if (product.kind == ItemKind::service)
        body["duration_minutes"] = row.durationMinutes ? Json(*row.durationMinutes) : Json();
    return body;
}

}  // namespace

Product ProductWriter::save(const Product& given) {
    if (given.kind == ItemKind::composite || !given.components.empty()) throw ItemNotStorable(u"composite"_s);
    const ProductTaxes taxes = resolveProductTaxes(database_, given.taxCategoryIds);
    const auto stored = storedRowOf<MirrorProductRow>(database_, record(given.id));
    Product product = given;
    if (!stored) product.id = newUuidV7();
    const auto oldCodes = stored ? barcodeRows(database_, product.id) : std::vector<MirrorBarcodeRow>();
    const MirrorProductRow row = rowOf(product, taxes, stored);
    const auto codes = barcodeRowsOf(product, oldCodes);

    ServerWrite write =
        saveRecord(record(product.id), collection, stored ? std::optional(stored->version) : std::nullopt,
                   bodyOf(row, product, codes));
    // Dropped codes, too: a refusal brings them back. What is named twice counts once.
    for (const auto& rows : {oldCodes, codes}) {
        for (const MirrorBarcodeRow& code : rows)
            write.touched.push_back({u"barcode"_s, code.id});
    }
    api_.write(write, [&] {
        database_.put(row);
        for (const MirrorBarcodeRow& code : oldCodes)
            database_.remove<MirrorBarcodeRow>(code.id);
        for (const MirrorBarcodeRow& code : codes)
            database_.put(code);
    });
    return readProduct(database_, product.id).value();
}

void ProductWriter::deactivate(const QString& id) {
    const auto stored = mirroredRow<MirrorProductRow>(database_, record(id));
    MirrorProductRow row = nextRow<MirrorProductRow>(stored);
    row.active = false;
    api_.write(
        changeRecord(u"PUT"_s, record(id), collection, u"/active"_s, stored.version, Json{{"active", false}}),
        [&] { database_.put(row); });
}

void ProductWriter::addBarcode(const QString& id, const QString& code) {
    const bool isPrimary = barcodeRows(database_, id).empty();
    const MirrorBarcodeRow row{newUuidV7(), id, code, {}, isPrimary, now(), 0};
    api_.write({.method = u"POST"_s,
                .path = collection + u'/' + pathSegment(id) + u"/barcodes"_s,
                .body = Json{{"code", code}, {"is_primary", isPrimary}},
                .touched = {record(id), {u"barcode"_s, row.id}}},
               [&] { database_.put(row); });
}

void ProductWriter::setClassification(const QString& id, const Classification& change) {
    const auto stored = mirroredRow<MirrorProductRow>(database_, record(id));
    MirrorProductRow row = nextRow<MirrorProductRow>(stored);
    if (change.code) row.classificationCode = textOrNone(*change.code);
    if (change.taxProductCode) row.taxProductCode = textOrNone(*change.taxProductCode);
    Json body{{"classification_code", row.classificationCode.value_or(QString())},
              {"tax_product_code", row.taxProductCode.value_or(QString())}};
    if (change.exciseStampRequired) {
        row.exciseStampRequired = *change.exciseStampRequired;
        body["excise_stamp"] = *change.exciseStampRequired;
    }
    api_.write(
        changeRecord(u"PUT"_s, record(id), collection, u"/classification"_s, stored.version, std::move(body)),
        [&] { database_.put(row); });
}

}  // namespace zeq
