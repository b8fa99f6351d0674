/*
 * Turns a product into a mirror row, barcode rows and a JSON body, and hands each server request
 * to the API client together with the local change that belongs to it. `save` is the main path: it
 * settles the taxes, fills the row, works out the barcodes and then writes either a new product or
 * a change of a stored one. Bundles branch off to `saveBundle`, which touches only local tables.
 * Taxes are settled before a transaction opens, so an item that can't be stored fails before these
 * steps write anything. New barcodes go through `writeBarcode`, one request each.
 */
#include "app/catalog/product_writer.h"

#include <algorithm>

#include "app/catalog/product_reader.h"
#include "app/catalog/tax_reader.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"

namespace zeq {

namespace {

// `main` is empty only for an item without taxes; `city` can't stand without `main`.
struct ProductTaxes {
    QString main;
    std::optional<QString> city;
};

/// The server keeps one tax and the city's beside it.
ProductTaxes resolveProductTaxes(Database& database, const QStringList& ids) {
    // An item without taxes is allowed, though one with only the city's tax is not.
    if (ids.isEmpty()) return {};
    const auto codes = readTaxCodes(database, ids);
    QStringList city, others;
    // `readTaxCodes` gives capitals, so a stored "City" matches as well. An id that it doesn't
    // know has an empty code here and counts among the others.
    for (const QString& id : ids)
        (codes.value(id) == u"CITY" ? city : others).push_back(id);
    // Exactly one other tax and at most one of the city fit. VAT with CITY passes; VAT with
    // VAT_ZERO, or CITY alone, is refused. Ids aren't made unique first, so the same one given
    // twice is refused too.
    if (others.size() != 1 || city.size() > 1) throw ItemNotStorable(u"taxes"_s);
    return {others[0], city.isEmpty() ? std::nullopt : std::optional(city[0])};
}

// Sets only what a `Product` carries. The id, the image and the classification fields keep what
// the edited row had, so saving a product doesn't wipe them. Barcodes and components have rows of
// their own.
void fill(MirrorProductRow& row, const Product& product, const ProductTaxes& taxes) {
    row.kind = wireText(product.kind);
    row.sku = product.sku.trimmed();
    row.name = product.name;
    row.description = textOrNone(product.description);
    row.categoryId = product.categoryId;
    row.supplierId = product.supplierId;
    row.taxCategoryId = taxes.main;
    row.cityTaxCategoryId = taxes.city;
    // The server may know a unit under a text of its own: it stays while it means the same.
    if (row.unit.isEmpty() || unitFromCode(row.unit) != product.unit) row.unit = wireText(product.unit);
    row.priceAmount = product.price.value;
    row.priceCurrency = u"MNT"_s;
    row.priceExponent = 0;
    row.costAmount = product.cost ? std::optional(product.cost->value) : std::nullopt;
    // Stock is followed for goods alone: the flag of a service or a bundle is dropped, whatever
    // the caller set.
    row.trackStock = product.trackStock && product.kind == ItemKind::good;
    row.active = product.active;
    QStringList tagIds = product.tagIds;
    // Keeps the first of equal ids and leaves the order as it is.
    tagIds.removeDuplicates();
    row.tagIds = jsonText(tagIds);
    row.durationMinutes = product.kind == ItemKind::service ? product.durationMinutes : std::nullopt;
}

/// The product's codes as they will be, the primary one first. Rows of codes that stay are kept.
std::vector<MirrorBarcodeRow> barcodeRowsOf(const QString& productId, const QStringList& codes,
                                            const std::vector<MirrorBarcodeRow>& stored) {
    // Typed codes " 111 ", "222", "111" and "", with 222 stored, give two rows: a new one for 111,
    // which is primary, and the stored one for 222, which is not.
    std::vector<MirrorBarcodeRow> rows;
    for (const QString& typed : codes) {
        const QString code = typed.trimmed();
        const auto isSame = [&](const MirrorBarcodeRow& row) { return row.code == code; };
        // Blanks and repeats are skipped before a row is added. The primary flag goes by the
        // number of rows, so a blank in the first field doesn't use it up.
        if (code.isEmpty() || std::any_of(rows.begin(), rows.end(), isSame)) continue;
        const auto known = std::find_if(stored.begin(), stored.end(), isSame);
        // Codes are listed by their time, which is stored in whole seconds.
        const Instant createdAt = now() + std::chrono::seconds(rows.size());
        // A stored code keeps its id and its time. `save` tells new codes from old ones by that
        // id.
        rows.push_back(known != stored.end()
                           ? *known
                           : MirrorBarcodeRow{newUuidV7(), productId, code, {}, false, createdAt});
        // Overrides the flag of a stored row as well: a code moved to the front becomes primary,
        // and the one that was primary loses it.
        rows.back().isPrimary = rows.size() == 1;
    }
    return rows;
}

// Builds the body of the wanted state and of the state before it. `save` compares the two, so both
// have to come from here, or differences would show where nothing changed.
Json bodyOf(const MirrorProductRow& row, const std::vector<MirrorBarcodeRow>& barcodes) {
    Json body{{"kind", row.kind},
              {"sku", textOrNone(row.sku)},
              {"name", row.name},
              {"description", row.description},
              {"category_id", row.categoryId},
              {"supplier_id", row.supplierId},
              {"tax_category_id", textOrNone(row.taxCategoryId)},
              {"city_tax_category_id", row.cityTaxCategoryId.value_or(QString())},
              {"unit", row.unit},
              {"price", moneyJson(Tugriks(row.priceAmount))},
              {"cost", row.costAmount ? moneyJson(Tugriks(*row.costAmount)) : Json()},
              {"track_stock", row.trackStock},
              {"image_url", row.imageUrl},
              {"active", row.active},
              {"barcodes", Json::array()},
              {"tag_ids", decodeIdList(row.tagIds)}};
    for (const MirrorBarcodeRow& barcode : barcodes)
        body["barcodes"].push_back({{"code", barcode.code}, {"is_primary", barcode.isPrimary}});
    // The key is absent for other kinds, not null.
    if (row.kind == wireText(ItemKind::service)) body["duration_minutes"] = row.durationMinutes;
    return body;
}

/// With the codes that the server has. The till's new ones follow by themselves.
std::optional<RecordBody> storedBody(Database& database, const QString& id) {
    // A product that is no longer in the mirror has no body.
    const auto row = database.find<MirrorProductRow>(id);
    if (!row) return {};
    auto codes = barcodeRows(database, id);
    // A pending edit without a `before_row` belongs to a code that had no row before it, one still
    // on its way in a request of its own. The query only asks whether such an edit exists.
    std::erase_if(codes, [&](const MirrorBarcodeRow& code) {
        return database
            .value<qint64>(
                "SELECT 1 FROM pending_mirror_edits WHERE entity_type = 'barcode' AND entity_id = ? "
                "AND before_row IS NULL",
                code.id)
            .has_value();
    });
    // The till's own row may stand beside the server's.
    QSet<QString> seen;
    std::erase_if(codes, [&](const MirrorBarcodeRow& code) {
        // The set doesn't grow when it has the code already. For A, B, A its size goes from 0 to
        // 1, from 1 to 2 and then stays 2, so the third row is dropped and the first A stays.
        const qsizetype known = seen.size();
        seen.insert(code.code);
        return seen.size() == known;
    });
    return RecordBody{bodyOf(*row, codes)};
}

// Serves both the part told in the constructor and `setClassification`, so the two agree on keys
// and on empty texts for missing codes.
Json classificationBody(const MirrorProductRow& row) {
    return {{"classification_code", row.classificationCode.value_or(QString())},
            {"tax_product_code", row.taxProductCode.value_or(QString())},
            {"excise_stamp", row.exciseStampRequired}};
}

}  // namespace

ProductWriter::ProductWriter(Database& database, const ModuleApiClient& api)
    : database_(database), api_(api), products_(database, api, u"product"_s, u"/catalog/products"_s) {
    // The lambda holds the database by reference, so the database has to outlive the registration.
    api_.bodies().tell(u"/catalog/products/*"_s,
                       [&database](const QString& id) { return storedBody(database, id); });
    // This path has to be the one that `setClassification` saves under.
    products_.tellPart(u"/classification"_s, classificationBody);
}

Product ProductWriter::save(const Product& product, const Classification& codes,
                            const std::optional<QString>& operationId) {
    // Components alone make a bundle, whatever the kind says.
    if (product.kind == ItemKind::composite || !product.components.empty()) return saveBundle(product);
    const ProductTaxes taxes = resolveProductTaxes(database_, product.taxCategoryIds);
    // For a stored product this is its present row, and for a new one a row that has its id
    // already, which the barcodes below need.
    auto edit = products_.edit(product.id);
    fill(edit.row, product, taxes);
    const auto oldCodes = barcodeRows(database_, edit.row.id);
    const auto barcodes = barcodeRowsOf(edit.row.id, product.barcodes, oldCodes);

    if (edit.isNew()) {
        // A code that another till took first then costs the code, not the product.
        database_.transaction([&] {
            // The product is written first, with an empty list of codes: `setClassification` takes
            // up its row again by id, and the requests for the codes name it in their path.
            api_.write(products_.saveRequest(edit, bodyOf(edit.row, {})), [&] { database_.put(edit.row); });
            if (codes != Classification()) setClassification(edit.row.id, codes);
            for (const MirrorBarcodeRow& code : barcodes)
                writeBarcode(code);
        });
        // Read back from the mirror, so the caller sees trimmed codes without repeats.
        return readProduct(database_, edit.row.id).value();
    }
    // New codes go by themselves, here, too.
    const auto isNew = [&](const MirrorBarcodeRow& code) {
        // `barcodeRowsOf` gives a fresh id to every code that wasn't stored, so an id that isn't
        // among the old ones means a new code.
        return std::ranges::count(oldCodes, code.id, &MirrorBarcodeRow::id) == 0;
    };
    // With A and B stored and B and C wanted, B is kept and named in the change, A is missing from
    // it and so dropped, and C follows in its own request.
    auto kept = barcodes;
    std::erase_if(kept, isNew);
    ServerWrite write = products_.saveRequest(edit, bodyOf(edit.row, kept));
    write.operationId = operationId;
    // The mirror still has the old row here, as the edited one is put only in the transaction
    // below. The row must exist, which the branch for new products above makes sure of.
    write.replaces = bodyOf(*database_.find<MirrorProductRow>(edit.row.id), oldCodes);
    // A code that is taken out goes at once: it may be given to other goods next.
    write.holdsSet = (*write.replaces)["barcodes"] == (*write.body)["barcodes"];
    // With A stored and A, B wanted, the bodies are equal and only B is sent. With B, A wanted, A
    // loses its primary flag, the bodies differ and the change goes too.
    const auto isChanged = *write.replaces != *write.body;
    // Dropped ones, too: a refusal brings them back.
    for (const MirrorBarcodeRow& code : oldCodes)
        write.touched.push_back({u"barcode"_s, code.id});
    database_.transaction([&] {
        // New codes alone don't wait for anything.
        if (isChanged)
            api_.write(write, [&] {
                database_.put(edit.row);
                // All old rows go and the kept ones come back with their new primary flags; what
                // isn't put back is the dropped codes.
                for (const MirrorBarcodeRow& code : oldCodes)
                    database_.remove<MirrorBarcodeRow>(code.id);
                for (const MirrorBarcodeRow& code : kept)
                    database_.put(code);
            });
        // Comes after the change of the product but in the same transaction, so either all of it
        // is stored or none.
        for (const MirrorBarcodeRow& code : barcodes) {
            if (isNew(code)) writeBarcode(code);
        }
    });
    return readProduct(database_, edit.row.id).value();
}

// No server keeps bundles, and it hears nothing of them.
Product ProductWriter::saveBundle(const Product& product) {
    // Without the preview tables there is nowhere to keep the components, so the bundle is refused
    // before anything is written.
    if (!hasPreviewTables(database_)) throw ItemNotStorable(u"composite"_s);
    const ProductTaxes taxes = resolveProductTaxes(database_, product.taxCategoryIds);
    auto edit = products_.edit(product.id);
    fill(edit.row, product, taxes);
    const QString& id = edit.row.id;
    const auto oldCodes = barcodeRows(database_, id);
    database_.transaction([&] {
        // The components are replaced as a whole, so removed ones need no comparison. Positions
        // start at 1 and follow the given order.
        database_.run("DELETE FROM preview_bundle_components WHERE bundle_id = ?", id);
        qint64 position = 0;
        for (const ProductComponent& component : product.components)
            database_.put(BundleComponentRow{id, ++position, component.productId, component.quantity});
        // `oldCodes` was read before this, so codes that stay get back their row with its id and
        // time.
        database_.run("DELETE FROM mirror_barcodes WHERE product_id = ?", id);
        for (const MirrorBarcodeRow& code : barcodeRowsOf(id, product.barcodes, oldCodes))
            database_.put(code);
        database_.put(edit.row);
    });
    return readProduct(database_, id).value();
}

// Sends the flag alone under a path of its own, not the whole product.
void ProductWriter::deactivate(const QString& id) {
    auto edit = products_.edit(id);
    edit.row.active = false;
    products_.savePart(edit, u"/active"_s, {{"active", false}});
}

// The code becomes primary only when the product has none yet; an existing primary one is never
// replaced here.
void ProductWriter::addBarcode(const QString& id, const QString& code) {
    writeBarcode({newUuidV7(), id, code, {}, barcodeRows(database_, id).empty(), now()});
}

// The one way by which new codes leave for the server, from `save` and from `addBarcode`. The row
// is put by the callback, as part of the write.
void ProductWriter::writeBarcode(const MirrorBarcodeRow& row) {
    api_.write({.method = u"POST"_s,
                .path = u"/catalog/products/%1/barcodes"_s.arg(pathSegment(row.productId)),
                .body = Json{{"code", row.code}, {"is_primary", row.isPrimary}},
                .touched = {{u"barcode"_s, row.id}, {u"product"_s, row.productId}},
                // A change of the product names all its codes, and has to know which were refused.
                .group = u"product:"_s + row.productId},
               [&] { database_.put(row); });
}

void ProductWriter::setClassification(const QString& id, const Classification& change) {
    auto edit = products_.edit(id);
    MirrorProductRow& row = edit.row;
    // A field that is none in `change` leaves the row's value alone; one that is set replaces it.
    if (change.code) row.classificationCode = textOrNone(*change.code);
    if (change.taxProductCode) row.taxProductCode = textOrNone(*change.taxProductCode);
    if (change.exciseStampRequired) row.exciseStampRequired = *change.exciseStampRequired;
    Json body = classificationBody(row);
    // The two codes are sent as the row now has them, changed or not. The stamp is sent only when
    // this change sets it.
    if (!change.exciseStampRequired) body.erase("excise_stamp");
    products_.savePart(edit, u"/classification"_s, body);
}

}  // namespace zeq
