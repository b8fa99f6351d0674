/*
 * Checks how stored rows and JSON become products, and how ProductList finds them by code. A row
 * that the till can't sell gives no product, while broken JSON throws. The list tests build
 * products by hand, without a database, and compare the ids found for a code as it might be typed
 * or scanned.
 */
#include <gmock/gmock.h>

#include "app/catalog/product_list.h"
#include "app/catalog/product_reader.h"
#include "tests/catalog/sample_rows.h"

namespace zeq {
namespace {

using testing::ElementsAre;

TEST(ProductFromRow, OnlyWhatTheTillSellsIsAProduct) {
    struct Case {
        const char* name;
        void (*change)(MirrorProductRow&);
        bool isProduct;
    };
    // The unchanged row is a product, so each later case turns on its single change. An archived
    // one still counts, whereas a foreign currency or a price in hundredths does not.
    const Case cases[] = {
        {"a good", [](auto&) {}, true},
        {"a service", [](auto& row) { row.kind = u"service"_s; }, true},
        {"archived", [](auto& row) { row.active = false; }, true},
        {"other currency", [](auto& row) { row.priceCurrency = u"USD"_s; }, false},
        {"price in hundredths", [](auto& row) { row.priceExponent = 2; }, false},
        {"composite", [](auto& row) { row.kind = u"composite"_s; }, false},
        {"unknown kind", [](auto& row) { row.kind = u"bundle"_s; }, false},
    };
    for (const Case& one : cases) {
        MirrorProductRow row = productRow(u"p"_s);
        one.change(row);
        EXPECT_EQ(productFromRow(row, {}).has_value(), one.isProduct) << one.name;
    }
}

TEST(ProductFromRow, TaxesTagsUnitAndDurationFollowTheRow) {
    MirrorProductRow row = productRow(u"p"_s);
    row.cityTaxCategoryId = u"city"_s;
    row.tagIds = u"[\"new\",\"hot\"]"_s;
    row.unit = u"box"_s;
    row.durationMinutes = 30;
    Product product = productFromRow(row, {u"1"_s}).value();
    EXPECT_THAT(product.taxCategoryIds, ElementsAre(u"vat"_s, u"city"_s));
    EXPECT_THAT(product.tagIds, ElementsAre(u"new"_s, u"hot"_s));
    // A unit the till doesn't know falls back to pieces instead of costing the product.
    EXPECT_EQ(product.unit, ItemUnit::piece);
    // The row has 30 minutes, but they don't count for a good. They show up below, once the same
    // row is a service.
    EXPECT_EQ(product.durationMinutes, std::nullopt);

    row.kind = u"service"_s;
    row.taxCategoryId.clear();
    row.cityTaxCategoryId.reset();
    // Not JSON at all, which must give no tags rather than an error.
    row.tagIds = u"none"_s;
    product = productFromRow(row, {}).value();
    EXPECT_EQ(product.durationMinutes, 30);
    EXPECT_TRUE(product.taxCategoryIds.isEmpty() && product.tagIds.isEmpty());
}

TEST(ReadProducts, BringsBarcodesPrimaryFirstThenOldestThenByCode) {
    Database database(u":memory:"_s);
    database.put(productRow(u"p"_s));
    const Instant later{2s};
    // Put in as 5, 4, 9, 7, so the order of writing can't be the answer. "7" leads as the primary
    // one although it is late, "9" is older than the rest, and "4" and "5" share a time and go by
    // code.
    for (const auto& row :
         {barcodeRow(u"p"_s, u"5"_s, false, later), barcodeRow(u"p"_s, u"4"_s, false, later),
          barcodeRow(u"p"_s, u"9"_s), barcodeRow(u"p"_s, u"7"_s, true, later)})
        database.put(row);
    const auto products = readProducts(database);
    ASSERT_EQ(products.size(), 1u);
    EXPECT_THAT(products[0].barcodes, ElementsAre(u"7"_s, u"9"_s, u"4"_s, u"5"_s));
    EXPECT_EQ(readProduct(database, u"p"_s), products[0]);
}

TEST(ProductJson, StoredOrdersKeepTheShortForm) {
    Product product;
    product.id = u"p"_s;
    product.sku = u"A1"_s;
    product.name = u"Тос"_s;
    product.unit = ItemUnit::kilogram;
    product.price = Tugriks(18'000);
    product.taxCategoryIds = {u"vat"_s};
    product.trackStock = true;
    // Compared byte for byte: the order of the keys and the written null are part of the form in
    // which orders are stored, so a change here also concerns orders already kept.
    const QByteArray text = R"({"id":"p","sku":"A1","name":"Тос","kind":"good","unit":"kg","price":18000,)"
                            R"("tax_category_ids":["vat"],"category_id":null,"track_stock":true})";
    EXPECT_EQ(jsonBytes(productToJson(product)), text);
    const Json json = *parseJson(text);
    EXPECT_EQ(productFromJson(Fields(json, {})), product);

    const std::pair<const char*, Json> broken[] = {{"kind", "bundle"},
                                                   {"sku", nullptr},
                                                   {"price", "1"},
                                                   {"tax_category_ids", nullptr},
                                                   {"track_stock", nullptr}};
    for (const auto& [key, value] : broken) {
        // A fresh copy for each key, so that only one value is broken at a time.
        Json other = json;
        other[key] = value;
        EXPECT_THROW(productFromJson(Fields(other, {})), FeedFormatException) << key;
    }
}

TEST(ProductList, FindsCodesWhateverTheirCaseAndBlanks) {
    Product milk, bread, juice;
    milk.id = u"milk"_s;
    milk.sku = u"Сүү-1"_s;
    milk.barcodes = {u"сүү-1"_s, u"865"_s};
    bread.id = u"bread"_s;
    bread.barcodes = {u"865"_s};
    juice.id = u"juice"_s;
    const ProductList list({milk, bread, juice});
    const auto found = [&](const QString& code) {
        QStringList ids;
        for (const Product* product : list.withCode(code))
            ids.push_back(product->id);
        return ids;
    };
    // The item code and a barcode of "milk" are the same but for case, and yet it is listed once.
    EXPECT_THAT(found(u" СҮҮ-1 "_s), ElementsAre(u"milk"_s));
    // Both share the barcode, and "bread" comes first although "milk" was given first.
    EXPECT_THAT(found(u"865"_s), ElementsAre(u"bread"_s, u"milk"_s));
    // "juice" has no codes at all, and an empty text must not find it.
    EXPECT_THAT(found(u""_s), ElementsAre());
    EXPECT_EQ(list.find(u"bread"_s)->id, u"bread"_s);
    EXPECT_EQ(list.find(u"tea"_s), nullptr);
}

TEST(ProductList, KnowsTheLabelsThatItsCodesGet) {
    const ProductList list(
        {{.id = u"gum"_s, .barcodes = {u"036000291452"_s}}, {.id = u"bun"_s, .sku = u"200000000001"_s}});
    // A label of 13 digits finds a code of 12 in two ways. "036000291452" gets a 0 in front.
    // "200000000001" gets a check digit behind: 2 times 1 plus 1 times 3 makes 5, and 5 more are
    // needed to reach 10, hence the final 5.
    for (const auto& [code, id] : {std::pair{u"036000291452"_s, u"gum"_s},
                                   {u"0036000291452"_s, u"gum"_s},
                                   {u"2000000000015"_s, u"bun"_s}}) {
        ASSERT_EQ(list.withCode(code).size(), 1u) << code.toStdString();
        EXPECT_EQ(list.withCode(code)[0]->id, id);
    }
}

}  // namespace
}  // namespace zeq
