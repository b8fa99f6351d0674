/*
 * Follows purchase orders and consignments through their lives: draft, submission, receipt or
 * cancellation for the one, figures, settlement and closing for the other. The fixture adds the
 * preview tables to an office and fills it, and the tests then call the two services and read the
 * newest record back. Only received orders change the stock; consigned goods leave both the level
 * and the outbox alone. The last test uses an office without those tables.
 */
#include <gtest/gtest.h>

#include "app/database/preview_tables.h"
#include "tests/inventory/stock_office.h"

namespace zeq {
namespace {

/// Purchase orders and consignments, which only a preview keeps.
class SuppliesTest : public testing::Test {
  protected:
    StockOffice office;
    // Both references point into the office's inventory, so the office has to be declared before
    // them.
    PurchaseOrders& orders = office.inventory.orders();
    Consignments& consignments = office.inventory.consignments();

    SuppliesTest() {
        // The tables have to exist before an order or consignment is written; an office without
        // them answers with empty lists.
        addPreviewTables(office.database);
        office.fill();
        office.database.put(MirrorSupplierRow{.id = u"apu"_s, .name = u"АПУ"_s, .active = true});
    }
    // Turns "not refused" into an empty string, so that a failing comparison prints the refusal's
    // text.
    static QString textOf(const std::optional<Refusal>& refusal) {
        return refusal ? refusal->text : QString();
    }
    static StockQuantityLine line(const QString& product, qint64 quantity, qint64 cost) {
        return {product, Thousandths(quantity), Tugriks(cost)};
    }
    // By default 10 milk at 900 and 1.5 rice at 999: one line in whole units and one with a
    // fraction that needs rounding. The blanks around the note are there to be trimmed.
    PurchaseOrderDraft order(std::vector<StockQuantityLine> lines = {line(u"milk"_s, 10'000, 900),
                                                                     line(u"rice"_s, 1'500, 999)}) {
        return {.supplierId = u"apu"_s, .storageId = u"room"_s, .note = u" Яаралтай "_s, .lines = lines};
    }
    PurchaseOrder newest() { return orders.all()->at(0); }
};

TEST_F(SuppliesTest, AnOrderIsWrittenSentAndCancelled) {
    ASSERT_EQ(textOf(orders.save(order(), false)), QString());
    EXPECT_EQ(newest().reference, u"PO-0001");
    EXPECT_EQ(newest().note, u"Яаралтай");
    // The half is rounded up to 1499, which makes 10'499 with the milk.
    EXPECT_EQ(newest().total(), Tugriks(9000 + 1499)) << "1.5 kg at 999 is 1 498.5";
    // Deleting the only draft must not set the numbering back: the next order gets 0002 although
    // the list is empty again.
    ASSERT_EQ(orders.deleteDraft(newest().id), std::nullopt);
    ASSERT_EQ(orders.save(order(), false), std::nullopt);
    EXPECT_EQ(newest().reference, u"PO-0002") << "no number comes twice";

    PurchaseOrderDraft again = order();
    // With an id, saving replaces that draft. Without it a second order would appear.
    again.id = newest().id;
    const Instant created = newest().createdAt;
    // Moves the clock so that the time of creation and the time of submission differ and can't be
    // mistaken for each other.
    office.clock.advance(1h);
    ASSERT_EQ(orders.save(again, true), std::nullopt);
    EXPECT_EQ(orders.all()->size(), 1u);
    EXPECT_EQ(newest().createdAt, created);
    EXPECT_EQ(newest().submittedAt, now());
    const QString notDraft = u"Зөвхөн ноорог захиалгыг өөрчилнө."_s;
    // Submitting ends the draft: from here on it can be neither saved nor deleted, only cancelled
    // with a reason that is more than blanks.
    EXPECT_EQ(textOf(orders.save(again, false)), notDraft);
    EXPECT_EQ(textOf(orders.deleteDraft(again.id)), notDraft);
    EXPECT_EQ(textOf(orders.cancel(again.id, u"  "_s)), u"Цуцлах шалтгаанаа бичнэ үү."_s);
    EXPECT_EQ(orders.cancel(again.id, u" Үнэтэй "_s), std::nullopt);
    EXPECT_EQ(newest().cancelReason, u"Үнэтэй");
    // A cancelled order can't be cancelled twice, and the first reason stays.
    EXPECT_EQ(textOf(orders.cancel(again.id, u"Дахин"_s)), notDraft);
    EXPECT_TRUE(office.queued().empty()) << "the server hears nothing of it";
}

TEST_F(SuppliesTest, WhatCannotBeOrderedIsRefused) {
    // Each case starts from an order that would be accepted and spoils one thing, so the refusal
    // can only come from that change.
    const auto refusal = [&](auto change) {
        PurchaseOrderDraft wanted = order();
        change(wanted);
        return textOf(orders.save(wanted, true));
    };
    const QString wrong = u"Тоо эсвэл өртөг буруу мөр байна."_s;
    EXPECT_EQ(refusal([](auto& wanted) { wanted.supplierId.clear(); }), u"Нийлүүлэгч сонгоно уу."_s);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.storageId = u"gone"_s; }),
              u"Хүлээн авах агуулах сонгоно уу."_s);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines.clear(); }), u"Захиалах бараа нэмээгүй байна."_s);
    // A product may stand in one line only; a second milk line makes the order wrong even though
    // its numbers are fine.
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].productId = u"milk"_s; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].productId = u"haircut"_s; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].quantity = {}; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].unitCost = Tugriks(-1); }), wrong);
    // A refused order leaves no trace, not even as a draft.
    EXPECT_TRUE(orders.all()->empty());
    office.staff.set(StaffAccess{.staffId = u"nomin"_s, .displayName = u"Номин"_s, .roles = {u"cashier"_s}});
    EXPECT_NE(textOf(orders.save(order(), true)), QString());
}

TEST_F(SuppliesTest, AnOrderIsReceivedInPartsAtItsCosts) {
    ASSERT_EQ(orders.save(order(), true), std::nullopt);
    const QString id = newest().id;
    // Receives against the order's id and tells only whether goods were booked or refused.
    const auto receive = [&](std::vector<StockQuantityLine> lines) {
        return std::holds_alternative<ReceivedGoods>(office.inventory.receiveGoods(
            {.storageId = u"room"_s, .supplierId = u"apu"_s, .lines = lines, .receivedAt = now()}, id));
    };
    // 4 of the 10 milk come, so 6 are still awaited and the order stays open.
    EXPECT_TRUE(receive({line(u"milk"_s, 4'000, 900)}));
    EXPECT_EQ(newest().status, PurchaseOrderStatus::partiallyReceived);
    EXPECT_EQ(newest().lines[0].awaited(), Thousandths(6'000));
    EXPECT_FALSE(receive({}));
    // Completes the milk and brings 2 rice where 1.5 were ordered. More than ordered is taken as
    // long as the line is still awaited.
    EXPECT_TRUE(receive({line(u"milk"_s, 6'000, 900), line(u"rice"_s, 2'000, 999)}));
    EXPECT_EQ(newest().status, PurchaseOrderStatus::received);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 10'000);
    // Only the two deliveries that were booked count; the empty one left no receipt.
    EXPECT_EQ(office.inventory.receipts().count(), 2);
    EXPECT_EQ(office.host.answer(CatalogProductsQuery{})->find(u"milk"_s)->cost, Tugriks(900));
    EXPECT_FALSE(receive({line(u"milk"_s, 1'000, 900)})) << "nothing is awaited any more";
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 10'000);
}

TEST_F(SuppliesTest, ConsignedGoodsAreNeverTheShopsStock) {
    ASSERT_EQ(consignments.start({u"apu"_s, u"room"_s, {}, {line(u"milk"_s, 10'000, 1500)}}), std::nullopt);
    const auto shown = [&] { return consignments.all()->at(0); };
    const QString id = shown().id;
    // The figures are added to what the consignment already holds; they don't replace it.
    const auto add = [&](qint64 arrived, qint64 sold, qint64 returned) {
        return textOf(consignments.addFigures(
            id, {{u"milk"_s, Thousandths(arrived), Thousandths(sold), Thousandths(returned)}}));
    };
    EXPECT_EQ(shown().reference, u"CN-0001");
    EXPECT_EQ(shown().settlement(), SettlementStatus::unsettled);
    // 10 arrived, 3 are sold and 2 go back, which leaves 5. Selling 6 more is therefore refused.
    EXPECT_EQ(add(0, 3'000, 2'000), QString());
    EXPECT_EQ(add(0, 6'000, 0), u"Зарагдсан болон буцаасан нь ирсэн тооноос хэтэрч болохгүй."_s);
    EXPECT_EQ(add(1'000, -1'000, 0), u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s);
    // The two refused calls changed nothing: 10 - 3 - 2 = 5 left, and 3 sold at 1500 make 4500
    // owed.
    EXPECT_EQ(shown().lines[0].left(), Thousandths(5'000));
    EXPECT_EQ(shown().owed(), Tugriks(4500));

    EXPECT_EQ(std::get<Tugriks>(consignments.settle(id)), Tugriks(4500));
    EXPECT_EQ(shown().settlement(), SettlementStatus::settled);
    EXPECT_EQ(std::get<Refusal>(consignments.settle(id)).text, u"Төлөх зүйл алга."_s);
    // One more piece sold after the settlement opens a new debt of 1500 beside the 4500 already
    // paid, hence partially settled.
    EXPECT_EQ(add(0, 1'000, 0), QString());
    EXPECT_EQ(shown().settlement(), SettlementStatus::partiallySettled);
    // Closing stops new figures but not the payment of what is still owed.
    EXPECT_EQ(consignments.close(id), std::nullopt);
    EXPECT_EQ(add(0, 1'000, 0), u"Консигнаци хаагдсан байна."_s);
    EXPECT_EQ(std::get<Tugriks>(consignments.settle(id)), Tugriks(1500)) << "what is owed stays owed";
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 0);
    EXPECT_TRUE(office.queued().empty());
}

TEST_F(SuppliesTest, WhatPapersNameStays) {
    const auto refusals = [&] {
        return std::pair(textOf(office.inventory.removeSupplier(u"apu"_s)),
                         textOf(office.inventory.archiveStorage(u"room"_s)));
    };
    ASSERT_EQ(orders.save(order(), false), std::nullopt);
    EXPECT_EQ(refusals(), std::pair(u"Энэ нийлүүлэгчид захиалга бүртгэлтэй тул устгах боломжгүй."_s,
                                    u"Энэ агуулах руу захиалга бүртгэлтэй тул устгах боломжгүй."_s));
    // With the order gone its hold ends, so the refusals that follow can come only from the
    // consignment.
    ASSERT_EQ(orders.deleteDraft(newest().id), std::nullopt);
    ASSERT_EQ(consignments.start({u"apu"_s, u"room"_s, {}, {line(u"milk"_s, 1'000, 1500)}}), std::nullopt);
    // Even a closed consignment keeps its supplier and storage from being removed.
    ASSERT_EQ(consignments.close(consignments.all()->at(0).id), std::nullopt);
    EXPECT_EQ(refusals(), std::pair(u"Энэ нийлүүлэгчид консигнаци бүртгэлтэй тул устгах боломжгүй."_s,
                                    u"Энэ агуулахад консигнаци бүртгэлтэй тул устгах боломжгүй."_s));
    EXPECT_TRUE(office.queued().empty());
}

// Without the preview tables, reading must give empty lists and not fail, and the inventory has to
// name a reason why orders are refused.
TEST(ShopTill, KeepsNoSuchRecords) {
    StockOffice office;
    EXPECT_FALSE(office.inventory.ordersRefusal().isEmpty());
    EXPECT_TRUE(office.inventory.orders().all()->empty());
    EXPECT_TRUE(office.inventory.consignments().all()->empty());
}

}  // namespace
}  // namespace zeq
