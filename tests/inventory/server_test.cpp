/*
 * Drives a till's office work, from items and discounts to a branch, a storage and a delivery,
 * against a ShopServer and asks whether the till looks right once the server has answered. seen()
 * puts what people see into texts; exchange() takes them before a push and after a pull and
 * reports what differs. One test has the work accepted, the other has it rejected and expects the
 * old state back.
 */
#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "app/admin/branch_writer.h"
#include "tests/inventory/stock_till.h"

namespace zeq {
namespace {

// The StockTill base is built first, so branches can take its database and its clients.
struct OfficeTill : StockTill {
    BranchWriter branches{database, access.clientOf(u"branches"_s), access.clientOf(u"policies"_s)};
    using StockTill::StockTill;

    /// Everything that people see of it, as text.
    QStringList seen() {
        QStringList texts;
        for (const Product& product : *catalog.states().products) {
            // Codes, tags and the active mark stand beside the JSON, so a change in one of them
            // makes another text.
            texts << product.name + u' ' + product.barcodes.join(u',') + u' ' +
                         jsonText(productToJson(product)) + product.tagIds.join(u',') +
                         (product.active ? u"+"_s : u"-"_s);
        }
        for (const ProductCategory& category : *catalog.states().categories)
            texts << category.name + category.id + (category.active ? u"+"_s : u"-"_s);
        for (const Tag& tag : *catalog.states().tags)
            texts << tag.name;
        for (const DiscountRule& rule : *catalog.states().discountRules)
            texts << rule.name + QString::number(rule.value);
        for (const Storage& storage : *host.answer(StoragesQuery{}))
            texts << storage.name + storage.branchId;
        for (const Supplier& supplier : *host.answer(SuppliersQuery{}))
            texts << supplier.name + supplier.phone;
        for (const Branch& branch : *host.answer(BranchListQuery{}))
            texts << branch.name + branch.address;
        return texts;
    }

    /// Sends all and fetches all: nothing may be refused, and nothing look different afterwards.
    void exchange() {
        const QStringList before = seen();
        push();
        EXPECT_EQ(faults(), "");
        pull();
        const QStringList after = seen();
        QStringList changed;
        // Counting works for repeated texts too: one found twice before and once after is listed.
        // The order of the texts doesn't matter.
        for (const QString& text : before + after) {
            if (before.count(text) != after.count(text)) changed << text;
        }
        EXPECT_TRUE(changed.isEmpty()) << changed.join(u'\n').toStdString();
    }
};

TEST(OfficeWork, TheServerTakesItAllAndSendsItBackAsItStands) {
    shop::ShopServer server;
    server.start();
    const QTemporaryDir folder;
    OfficeTill till(folder.path(), server.url());
    ASSERT_TRUE(*till.access.signedIn());

    // Tag and category are made before the item is saved because the draft needs their ids.
    const Tag tag = till.catalog.writer().save(Tag{{}, u"Улирлын"_s});
    ItemDraft draft;
    draft.name = u"Чацаргана"_s;
    draft.typedPrice = u"9 500"_s;
    draft.barcodes = {u"4001"_s, u"4002"_s};
    draft.taxCategoryIds = {sampleId(u"tax-vat"_s)};
    draft.categoryId = till.catalog.findOrCreateTopCategory(u"Жимс"_s);
    draft.tagIds = {tag.id};
    draft.trackStock = true;
    Product product = std::get<Product>(till.catalog.saveItem(draft));
    // 4001 goes, 4002 stays and 4003 is new, all before the first push.
    product.barcodes = {u"4002"_s, u"4003"_s};
    product = till.catalog.products().save(product);
    till.catalog.products().setClassification(product.id, {.code = u"2139100"_s});
    till.catalog.writer().save(DiscountRule{.name = u"Намрын"_s, .value = 500});
    Supplier supplier{.name = u"Увс"_s, .phone = u"7045"_s};
    EXPECT_EQ(till.inventory.places().save(supplier), std::nullopt);
    const Branch branch = till.branches.save(
        Branch{.name = u"Шинэ салбар"_s, .timezone = u"Asia/Ulaanbaatar"_s, .address = u"3-р хороолол"_s});
    // save() writes the new id into the storage it is given, as it did for the supplier, and the
    // delivery needs both. Branch, storage and delivery thus build on each other within one
    // exchange.
    Storage storage{{}, branch.id, u"Хөргүүр"_s, u"COLD"_s};
    EXPECT_EQ(till.inventory.places().save(storage), std::nullopt);
    GoodsReceipt delivery{.storageId = storage.id, .supplierId = supplier.id, .receivedAt = now()};
    delivery.lines = {{product.id, Thousandths(2500), Tugriks(7000)}};
    EXPECT_EQ(std::get<ReceivedGoods>(till.inventory.receiveGoods(delivery)).oldCosts, 0);

    till.exchange();
    // Operations of different records may overtake each other: only now has the server the product as it is.
    till.catalog.writer().deleteTag(tag.id);
    till.catalog.products().deactivate(product.id);
    till.exchange();
    // Deactivating the product leaves its stock: the 2.5 units are still there after the second
    // exchange.
    EXPECT_EQ(till.host.answer(StockOfItemsQuery{{}, storage.id, {product.id}}).value(product.id),
              Thousandths(2500));
}

TEST(OfficeWork, ARefusalBringsBackTheProductWithItsCodes) {
    shop::ShopServer server;
    server.start();
    const QTemporaryDir folder;
    OfficeTill till(folder.path(), server.url());
    const QStringList before = till.seen();
    Product product = *till.catalog.states().products->begin();
    product.name = u"Өөр нэр"_s;
    product.barcodes = {u"5001"_s, u"5002"_s};
    till.catalog.products().save(product);
    // Makes sure that the edit shows at all; otherwise the comparison at the end would prove
    // nothing.
    EXPECT_NE(till.seen(), before);
    // The product, and each new code by itself.
    server.judge(u"api.call"_s, u"rejected"_s, u"catalog.forbidden"_s, 3);
    // The push is waited for first, so that the refusals are in before the pull begins.
    waitFor(till.sync.push().pushOnce());
    waitFor(till.sync.pull().pullOnce());
    EXPECT_EQ(till.seen(), before);
}

}  // namespace
}  // namespace zeq
