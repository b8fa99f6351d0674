#include "app/inventory/inventory_module.h"

#include <gmock/gmock.h>

#include "app/admin/admin_module.h"
#include "app/admin/branch_writer.h"
#include "app/catalog/catalog_module.h"
#include "app/inventory/stock_journal.h"
#include "app/server/staff_access.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

using testing::ElementsAre;

class InventoryModuleTest : public testing::Test {
  protected:
    ManualClock clock{*parseIso(u"2026-05-01T23:30:00Z"_s)};
    Office office;
    Database& database = office.database;
    Host& host = office.host;
    CatalogModule catalog{database, office.client()};
    AdminModule admin{database};
    InventoryModule inventory{database, host, office.client()};
    Observable<std::optional<StaffAccess>> staff{StaffAccess{u"bold"_s, u"Болд"_s}};

    InventoryModuleTest() {
        std::vector<TillModule> modules = catalog.modules();
        for (TillModule& module : admin.modules())
            modules.push_back(std::move(module));
        modules.push_back(inventory.module());
        modules.push_back({.id = u"auth"_s,
                           .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                                        answers<CurrentActorQuery>([](auto&) {
                                            return CurrentActor{ActorKind::device, u"Болд"_s};
                                        })}});
        host.start(std::move(modules));
        MirrorProductRow milk = productRow(u"milk"_s);
        database.put(milk);
        database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s});
    }
    QStringList storages() {
        QStringList names;
        for (const Storage& storage : *host.answer(StoragesQuery{}))
            names.push_back(storage.name);
        return names;
    }
    static GoodsReceipt delivery(std::optional<Tugriks> cost) {
        return {.storageId = u"room"_s,
                .supplierId = u"apu"_s,
                .paperNumber = u" 77 "_s,
                .lines = {{u"milk"_s, Thousandths(1500), cost}},
                .receivedAt = now() + 1h};
    }
};

TEST_F(InventoryModuleTest, StoragesOfTheTillsBranchComeFirstAlsoAfterTheBranchChanged) {
    for (const auto& [name, branch, isDefault] : {std::tuple(u"b1"_s, u"east"_s, false),
                                                  {u"a1"_s, u"east"_s, false},
                                                  {u"main1"_s, u"east"_s, true},
                                                  {u"main2"_s, u"west"_s, true}})
        database.put(MirrorStorageRow{name, branch, {}, name, isDefault, true});
    database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"west"_s});
    EXPECT_THAT(storages(), ElementsAre(u"main2"_s, u"main1"_s, u"a1"_s, u"b1"_s));
    database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"east"_s});
    EXPECT_THAT(storages(), ElementsAre(u"main1"_s, u"a1"_s, u"b1"_s, u"main2"_s));

    const auto edited = inventory.places().save(Storage{u"a1"_s, u"elsewhere"_s, u"Цех"_s, u"C"_s, false});
    EXPECT_EQ(edited.branchId, u"east"_s) << "a storage doesn't move";
    EXPECT_EQ(jsonText(office.queued().back()["body"]),
              u"{\"code\":\"C\",\"name\":\"Цех\",\"is_default\":false,\"active\":true}"_s);
    inventory.places().archiveStorage(u"main1"_s);
    EXPECT_THAT(storages(), ElementsAre(u"b1"_s, u"Цех"_s, u"main2"_s));
}

TEST_F(InventoryModuleTest, ANewBranchSellsFromAStorageOfItsOwn) {
    BranchWriter branches(database, host, office.client(), office.client());
    const Branch branch =
        branches.save({.name = u"Шинэ"_s, .timezone = u"Asia/Ulaanbaatar"_s, .address = u"1-р хороо"_s});
    const auto& storage = host.answer(StoragesQuery{})->at(0);
    EXPECT_EQ(storage.branchId, branch.id);
    EXPECT_TRUE(storage.isDefault);
    EXPECT_EQ(office.touched(), u"branch %1, storage %2"_s.arg(branch.id, storage.id));
    EXPECT_EQ(office.queued().at(0)["body"]["default_storage_id"].get<QString>(), storage.id);
}

TEST_F(InventoryModuleTest, APurchaseIsWrittenWithItsOperationsMovementsAndCosts) {
    EXPECT_EQ(waitFor(inventory.receiveGoods(delivery({}))), GoodsReceiptProblem::invalidCost);
    EXPECT_TRUE(office.queued().empty());
    EXPECT_EQ(waitFor(inventory.receiveGoods(delivery(Tugriks(900)))), std::nullopt);

    const auto row = database.first<MirrorGoodsReceiptRow>("").value();
    EXPECT_EQ(row.reference, u"GR-20260501-"_s + row.id.right(6).toUpper());
    EXPECT_EQ(row.status, u"finalized"_s);
    EXPECT_EQ(row.finalizedBy, u"bold"_s);
    EXPECT_EQ(row.receivedAt, now()) << "not in the future";
    EXPECT_EQ(row.lines,
              u"[{\"product_id\":\"milk\",\"quantity_received\":\"1.5\",\"unit_cost_amount\":900}]"_s);
    const ReceivedCostsRequest costs{{}, u"milk"_s};
    EXPECT_EQ(host.answer(costs), (std::vector<ReceivedCost>{{now(), u"apu"_s, Tugriks(900)}}));
    const auto queued = office.queued();
    ASSERT_EQ(queued.size(), 4u);
    EXPECT_EQ(
        jsonText(queued[0]["body"]),
        u"{\"id\":\"%1\",\"reference\":\"%2\",\"supplier_id\":\"apu\",\"destination_storage_id\":\"room\","
        "\"supplier_document_number\":\"77\",\"received_at\":\"2026-05-01T23:30:00.000Z\",\"lines\":["
        "{\"product_id\":\"milk\",\"quantity\":\"1.5\","
        "\"unit_cost\":{\"amount\":900,\"currency\":\"MNT\",\"exponent\":0}}]}"_s.arg(row.id, row.reference));
    EXPECT_EQ(queued[1]["path"].get<QString>(), u"/inventory/goods-receipts/%1/finalize"_s.arg(row.id));
    EXPECT_EQ(queued[2]["movements"][0]["note"].get<QString>(), row.reference);
    EXPECT_EQ(host.answer(CatalogProductsQuery{})->find(u"milk"_s)->cost, Tugriks(900));
    EXPECT_EQ(host.answer(StockOfItemsQuery{{}, u"room"_s, {u"milk"_s}}).value(u"milk"_s), Thousandths(1500));
}

TEST_F(InventoryModuleTest, APurchaseWithoutAPersonLeavesNothing) {
    office.staffId.clear();
    EXPECT_THROW(waitFor(inventory.receiveGoods(delivery(Tugriks(900)))), PersonRequired);
    EXPECT_TRUE(host.answer(StockMovementsQuery{}).empty());
    EXPECT_TRUE(office.queued().empty());
}

TEST_F(InventoryModuleTest, OpeningStockIsNumberedHere) {
    const auto receive = [&](std::vector<StockQuantityLine> lines) {
        return waitFor(host.carryOut(ReceiveStockCommand{{}, u"room"_s, std::move(lines)}));
    };
    EXPECT_EQ(receive({}), GoodsReceiptProblem::noLines);
    EXPECT_EQ(receive({{u"milk"_s, {}}}), GoodsReceiptProblem::invalidQuantity);
    EXPECT_EQ(receive({{u"milk"_s, Thousandths(1000)}}), std::nullopt);
    EXPECT_EQ(receive({{u"milk"_s, Thousandths(2000)}}), std::nullopt);
    EXPECT_EQ(database.value<QString>("SELECT group_concat(reference, ' ') FROM local_goods_receipts"),
              u"RC-0001 RC-0002"_s);
    EXPECT_EQ(office.queued().size(), 2u) << "the server hears of the movements only";
}

TEST(DocumentNumbers, GoOnFromTheHighestOfTheirKind) {
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {}), u"RC-0001"_s);
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {u"RC-0009"_s, u"rc-0020"_s, u"RC-12a"_s, u"TR-0030"_s}),
              u"RC-0010"_s);
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {u"RC-9999"_s}), u"RC-10000"_s);
}

TEST_F(InventoryModuleTest, SuppliersKeepWhatTheTillDoesNotShow) {
    database.put(MirrorSupplierRow{
        .id = u"apu"_s, .code = u"S1"_s, .name = u"АПУ"_s, .taxId = u"123"_s, .active = true});
    MirrorProductRow milk = productRow(u"milk"_s);
    milk.supplierId = u"apu"_s;
    database.put(milk);
    Supplier supplier = host.answer(SuppliersQuery{})->at(0);
    EXPECT_THAT(supplier.products, ElementsAre(SupplierProduct{u"Сүү"_s, u""_s, u"apu"_s}));
    supplier.phone = u"7000"_s;
    inventory.places().save(supplier);
    inventory.places().deactivateSupplier(u"apu"_s);
    const MirrorSupplierRow row = *database.find<MirrorSupplierRow>(u"apu"_s);
    EXPECT_EQ(row.taxId, u"123"_s);
    EXPECT_EQ(row.phone, u"7000"_s);
    EXPECT_EQ(row.version, 2);
    EXPECT_FALSE(host.answer(SuppliersQuery{})->at(0).active);
}

TEST_F(InventoryModuleTest, AProductInATransferIsStillNeeded) {
    database.put(MirrorTransferRow{.id = u"1"_s, .lines = u"[{\"product_id\":\"milk\"}]"_s});
    database.put(LocalTransferRow{.id = u"2"_s, .document = u"{\"lines\":[{\"item_id\":\"tea\"}]}"_s});
    for (const auto& [product, isNamed] : {std::pair(u"milk"_s, true), {u"tea"_s, true}, {u"mil"_s, false}})
        EXPECT_EQ(host.answer(ProductInTransferQuery{{}, product}), isNamed) << product.toStdString();
}

}  // namespace
}  // namespace zeq
