/*
 * Checks that ProductChanges, which rereads what was touched since its last read, yields the same
 * list as reading all products anew. Random writes, rollbacks, a failing read and writes during a
 * read ahead try to make the two differ. The lists it returns are snapshots that share their
 * unchanged products.
 */
#include "app/catalog/product_changes.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>
#include <QTemporaryDir>

#include "app/catalog/product_reader.h"
#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

struct Catalogue : testing::Test {
    Database database{u":memory:"_s};
    ProductChanges changes;
    // The fixed seed makes each run repeat the same writes, so a failure can be reproduced.
    QRandomGenerator random{20260507};

    // With just 40 values, ids and codes soon collide: rows are replaced, barcodes pass from one
    // product to another, and several products share a code.
    QString any() { return QString::number(random.bounded(40)); }
    void change() {
        const QString id = any();
        switch (random.bounded(5)) {
            case 0:
                database.remove<MirrorProductRow>(id);
                break;
            case 1:
                // The product may not exist, so a barcode can come before its product or outlast
                // it.
                database.put(MirrorBarcodeRow{.id = any(), .productId = id, .code = any()});
                break;
            case 2:
                database.run("DELETE FROM mirror_barcodes WHERE product_id = ?", id);
                break;
            default:
                database.put(MirrorProductRow{.id = id,
                                              .kind = u"good"_s,
                                              .sku = any(),
                                              .name = u"Бараа "_s + any(),
                                              .unit = u"pcs"_s,
                                              .priceAmount = random.bounded(9000),
                                              .priceCurrency = u"MNT"_s});
        }
    }
    void expectTheSameAsAnew() {
        const ProductList list = changes.read(database), anew(readProducts(database));
        ASSERT_EQ(list.size(), anew.size());
        for (const Product& product : anew) {
            ASSERT_TRUE(list.find(product.id));
            EXPECT_EQ(*list.find(product.id), product);
        }
        EXPECT_TRUE(std::ranges::is_sorted(list, {}, &Product::name));
        // Covers every code that any() can give. The number of matches is compared for each,
        // including codes that nobody has.
        for (int code = 0; code < 40; ++code)
            EXPECT_EQ(list.withCode(QString::number(code)).size(),
                      anew.withCode(QString::number(code)).size());
    }
};

TEST_F(Catalogue, WhatCouldNotBeReadIsNeverTakenForEmpty) {
    database.put(MirrorProductRow{.id = u"tea"_s, .kind = u"good"_s, .priceCurrency = u"MNT"_s});
    database.run("UPDATE mirror_products SET server_updated_at = 9000000000000000000");
    // The second read must fail like the first. If the failure used up the noted change, it would
    // return an empty list as though all had been read.
    for (int time = 0; time < 2; ++time)
        EXPECT_THROW(changes.read(database), Failure);
    database.run("UPDATE mirror_products SET server_updated_at = 0");
    EXPECT_EQ(changes.read(database).size(), 1);
}

TEST_F(Catalogue, IsReadAheadWithWhatIsWrittenMeanwhile) {
    const QTemporaryDir folder;
    // An in-memory SQLite database belongs to its one connection, while a file can also be read
    // through another. Being declared after the folder, it is closed before the folder is removed.
    Database file(folder.filePath(u"till.sqlite"_s));
    const auto put = [&](const QString& id) {
        file.put(MirrorProductRow{.id = id, .kind = u"good"_s, .name = id, .priceCurrency = u"MNT"_s});
    };
    put(u"tea"_s);
    put(u"cup"_s);
    Flows flows;
    flows.start(changes.readAhead(file));
    // Both writes come after the read ahead has started, so its result may lack them. The read at
    // the end has to add "milk" and the new name of "tea".
    put(u"milk"_s);
    file.run("UPDATE mirror_products SET name = 'Цай' WHERE id = 'tea'");
    until([&] { return !flows.anyRunning(); });
    const ProductList list = changes.read(file);
    EXPECT_EQ(list.size(), 3u);
    EXPECT_EQ(list.find(u"tea"_s)->name, u"Цай"_s);
}

TEST_F(Catalogue, ReadsWhatChangedAsIfItReadEverything) {
    for (int round = 0; round < 400; ++round) {
        if (round % 7 == 0) {
            // Read in the middle of what is taken back.
            try {
                // The read inside the transaction sees a change that the throw then undoes. The
                // next read must drop it again, though no further write announces that.
                database.transaction([&] {
                    change();
                    expectTheSameAsAnew();
                    change();
                    throw 1;
                });
            } catch (int) {
            }
        }
        // Between none and three changes, so reading again with nothing new is covered too.
        for (int times = random.bounded(4); times > 0; --times)
            change();
        expectTheSameAsAnew();
    }
}

TEST_F(Catalogue, WhatDidntChangeIsShared) {
    for (int times = 0; times < 60; ++times)
        change();
    const ProductList before = changes.read(database);
    const QString changed = before.begin()->id, other = std::next(before.begin())->id;
    database.run("UPDATE mirror_products SET price_amount = 77 WHERE id = ?", changed);
    const ProductList after = changes.read(database);
    EXPECT_EQ(after.find(changed)->price, Tugriks(77));
    EXPECT_NE(before.find(changed)->price, Tugriks(77));
    // find() returns pointers, so this asks for the very same object in both lists and not merely
    // for an equal one.
    EXPECT_EQ(after.find(other), before.find(other));
}

}  // namespace
}  // namespace zeq
