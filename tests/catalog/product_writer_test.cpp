/*
 * Checks that saving a product changes the till's own tables at once and queues the matching
 * requests for the server. A save either does both or is refused before either happens. The tests
 * compare the queued JSON with the stored rows, above all the version, which goes out as if_match
 * and then rises by one.
 */
#include "app/catalog/product_writer.h"

#include <gmock/gmock.h>

#include "app/catalog/product_reader.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

using testing::ElementsAre;

class ProductWriterTest : public testing::Test {
  protected:
    ManualClock clock{Instant(1'800'000'000s)};
    Office office;
    Database& database = office.database;
    ProductWriter writer{database, office.client()};

    // The writer needs these to sort a product's taxes: the city's goes into a field of its own,
    // and the other into tax_category_id.
    ProductWriterTest() {
        database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s});
        database.put(MirrorTaxCategoryRow{u"exempt"_s, u"EXEMPT"_s});
        database.put(MirrorTaxCategoryRow{u"city"_s, u"City"_s});
    }
    Json lastWrite() { return office.queued().back(); }
};

TEST_F(ProductWriterTest, ANewProductStandsHereAtOnceAndItsCodesFollowIt) {
    Product product;
    product.name = u"Айраг"_s;
    product.price = Tugriks(4500);
    product.unit = ItemUnit::litre;
    // The city's tax is given first on purpose, since the place in the list must not decide which
    // field a tax goes to.
    product.taxCategoryIds = {u"city"_s, u"vat"_s};
    product.barcodes = {u" 123 "_s, u" "_s, u"456"_s};
    product.tagIds = {u"new"_s, u"new"_s};
    product.trackStock = true;
    const Product saved = writer.save(product);
    EXPECT_FALSE(saved.id.isEmpty());
    EXPECT_THAT(saved.barcodes, ElementsAre(u"123"_s, u"456"_s));

    const Json expected = *parseJson(
        R"({"staff_id":"bold","method":"POST","path":"/catalog/products","body":{"id":"ID","kind":"good","sku":null,)"
        R"("name":"Айраг","description":null,"category_id":null,"supplier_id":null,"tax_category_id":"vat",)"
        R"("city_tax_category_id":"city","unit":"l","price":{"amount":4500,"currency":"MNT","exponent":0},)"
        R"("cost":null,"track_stock":true,"image_url":null,"active":true,)"
        R"("barcodes":[],"tag_ids":["new"]}})");
    const auto writes = office.queued();
    ASSERT_EQ(writes.size(), 3u);
    // The id is made up during the save, so it is replaced by "ID" before the texts are compared.
    // The body has no barcodes, because they follow in requests of their own.
    EXPECT_EQ(QString(jsonText(writes[0])).replace(saved.id, u"ID"_s), jsonText(expected));
    // One that is taken elsewhere then costs the code, not the product.
    EXPECT_EQ(writes[1]["body"], *parseJson(R"({"code":"123","is_primary":true})"));
    EXPECT_EQ(writes[2]["body"], *parseJson(R"({"code":"456","is_primary":false})"));
    EXPECT_EQ(database.find<MirrorProductRow>(saved.id)->version, 1);
    EXPECT_EQ(database.value<QString>("SELECT group_id FROM outbox_records"), u"product:"_s + saved.id);
}

TEST_F(ProductWriterTest, ChangedCodesTouchTheDroppedAndKeptOnesAndNewOnesFollow) {
    MirrorProductRow row = productRow(u"p"_s);
    row.unit = u"PCS"_s;  // another text for the same unit
    row.imageUrl = u"https://…/p.png"_s;
    row.classificationCode = u"2211100"_s;
    database.put(row);
    database.put(barcodeRow(u"p"_s, u"A"_s, true));
    database.put(barcodeRow(u"p"_s, u"B"_s));
    Product product = readProduct(database, u"p"_s).value();
    // Drops "A", keeps "B" and adds "C". "B" becomes the primary one by standing first.
    product.barcodes = {u"B"_s, u"C"_s};
    writer.save(product);

    const auto codes = barcodeRows(database, u"p"_s);
    ASSERT_EQ(codes.size(), 2u);
    // The kept code still has the id of its old row, so it was changed in place and not made anew.
    EXPECT_EQ(codes[0].id, u"p-B"_s);
    EXPECT_TRUE(codes[0].isPrimary);
    EXPECT_EQ(office.touched(), u"barcode %1, product p"_s.arg(codes[1].id));
    EXPECT_EQ(lastWrite()["body"], (Json{{"code", "C"}, {"is_primary", false}}));
    const Json write = office.queued().front();
    EXPECT_EQ(write["if_match"], "\"7\"");
    // The product knows its unit only as a piece. The row's own spelling is sent back, so that a
    // save doesn't change a unit that nobody touched.
    EXPECT_EQ(write["body"]["unit"], "PCS");
    EXPECT_EQ(write["body"]["city_tax_category_id"], "");
    // Holds the kept code alone. "C" is new and comes in the request after this one.
    EXPECT_EQ(write["body"]["barcodes"], Json::array({{{"code", "B"}, {"is_primary", true}}}));
    EXPECT_FALSE(write["body"].contains("id"));
    const auto stored = *database.find<MirrorProductRow>(u"p"_s);
    // From 7 to 8: the request for "C" doesn't raise the product's version again.
    EXPECT_EQ(stored.version, 8);
    EXPECT_EQ(stored.imageUrl, row.imageUrl);
    EXPECT_EQ(stored.classificationCode, row.classificationCode);
}

TEST_F(ProductWriterTest, WhatTheServerCantHoldIsRefusedBeforeAnythingIsWritten) {
    struct Case {
        const char* name;
        QStringList taxes;
        ItemKind kind = ItemKind::good;
    };
    // A row has room for one tax besides the city's, so two such taxes don't fit, and neither does
    // the city's without another.
    const Case cases[] = {
        {"two taxes", {u"vat"_s, u"exempt"_s}},
        {"the city's alone", {u"city"_s}},
        {"composite", {u"vat"_s}, ItemKind::composite},
    };
    for (const Case& one : cases) {
        Product product;
        product.kind = one.kind;
        product.taxCategoryIds = one.taxes;
        EXPECT_THROW(writer.save(product), ItemNotStorable) << one.name;
    }
    Product unknown;
    unknown.id = u"gone"_s;
    EXPECT_THROW(writer.save(unknown), Failure);
    // Comes last, because with nobody signed in any further save would be refused for that reason.
    office.staffId.clear();
    EXPECT_THROW(writer.save(Product()), PersonRequired);
    EXPECT_TRUE(office.queued().empty());
    EXPECT_TRUE(readProducts(database).empty());
}

TEST_F(ProductWriterTest, SingleChangesLeaveTheRestOfTheRow) {
    database.put(productRow(u"p"_s));
    writer.addBarcode(u"p"_s, u"1"_s);
    // The first code of a product becomes the primary one by itself, and the second doesn't
    // displace it.
    EXPECT_EQ(jsonText(lastWrite()["body"]), u"{\"code\":\"1\",\"is_primary\":true}"_s);
    writer.addBarcode(u"p"_s, u"2"_s);
    EXPECT_EQ(jsonText(lastWrite()["body"]), u"{\"code\":\"2\",\"is_primary\":false}"_s);

    writer.setClassification(u"p"_s, {.code = u"2211100"_s, .exciseStampRequired = true});
    EXPECT_EQ(lastWrite()["path"], "/catalog/products/p/classification");
    EXPECT_EQ(jsonText(lastWrite()["body"]),
              u"{\"classification_code\":\"2211100\",\"tax_product_code\":\"\",\"excise_stamp\":true}"_s);
    // An empty code clears the classification, while the stamp, which isn't given here, keeps its
    // earlier true.
    writer.setClassification(u"p"_s, {.code = QString()});
    writer.deactivate(u"p"_s);
    EXPECT_EQ(jsonText(lastWrite()["body"]), u"{\"active\":false}"_s);
    // The row starts at version 7. Two barcodes leave that as it is, and two classifications raise
    // it to 9, which is what deactivate() sends before it stores 10.
    EXPECT_EQ(lastWrite()["if_match"], "\"9\"");

    MirrorProductRow expected = productRow(u"p"_s);
    expected.active = false;
    expected.exciseStampRequired = true;
    expected.version = 10;
    EXPECT_EQ(database.find<MirrorProductRow>(u"p"_s), expected);
}

}  // namespace
}  // namespace zeq
