/*
 * Serves the catalog requests on products, categories, tags, discount rules, suppliers and starter
 * sets. The table at the end ties a method and path to a handler; by the time a handler runs, the
 * permission has been checked and ask.parts holds what stood in place of "*". Plain records go
 * straight to the shared createRecord, changeRecord and removeRecord, while the functions here add
 * the work that touches other records too. The state is in ask.book(), where barcodes are rows of
 * their own that point to their product by product_id.
 */
#include "app/sample/reference_data.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

// Goes through all barcode rows and returns copies, so a caller may remove rows from the book
// while it walks the result.
std::vector<Json> barcodesOf(const Ask& ask, const QString& productId) {
    std::vector<Json> result;
    for (const auto& [id, barcode] : ask.book().rows(u"barcode"_s))
        if (textOf(barcode, "product_id") == productId) result.push_back(barcode);
    return result;
}

// Adds a barcode or updates its primary mark. A code belongs to one product at most: the same code
// under another product is refused with 409.
void keepBarcode(Ask& ask, const QString& productId, const Json& wanted) {
    QString code = textOf(wanted, "code");
    if (code.isEmpty()) throw Refused{400, u"barcode.code"_s};
    // The id comes from the code, but a row that already has this code under another id keeps that
    // id, so no second row appears for it.
    QString id = derivedId(u"barcode:"_s + code);
    for (const auto& [other, barcode] : ask.book().rows(u"barcode"_s)) {
        if (textOf(barcode, "code") != code) continue;
        if (textOf(barcode, "product_id") != productId) throw Refused{409, u"catalog.barcode_taken"_s, code};
        id = other;
    }
    const Json* known = ask.book().find(u"barcode"_s, id);
    bool primary = wanted.value("is_primary", false);
    // Nothing is written when the mark is unchanged, which is what happens to most barcodes sent
    // again with a saved product.
    if (known && known->value("is_primary", false) == primary) return;
    ask.book().put(u"barcode"_s, id,
                   {{"product_id", productId},
                    {"code", code},
                    {"is_primary", primary},
                    {"created_at", known ? known->at("created_at") : Json(isoText(now()))}});
}

Json saveProduct(Ask& ask, const char* kind) {
    // The POST path has no "*", so empty parts mean a new product; with PUT the product's id is in
    // parts[0].
    bool isNew = ask.parts.isEmpty();
    QString category = ask.text("category_id");
    // Both references are checked before the product is written, so a refusal here leaves the book
    // as it was.
    if (!category.isEmpty()) needed(ask, "product_category", category);
    if (QString tax = ask.text("tax_category_id"); !tax.isEmpty()) needed(ask, "tax_category", tax);
    Json answer = isNew ? createRecord(ask, kind) : changeRecord(ask, kind);
    QString id = textOf(answer, "id");
    Json wanted = ask.body.value("barcodes", Json::array());
    // The body's list replaces the stored one: with A and B stored and B and C sent, A is removed,
    // B stays and C is added. A body without "barcodes" counts as an empty list and removes them
    // all.
    for (const Json& barcode : barcodesOf(ask, id)) {
        auto same = [&](const Json& entry) { return textOf(entry, "code") == textOf(barcode, "code"); };
        if (std::none_of(wanted.begin(), wanted.end(), same))
            ask.book().remove(u"barcode"_s, textOf(barcode, "id"));
    }
    for (const Json& barcode : wanted)
        keepBarcode(ask, id, barcode);
    return answer;
}

// Here the body itself is the barcode entry, and the product's other barcodes stay.
Json addBarcode(Ask& ask, const char*) {
    needed(ask, "product", ask.parts[0]);
    keepBarcode(ask, ask.parts[0], ask.body);
    return Json::object();
}

Json removeTag(Ask& ask, const char* kind) {
    Json answer = removeRecord(ask, kind);
    // Walks a copy of the rows, because amend changes the book inside the loop.
    for (const auto& [id, product] : Book::Rows(ask.book().rows(u"product"_s))) {
        Json changed = product;
        // A product without tag_ids gets a null here, which has no elements, so it is skipped and
        // the changed copy is dropped.
        Json& tags = changed["tag_ids"];
        auto tag = std::find_if(tags.begin(), tags.end(),
                                [&](const Json& entry) { return entry.get<QString>() == ask.parts[0]; });
        if (tag == tags.end()) continue;
        tags.erase(tag);
        ask.book().amend(u"product"_s, id, changed);
    }
    return answer;
}

Json applyStarterSet(Ask& ask, const char*) {
    const auto sets = starterSets();
    const auto set = std::ranges::find_if(
        sets, [&](const StarterSet& entry) { return ask.parts[0] == QLatin1StringView(entry.code); });
    if (set == sets.end()) throw Refused{404, u"starter_set.not_found"_s};
    for (const auto& [name, code, officialName] : set->categories) {
        QString wanted = QString::fromUtf8(name).toLower();
        // Read anew for each category, so the size includes those put in earlier rounds: with 4
        // known, the first new one gets sort_order 5 and the next 6.
        const Book::Rows& known = ask.book().rows(u"product_category"_s);
        if (std::any_of(known.begin(), known.end(), [&](const auto& row) {
                return textOf(row.second, "name").simplified().toLower() == wanted;
            }))
            continue;
        ask.book().put(u"product_category"_s, newId(),
                       {{"name", name},
                        {"sort_order", known.size() + 1},
                        {"active", true},
                        {"classification_code", code}});
    }
    return Json::object();
}

/// What the category's classified goods have most often.
Json suggestClassification(Ask& ask, const char*) {
    std::map<QString, int> codes;
    int items = 0;
    int barcoded = 0;
    for (const auto& [id, product] : ask.book().rows(u"product"_s)) {
        if (textOf(product, "category_id") != ask.parts[0]) continue;
        ++items;
        barcoded += !barcodesOf(ask, id).empty();
        if (QString code = textOf(product, "classification_code"); !code.isEmpty()) ++codes[code];
    }
    // max_element returns the first of equals and the map is sorted by code, so of two codes with
    // 3 products each the one that sorts first is suggested. Without any classified product the
    // suggestion is null.
    auto most = std::max_element(codes.begin(), codes.end(),
                                 [](const auto& a, const auto& b) { return a.second < b.second; });
    return {{"suggestion",
             {{"classification_code", most == codes.end() ? Json() : Json(most->first)},
              {"items", items},
              {"barcoded_items", barcoded}}}};
}

constexpr Endpoint endpoints[] = {
    {"POST", "/catalog/products", "catalog.write", saveProduct, "product"},
    {"PUT", "/catalog/products/*", "catalog.write", saveProduct, "product"},
    {"PUT", "/catalog/products/*/active", "catalog.write", changeRecord, "product"},
    {"PUT", "/catalog/products/*/classification", "catalog.write", changeRecord, "product"},
    {"POST", "/catalog/products/*/barcodes", "catalog.write", addBarcode},
    {"POST", "/catalog/categories", "catalog.write", createRecord, "product_category"},
    {"PUT", "/catalog/categories/*", "catalog.write", changeRecord, "product_category"},
    {"PUT", "/catalog/categories/*/active", "catalog.write", changeRecord, "product_category"},
    {"PUT", "/catalog/categories/*/classification", "catalog.write", changeRecord, "product_category"},
    {"GET", "/catalog/categories/*/classification-suggestion", "", suggestClassification},
    {"POST", "/catalog/tags", "catalog.write", createRecord, "tag"},
    {"PUT", "/catalog/tags/*", "catalog.write", changeRecord, "tag"},
    {"DELETE", "/catalog/tags/*", "catalog.write", removeTag, "tag"},
    {"POST", "/catalog/discount-rules", "catalog.write", createRecord, "discount_rule"},
    {"PUT", "/catalog/discount-rules/*", "catalog.write", changeRecord, "discount_rule"},
    {"DELETE", "/catalog/discount-rules/*", "catalog.write", removeRecord, "discount_rule"},
    {"POST", "/catalog/suppliers", "catalog.write", createRecord, "supplier"},
    {"PUT", "/catalog/suppliers/*", "catalog.write", changeRecord, "supplier"},
    {"PUT", "/catalog/suppliers/*/active", "catalog.write", changeRecord, "supplier"},
    {"POST", "/catalog/starter-sets/*/apply", "catalog.write", applyStarterSet},
};

}  // namespace

std::span<const Endpoint> catalogEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
