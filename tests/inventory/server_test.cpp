#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "app/admin/admin_module.h"
#include "app/admin/branch_writer.h"
#include "app/catalog/catalog_module.h"
#include "app/inventory/inventory_module.h"
#include "tests/sync/joined_till.h"

namespace zeq {
namespace {

/// A till of the café whose owner edits what the business sells, and from where.
struct OfficeTill : JoinedTill {
    CatalogModule catalog{database, access.clientOf(u"catalog"_s)};
    AdminModule admin{database};
    InventoryModule inventory{database, host, access.clientOf(u"stock"_s)};
    BranchWriter branches{database, host, access.clientOf(u"branches"_s), access.clientOf(u"policies"_s)};

    OfficeTill(const QString& folder, const QString& serverUrl) : JoinedTill(folder, serverUrl) {
        std::vector<TillModule> modules{access.module(), sync.module(), inventory.module()};
        for (auto more : {catalog.modules(), admin.modules()})
            std::move(more.begin(), more.end(), std::back_inserter(modules));
        host.start(std::move(modules));
        join(u"ZEQ-101"_s);
        until([&] { return sync.summary()->caughtUpAt.has_value(); });
        access.staff().signIn(*staffRowById(database, sampleId(u"staff-owner"_s)), AccessSource::pin);
    }

    /// Everything that people see of it, as text.
    QStringList seen() {
        QStringList texts;
        for (const Product& product : *catalog.states().products) {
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
        waitFor(sync.push().pushOnce());
        QStringList faults;
        for (const auto& row : database.all<OutboxRecordRow>("WHERE state <> 'accepted' ORDER BY seq"))
            faults << row.payload + u' ' + row.state + u' ' + row.reasonCode.value_or(QString());
        waitFor(sync.pull().pullOnce());
        const QStringList after = seen();
        for (const QString& text : before + after) {
            if (before.count(text) != after.count(text)) faults << text;
        }
        EXPECT_TRUE(faults.isEmpty()) << faults.join(u'\n').toStdString();
    }
};

TEST(OfficeWork, TheServerTakesItAllAndSendsItBackAsItStands) {
    shop::ShopServer server;
    server.start();
    const QTemporaryDir folder;
    OfficeTill till(folder.path(), server.url());
    ASSERT_TRUE(*till.access.signedIn());

    const Tag tag = till.catalog.writer().save(Tag{{}, u"Улирлын"_s});
    ItemDraft draft{.name = u"Чацаргана"_s, .price = u"9 500"_s, .barcodes = {u"4001"_s, u"4002"_s}};
    draft.taxCategoryIds = {sampleId(u"tax-vat"_s)};
    draft.categoryId = till.catalog.findOrCreateTopCategory(u"Жимс"_s);
    draft.tagIds = {tag.id};
    draft.trackStock = true;
    Product product = std::get<Product>(till.catalog.saveItem(draft));
    product.barcodes = {u"4002"_s, u"4003"_s};
    product = till.catalog.products().save(product);
    till.catalog.products().setClassification(product.id, {.code = u"2139100"_s});
    till.catalog.writer().save(DiscountRule{.name = u"Намрын"_s, .value = 500});
    const Supplier supplier = till.inventory.places().save(Supplier{.name = u"Увс"_s, .phone = u"7045"_s});
    const Branch branch = till.branches.save(
        Branch{.name = u"Шинэ салбар"_s, .timezone = u"Asia/Ulaanbaatar"_s, .address = u"3-р хороолол"_s});
    const Storage storage = till.inventory.places().save(Storage{{}, branch.id, u"Хөргүүр"_s, u"COLD"_s});
    GoodsReceipt delivery{.storageId = storage.id, .supplierId = supplier.id, .receivedAt = now()};
    delivery.lines = {{product.id, Thousandths(2500), Tugriks(7000)}};
    EXPECT_EQ(waitFor(till.inventory.receiveGoods(delivery)), std::nullopt);

    till.exchange();
    // Operations of different records may overtake each other: only now has the server the product as it is.
    till.catalog.writer().deleteTag(tag.id);
    till.catalog.products().deactivate(product.id);
    till.exchange();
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
    EXPECT_NE(till.seen(), before);
    server.judge(u"api.call"_s, u"rejected"_s, u"catalog.forbidden"_s);
    waitFor(till.sync.push().pushOnce());
    waitFor(till.sync.pull().pullOnce());
    EXPECT_EQ(till.seen(), before);
}

}  // namespace
}  // namespace zeq
