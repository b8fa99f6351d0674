/*
 * Checks two readers that feed the fiscal screens. The first test fills the catalogue tables step
 * by step and recounts the items for sale, including those that a receipt could not describe. The
 * second drives the map picture store through scripted HTTP answers, where a picture call returns
 * at once with what is held and a later call finds what has been fetched meanwhile.
 */
#include "app/fiscal/items_for_sale.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "app/catalog/product_reader.h"
#include "app/core/literals.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/fiscal.h"
#include "app/fiscal/classification_rows.h"
#include "app/fiscal/map_picture_store.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"

namespace zeq {
namespace {

TEST(ItemsForSale, CountsTaxedItemsThatNoReceiptCanName) {
    Database database(u":memory:"_s);
    const auto item = [&](const QString& id, MirrorProductRow row) {
        row.id = row.sku = row.name = id;
        row.kind = u"good"_s;
        row.unit = u"pcs"_s;
        row.priceCurrency = u"MNT"_s;
        // Rows that name no tax category are put under "vat", so a test row spells out just what
        // matters to it.
        if (row.taxCategoryId.isEmpty()) row.taxCategoryId = u"vat"_s;
        row.active = id != u"gone"_s;
        database.put(row);
    };
    // Reads the tables anew on each call, so every count reflects the rows put before it.
    const auto items = [&] { return readItemsForSale(database, ProductList(readProducts(database))); };
    EXPECT_EQ(items(), ItemsForSale());
    database.put(
        MirrorProductCategoryRow{.id = u"drinks"_s, .name = u"Ундаа"_s, .classificationCode = u"2421"_s});
    database.put(MirrorProductCategoryRow{.id = u"food"_s, .name = u"Хоол"_s});
    item(u"own"_s, {.classificationCode = u"2349010"_s});
    item(u"tea"_s, {.categoryId = u"drinks"_s});
    item(u"scanned"_s, {});
    database.put(MirrorBarcodeRow{.id = u"b"_s, .productId = u"scanned"_s, .code = u"8656001"_s});
    database.put(FiscalBarcodeCodeRow{u"8656001"_s, u"2110"_s});
    item(u"buuz"_s, {.categoryId = u"food"_s});
    item(u"gone"_s, {});
    // Four items are active, since "gone" is not. Three get a classification code, from the
    // product, its category and its barcode; buuz has none, because its category carries no code.
    EXPECT_EQ(items(), (ItemsForSale{4, 1}));

    // A receipt says why goods bear no VAT.
    for (const auto& [id, code] : {std::pair(u"vat"_s, u"VAT"_s), {u"free"_s, u"VAT_FREE"_s}}) {
        database.put(MirrorTaxCategoryRow{id, code, id, {}, true});
        database.put(taxRuleRow(id, 1, 10));
    }
    item(u"book"_s, {.taxCategoryId = u"free"_s, .classificationCode = u"2349010"_s});
    item(u"milk"_s,
         {.taxCategoryId = u"free"_s, .classificationCode = u"2349010"_s, .taxProductCode = u"401"_s});
    // Book and milk raise the count to six. Book joins buuz as lacking something: it is free of
    // VAT and has no tax product code, while milk has one.
    EXPECT_EQ(items(), (ItemsForSale{6, 2, 4}));
    const ClassificationRows rows = readClassificationRows(database, ProductList(readProducts(database)));
    QStringList lacking;
    for (const ClassificationRow& row : *rows) {
        if (row.lacksTaxProductCode) lacking << row.id;
    }
    // Buuz is absent although it lacks a classification code: this flag concerns the tax product
    // code, which goods under VAT do not need.
    EXPECT_EQ(lacking, QStringList{u"book"_s});
}

TEST(MapPictureStore, FetchesTwoAtOnceAndKeepsThem) {
    const QTemporaryDir folder;
    // Begins with the opening bytes of a PNG, which sets it apart from the HTML page that is also
    // answered with status 200.
    const QByteArray drawn = "\x89PNG picture";
    ScriptedHttp http([&](const HttpCall& call) {
        // A public network's sign-in page.
        return HttpAnswer{200, {}, call.url.path().endsWith(u"/9.png"_s) ? "<html>" : drawn};
    });
    const QString address = u"https://{s}.tiles.example/{z}/{x}/{y}.png"_s;
    {
        MapPictureStore store(http, address, folder.path() + u"/map"_s);
        // Holding the request back proves that the first call returns empty without waiting. The
        // picture is there once the answer is released and settle has let it arrive.
        const Pending<Done> held = http.holdNext();
        EXPECT_TRUE(store.picture(16, 1, 2).isEmpty());
        EXPECT_EQ(http.calls().back().url, QUrl(u"https://a.tiles.example/16/1/2.png"_s));
        EXPECT_TRUE(http.calls().back().headers.front().second.startsWith("ZEQ-POS/"));
        held.give(Done{});
        settle();
        EXPECT_EQ(store.picture(16, 1, 2), drawn);
        EXPECT_EQ(http.calls().size(), 1u);
    }
    // A second store on the same folder has the picture without a new request, so it must come
    // from disk.
    MapPictureStore next(http, address, folder.path() + u"/map"_s);
    EXPECT_EQ(next.picture(16, 1, 2), drawn);
    EXPECT_EQ(http.calls().size(), 1u);
    EXPECT_TRUE(next.picture(16, 1, 9).isEmpty());
    settle();
    // The HTML answer was not taken for a picture, so the place stays empty even after the request
    // has finished.
    EXPECT_TRUE(next.picture(16, 1, 9).isEmpty());
    http.setAnswer([](const HttpCall&) -> HttpAnswer { ScriptedHttp::offline(); });
    EXPECT_TRUE(next.picture(16, 1, 3).isEmpty());
    // With neither an address nor a folder the store still answers, with an empty picture.
    EXPECT_TRUE(MapPictureStore(http, {}, {}).picture(1, 1, 1).isEmpty());
}

}  // namespace
}  // namespace zeq
