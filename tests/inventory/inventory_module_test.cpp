/*
 * Tests the inventory's storages, suppliers, purchases, opening stock, transfers and document
 * numbers. A test puts mirror rows into the database to play what the server has sent, calls the
 * inventory or asks the host, and then looks at the answers, the rows left behind and the requests
 * in office.queued(). Refused input must leave no request there. The clock of StockOffice stands
 * still, so times can be compared with now() exactly.
 */
#include "app/inventory/inventory_module.h"

#include <gmock/gmock.h>

#include "app/admin/branch_writer.h"
#include "app/inventory/document_numbers.h"
#include "app/sync/refusals.h"
#include "app/sync/settlement.h"
#include "tests/inventory/stock_office.h"

namespace zeq {
namespace {

using testing::ElementsAre;

// Members are built in the order they stand, so office has to come before the references into it.
// Milk is counted here, which is why its receipts make movements and levels.
class InventoryModuleTest : public testing::Test {
  protected:
    StockOffice office;
    Database& database = office.database;
    Host& host = office.host;
    InventoryModule& inventory = office.inventory;

    InventoryModuleTest() {
        MirrorProductRow milk = productRow(u"milk"_s);
        milk.trackStock = true;
        database.put(milk);
    }
    QStringList storages() {
        QStringList names;
        for (const Storage& storage : *host.answer(StoragesQuery{}))
            names.push_back(storage.name);
        return names;
    }
    // Carries two things for the inventory to put right: blanks around the paper number, and a
    // time one hour ahead of the clock.
    static GoodsReceipt delivery(std::optional<Tugriks> cost) {
        return {.storageId = u"room"_s,
                .supplierId = u"apu"_s,
                .paperNumber = u" 77 "_s,
                .lines = {{u"milk"_s, Thousandths(1500), cost}},
                .receivedAt = now() + 1h};
    }
};

// The till's own branch comes first, and within a branch its default storage; then a1 precedes b1
// though b1 was written first. The second policy for the same device brings the east storages to
// the front.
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

    // The edit names another branch and a small-letter code. The branch is put back to the stored
    // one, and the code is sent in capitals.
    Storage edited{u"a1"_s, u"elsewhere"_s, u"Цех"_s, u"c"_s, false};
    EXPECT_EQ(inventory.places().save(edited), std::nullopt);
    EXPECT_EQ(edited.branchId, u"east"_s) << "a storage doesn't move";
    EXPECT_EQ(jsonText(office.queued().back()["body"]),
              u"{\"code\":\"C\",\"name\":\"Цех\",\"is_default\":false,\"active\":true}"_s);
    EXPECT_EQ(inventory.places().archiveStorage(u"b1"_s), std::nullopt);
    EXPECT_THAT(storages(), ElementsAre(u"main1"_s, u"Цех"_s, u"main2"_s));
}

// Saving a branch also makes its default storage. The branch's request carries the storage's id,
// so both sides speak of the same storage.
TEST_F(InventoryModuleTest, ANewBranchSellsFromAStorageOfItsOwn) {
    BranchWriter branches(database, office.client(), office.client());
    const Branch branch =
        branches.save({.name = u"Шинэ"_s, .timezone = u"Asia/Ulaanbaatar"_s, .address = u"1-р хороо"_s});
    const auto& storage = host.answer(StoragesQuery{})->at(0);
    EXPECT_EQ(storage.branchId, branch.id);
    EXPECT_TRUE(storage.isDefault);
    EXPECT_EQ(office.touched(), u"branch %1, storage %2"_s.arg(branch.id, storage.id));
    EXPECT_EQ(office.queued().at(0)["body"]["default_storage_id"].get<QString>(), storage.id);
}

TEST_F(InventoryModuleTest, APurchaseIsWrittenWithItsOperationsMovementsAndCosts) {
    EXPECT_EQ(std::get<Refusal>(inventory.receiveGoods(delivery({}))).text,
              u"Дүнг бүхэл тоогоор оруулна уу."_s);
    EXPECT_TRUE(office.queued().empty());
    EXPECT_EQ(std::get<ReceivedGoods>(inventory.receiveGoods(delivery(Tugriks(900)))).oldCosts, 0);

    const auto row = database.first<MirrorGoodsReceiptRow>("").value();
    // The day is that of the clock in UTC, though in Ulaanbaatar the next one has begun; the tail
    // is the end of the row's own id.
    EXPECT_EQ(row.reference, u"GR-20260501-"_s + row.id.right(6).toUpper());
    EXPECT_EQ(row.status, u"finalized"_s);
    EXPECT_EQ(row.finalizedBy, u"bold"_s);
    EXPECT_EQ(row.receivedAt, now()) << "not in the future";
    // The row names its fields otherwise than the request below: quantity_received and
    // unit_cost_amount here, quantity and a unit_cost object there. 1500 thousandths are written
    // as 1.5 in both.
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
    // Finalizing comes second because its path names the receipt that the first request creates.
    EXPECT_EQ(queued[1]["path"].get<QString>(), u"/inventory/goods-receipts/%1/finalize"_s.arg(row.id));
    EXPECT_EQ(queued[2]["movements"][0]["note"].get<QString>(), row.reference);
    EXPECT_EQ(host.answer(CatalogProductsQuery{})->find(u"milk"_s)->cost, Tugriks(900));
    EXPECT_EQ(host.answer(StockOfItemsQuery{{}, u"room"_s, {u"milk"_s}}).value(u"milk"_s), Thousandths(1500));
}

// The bag isn't counted, so no movement arises, yet the purchase still sets the product's cost.
TEST_F(InventoryModuleTest, WhatIsntCountedGetsItsCostAllTheSame) {
    database.put(productRow(u"bag"_s));
    const GoodsReceipt bags{
        .storageId = u"room"_s, .lines = {{u"bag"_s, Thousandths(1000), Tugriks(70)}}, .receivedAt = now()};
    EXPECT_TRUE(std::holds_alternative<ReceivedGoods>(inventory.receiveGoods(bags)));
    EXPECT_EQ(host.answer(CatalogProductsQuery{})->find(u"bag"_s)->cost, Tugriks(70));
    EXPECT_TRUE(host.answer(StockMovementsQuery{}).empty());
}

// A missing person is an exception, not a Refusal, and it must leave neither a movement nor a
// request behind.
TEST_F(InventoryModuleTest, APurchaseWithoutAPersonLeavesNothing) {
    office.staffId.clear();
    EXPECT_THROW(inventory.receiveGoods(delivery(Tugriks(900))), PersonRequired);
    EXPECT_TRUE(host.answer(StockMovementsQuery{}).empty());
    EXPECT_TRUE(office.queued().empty());
}

// Refused attempts use up no number: after two of them the first accepted receipt is still
// RC-0001.
TEST_F(InventoryModuleTest, OpeningStockIsNumberedHere) {
    const auto receive = [&](std::vector<StockQuantityLine> lines) {
        return waitFor(host.carryOut(ReceiveStockCommand{{}, u"room"_s, std::move(lines)}));
    };
    EXPECT_EQ(receive({})->text, u"Бараа уншуулаагүй байна."_s);
    EXPECT_EQ(receive({{u"milk"_s, {}}})->text, u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s);
    EXPECT_EQ(receive({{u"milk"_s, Thousandths(1000)}}), std::nullopt);
    EXPECT_EQ(receive({{u"milk"_s, Thousandths(2000)}}), std::nullopt);
    EXPECT_EQ(database.value<QString>("SELECT group_concat(reference, ' ') FROM local_goods_receipts"),
              u"RC-0001 RC-0002"_s);
    EXPECT_EQ(office.queued().size(), 2u) << "the server hears of the movements only";
}

TEST(DocumentNumbers, GoOnFromTheHighestOfTheirKind) {
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {}), u"RC-0001"_s);
    // Just RC-0009 counts: the others differ in letter case, have a letter among the digits or
    // belong to another kind.
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {u"RC-0009"_s, u"rc-0020"_s, u"RC-12a"_s, u"TR-0030"_s}),
              u"RC-0010"_s);
    // Four digits are a minimum width, not a limit.
    EXPECT_EQ(nextDocumentNumber(u"RC"_s, {u"RC-9999"_s}), u"RC-10000"_s);
}

// The supplier comes to the till without its tax number, so saving must change the stored row
// rather than replace it. Removing makes the supplier inactive; its row and its product link stay.
TEST_F(InventoryModuleTest, SuppliersKeepWhatTheTillDoesNotShow) {
    database.put(MirrorSupplierRow{
        .id = u"apu"_s, .code = u"S1"_s, .name = u"АПУ"_s, .taxId = u"123"_s, .active = true});
    MirrorProductRow milk = productRow(u"milk"_s);
    milk.supplierId = u"apu"_s;
    database.put(milk);
    Supplier supplier = host.answer(SuppliersQuery{})->at(0);
    EXPECT_THAT(supplier.products, ElementsAre(SupplierProduct{u"Сүү"_s, u""_s, u"apu"_s}));
    supplier.phone = u"7000"_s;
    EXPECT_EQ(inventory.places().save(supplier), std::nullopt);
    inventory.removeSupplier(u"apu"_s);
    const MirrorSupplierRow row = *database.find<MirrorSupplierRow>(u"apu"_s);
    EXPECT_EQ(row.taxId, u"123"_s);
    EXPECT_EQ(row.phone, u"7000"_s);
    EXPECT_EQ(row.version, 2);
    EXPECT_EQ(host.answer(SuppliersQuery{})->at(0), (Supplier{.id = u"apu"_s,
                                                              .name = u"АПУ"_s,
                                                              .phone = u"7000"_s,
                                                              .products = {{u"Сүү"_s, u""_s, u"apu"_s}},
                                                              .active = false}));
    Supplier nameless{.name = u" "_s};
    EXPECT_EQ(inventory.places().save(nameless), (Refusal{u"Нэр оруулна уу."_s, u"supplier-name"_s}));
}

TEST_F(InventoryModuleTest, ABranchHasOneDefaultStorageAndEachCodeOnce) {
    Places& places = inventory.places();
    // Gives the field that the refusal points at. Empty text means that the storage was saved and
    // exists from then on.
    const auto refused = [&](const QString& branch, const QString& name, const QString& code) {
        Storage storage{{}, branch, name, code, false};
        const auto refusal = places.save(storage);
        return refusal ? refusal->field : QString();
    };
    EXPECT_EQ(refused(u"east"_s, u" "_s, {}), u"storage-name"_s);
    // A code may not start with a hyphen, hold a blank or a Cyrillic letter, or run to 33
    // characters.
    for (const QString& code : {u"-A"_s, u"A B"_s, u"Ц1"_s, QString(33, u'A')})
        EXPECT_EQ(refused(u"east"_s, u"Цех"_s, code), u"storage-code"_s) << code.toStdString();
    EXPECT_TRUE(office.queued().empty());

    Storage first{{}, u"east"_s, u"Агуулах"_s, u"main"_s, false};
    ASSERT_EQ(places.save(first), std::nullopt);
    EXPECT_TRUE(first.isDefault) << "the only one";
    // Codes are compared without regard to case, and within one branch: the same code passes in
    // west.
    EXPECT_EQ(refused(u"east"_s, u"Цех"_s, u"Main"_s), u"storage-code"_s);
    EXPECT_EQ(refused(u"west"_s, u"Лангуу"_s, u"Main"_s), QString());
    EXPECT_EQ(places.save(first), std::nullopt) << "its own code";
    first.isDefault = false;
    EXPECT_EQ(places.save(first), std::nullopt);
    EXPECT_TRUE(first.isDefault) << "until another one is";

    Storage second{{}, u"east"_s, u"Хөргүүр"_s, {}, true};
    ASSERT_EQ(places.save(second), std::nullopt);
    EXPECT_FALSE(database.find<MirrorStorageRow>(first.id)->isDefault);
    // One for east and one for west, whose single storage was saved by the check of its code
    // above.
    EXPECT_EQ(database.value<qint64>("SELECT COUNT(*) FROM mirror_storages WHERE is_default"), 2);
    EXPECT_THAT(places.archiveStorage(second.id)->text.toStdString(), testing::StartsWith("Үндсэн"));
    // The former default may be archived as such, but not once a transfer names it, even a
    // transfer without lines.
    database.put(MirrorTransferRow{.id = u"1"_s, .toStorageId = first.id, .lines = u"[]"_s});
    EXPECT_EQ(places.archiveStorage(first.id)->text,
              u"Энэ агуулахад шилжүүлэг бүртгэлтэй тул устгах боломжгүй."_s);
}

TEST_F(InventoryModuleTest, ReceiptsOfThisTillAndOfTheServerStandInOneList) {
    const QString lines = u"[{\"product_id\":\"milk\",\"quantity_received\":\"1.5005\"}]"_s;
    // Two receipts share the hour, so their order rests on the id: b comes before a in a list that
    // runs from newest to oldest.
    for (const auto& [id, hour] : {std::pair(u"b"_s, 9h), {u"a"_s, 9h}, {u"c"_s, 10h}}) {
        database.put(MirrorGoodsReceiptRow{.id = id,
                                           .reference = u"GR-"_s + id,
                                           .supplierId = u"apu"_s,
                                           .lines = lines,
                                           .receivedAt = Instant(hour)});
    }
    waitFor(host.carryOut(ReceiveStockCommand{{}, u"room"_s, {{u"milk"_s, Thousandths(1000)}}}));
    const GoodsReceipts& receipts = inventory.receipts();
    EXPECT_EQ(receipts.count(), 4);
    const auto first = receipts.page(nullptr, 2);
    ASSERT_EQ(first.size(), 2u);
    EXPECT_EQ(first[0].reference, u"RC-0001"_s);
    EXPECT_EQ(first[0].actorLabel, u"Болд"_s);
    // The fourth decimal is dropped: 1.5005 becomes 1500 thousandths.
    EXPECT_EQ(first[1].lines.at(0), (StockQuantityLine{u"milk"_s, Thousandths(1500), Tugriks()}));
    // A page goes on after the receipt it is given: c ended the first page, so b and a follow.
    const auto rest = receipts.page(&first[1], 9);
    ASSERT_EQ(rest.size(), 2u);
    EXPECT_EQ(rest[0].id, u"b"_s);
    // Counts the supplier's receipts from the oldest: a is 1, b 2, c 3. RC-0001 has no supplier
    // and doesn't enter.
    EXPECT_EQ(receipts.numberWithSupplier(rest[1]), 1);
    EXPECT_EQ(receipts.numberWithSupplier(rest[0]), 2);
    EXPECT_EQ(receipts.numberWithSupplier(first[1]), 3);
}

TEST_F(InventoryModuleTest, ARefusedDeliveryStaysInTheListAlsoOnItsSecondWay) {
    const GoodsReceipt delivery{
        .storageId = u"room"_s, .lines = {{u"milk"_s, Thousandths(1000), Tugriks(900)}}, .receivedAt = now()};
    ASSERT_TRUE(std::holds_alternative<ReceivedGoods>(inventory.receiveGoods(delivery)));
    // The pattern ends at goods-receipts, so the finalize request, whose path goes on, doesn't
    // match.
    const OutboxRecordRow create =
        *database.first<OutboxRecordRow>("WHERE payload ->> '$.path' LIKE '%/goods-receipts' ORDER BY seq");
    settle(database, create, u"rejected"_s, {});
    const GoodsReceipts& receipts = inventory.receipts();
    ASSERT_EQ(receipts.page(nullptr, 9).size(), 1u);
    EXPECT_TRUE(receipts.page(nullptr, 9).front().isRefused);
    // Rejecting the creation marked the receipt as refused; sending it again takes the mark away,
    // and the list must still hold it once.
    sendAgain(database, create.operationId, u"bold"_s);
    ASSERT_EQ(receipts.page(nullptr, 9).size(), 1u);
    EXPECT_FALSE(receipts.page(nullptr, 9).front().isRefused);
    EXPECT_EQ(receipts.count(), 1);
}

TEST_F(InventoryModuleTest, AProductIsNeededAsLongAsItsTransferIsOpen) {
    const auto put = [&](const QString& id, const QString& status, const QString& product) {
        database.put(MirrorTransferRow{
            .id = id, .status = status, .lines = u"[{\"product_id\":\"%1\"}]"_s.arg(product)});
    };
    // Partly received transfers and drafts hold on to their products, received ones don't. The
    // draft is a local document with item_id where the mirror has product_id, and "mil" makes sure
    // that a part of an id doesn't match.
    put(u"1"_s, u"partially_received"_s, u"milk"_s);
    put(u"2"_s, u"received"_s, u"rice"_s);
    database.put(LocalTransferRow{
        .id = u"3"_s, .status = u"draft"_s, .document = u"{\"lines\":[{\"item_id\":\"tea\"}]}"_s});
    for (const auto& [product, isNeeded] :
         {std::pair(u"milk"_s, true), {u"tea"_s, true}, {u"rice"_s, false}, {u"mil"_s, false}})
        EXPECT_EQ(!host.answer(ProductInSupplyQuery{{}, product}).isEmpty(), isNeeded)
            << product.toStdString();
}

}  // namespace
}  // namespace zeq
