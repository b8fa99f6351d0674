/*
 * Checks that the index of goods is kept up only while a Watch on it is held, and that a large one
 * is made in the background. Rows are written to the mirror table, and the index is then asked by
 * code or by words in the name. Whoever needs answers must hold the Watch for as long as they are
 * needed.
 */
#include "app/catalog/goods_index.h"

#include <gtest/gtest.h>

#include "app/catalog/catalog_states.h"
#include "app/core/literals.h"
#include "app/database/rows/catalog.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

TEST(GoodsIndex, FollowsNamesAndCodesWhileSomebodyWatches) {
    Database database(u":memory:"_s);
    CatalogStates states(database);
    const auto put = [&](const QString& name, qint64 price) {
        database.put(MirrorProductRow{.id = u"tea"_s,
                                      .kind = u"good"_s,
                                      .sku = u"T1"_s,
                                      .name = name,
                                      .taxCategoryId = u"vat"_s,
                                      .unit = u"pcs"_s,
                                      .priceAmount = price,
                                      .priceCurrency = u"MNT"_s,
                                      .active = true});
        settle();
    };
    put(u"Цай"_s, 100);
    const GoodsIndex& index = states.goodsIndex;
    EXPECT_FALSE(index.value()->withCode(u"t1"_s)) << "nobody needs it";
    Watch watch = index.watch([] {});
    ASSERT_TRUE(index.value()->withCode(u"t1"_s));
    const auto first = index.value();
    // Only the price differs from the row before, so the value handed out earlier must still be
    // the current one.
    put(u"Цай"_s, 200);
    EXPECT_EQ(index.value(), first) << "it knows no prices";
    put(u"Ногоон цай"_s, 200);
    EXPECT_EQ(index.value()->search(u"ногоон"_s).size(), 1u);
    // Assigning an empty Watch ends the watching. The next name is then not picked up until
    // somebody watches again, which brings the index up to date at once.
    watch = {};
    put(u"Хар цай"_s, 200);
    EXPECT_EQ(index.value()->search(u"хар"_s).size(), 0u);
    watch = index.watch([] {});
    EXPECT_EQ(index.value()->search(u"хар"_s).size(), 1u);
}

TEST(GoodsIndex, OfManyGoodsIsMadeBesideTheWindow) {
    Database database(u":memory:"_s);
    CatalogStates states(database);
    database.transaction([&] {
        for (size_t n = 0; n < manyProducts; ++n) {
            const QString id = QString::number(n);
            database.put(MirrorProductRow{.id = id,
                                          .kind = u"good"_s,
                                          .sku = id,
                                          .name = u"Бараа "_s + id,
                                          .taxCategoryId = u"vat"_s,
                                          .unit = u"pcs"_s,
                                          .priceCurrency = u"MNT"_s,
                                          .active = true});
        }
    });
    const GoodsIndex& index = states.goodsIndex;
    const Watch watch = index.watch([] {});
    // With this many rows the index isn't ready when watch() returns. Until it is, value() can be
    // read without waiting but doesn't know the codes yet.
    EXPECT_TRUE(index.isBeingMade());
    EXPECT_FALSE(index.value()->knowsCode(u"7"_s));
    until([&] { return !index.isBeingMade(); });
    EXPECT_TRUE(index.value()->knowsCode(u"7"_s));
}

}  // namespace
}  // namespace zeq
