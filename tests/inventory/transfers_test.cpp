/*
 * Takes transfers between two storages from draft to dispatch, arrival in parts, cancellation and
 * refusal by the server. Each step is checked in three places: the transfer as it is read back,
 * the operations queued for the server, and the stock levels on the till. The order matters: goods
 * leave the source on dispatch, reach the target on receipt, and what is still on its way returns
 * to the source on cancellation. Settling outbox records by hand plays the server's part, and a
 * last test reads the server's own form of a transfer.
 */
#include "app/inventory/transfers.h"

#include <gmock/gmock.h>

#include "app/sync/refusals.h"
#include "app/sync/settlement.h"
#include "tests/inventory/stock_office.h"

namespace zeq {
namespace {

using testing::ElementsAre;

class TransfersTest : public testing::Test {
  protected:
    StockOffice office;
    Transfers& transfers = office.inventory.transfers();

    TransfersTest() { office.fill(); }

    // 10 milk and 2.5 rice from "room" to "shop". No stock is booked beforehand, so levels below
    // zero in these tests are simply what was sent.
    TransferDraft draft(std::vector<StockQuantityLine> lines = {{u"milk"_s, Thousandths(10'000)},
                                                                {u"rice"_s, Thousandths(2'500)}}) {
        return {.fromStorageId = u"room"_s, .toStorageId = u"shop"_s, .note = u" Маргааш "_s, .lines = lines};
    }
    Transfer newest() { return transfers.page(nullptr, 1).at(0); }
    // Uses EXPECT because ASSERT returns without a value and so can't stand in a function that
    // returns one.
    Transfer sent() {
        EXPECT_EQ(transfers.dispatch(draft()), std::nullopt);
        return newest();
    }
    QString textOf(const std::optional<Refusal>& refusal) { return refusal ? refusal->text : QString(); }
    // Names both lines on each call, with 0 for what didn't come, and puts the same note on both.
    std::optional<Refusal> receive(qint64 milk, qint64 rice, bool isLast, const QString& note = {}) {
        return transfers.receive(newest().id,
                                 {{u"milk"_s, Thousandths(milk), note}, {u"rice"_s, Thousandths(rice), note}},
                                 isLast);
    }
};

TEST_F(TransfersTest, WhatCannotLeaveIsRefused) {
    // Joins field and text with a bar. An empty part before the bar means that the refusal belongs
    // to no single field. Each case spoils one thing in a draft that is otherwise fine.
    const auto refusal = [&](auto change) {
        TransferDraft wanted = draft();
        change(wanted);
        const auto refused = transfers.dispatch(wanted);
        return refused ? refused->field + u'|' + refused->text : QString();
    };
    EXPECT_EQ(refusal([](auto& wanted) { wanted.fromStorageId.clear(); }),
              u"transfer-from|Эх агуулахаа сонгоно уу."_s);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.toStorageId = u"gone"_s; }),
              u"transfer-to|Хүлээн авах агуулахаа сонгоно уу."_s);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.toStorageId = u"room"_s; }),
              u"transfer-to|Эх болон хүлээн авах агуулах ижил байж болохгүй."_s);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines.clear(); }),
              u"transfer-line-code|Шилжүүлэх бараа нэмээгүй байна."_s);
    const QString wrong = u"|Тоо буруу эсвэл давхардсан мөр байна."_s;
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].productId = u"milk"_s; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].productId = u"haircut"_s; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[1].productId = u"gone"_s; }), wrong);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines[0].quantity = Thousandths(); }), wrong);
    // The same draft that could leave before is refused now, as the source holds nothing and would
    // fall below zero.
    office.blockNegativeStock();
    EXPECT_EQ(refusal([](auto&) {}),
              u"|Эх агуулахад хүрэлцэхгүй байна. Салбар хасах үлдэгдлээр зарахгүй тохиргоотой."_s);
    EXPECT_TRUE(office.queued().empty());
    // Covers the 10 milk exactly. The rice line is dropped because there is still no rice in the
    // source.
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(10'000), u"Тоолсон"_s,
                                      MovementSource::adjustment);
    EXPECT_EQ(refusal([](auto& wanted) { wanted.lines.pop_back(); }), QString());
}

TEST_F(TransfersTest, ADraftKeepsItsNumberAndWhatHasLeftTheCatalogue) {
    // A draft may name a product that the catalogue doesn't have; only dispatching it would be
    // refused.
    ASSERT_EQ(transfers.saveDraft(draft({{u"milk"_s, Thousandths(1000)}, {u"gone"_s, Thousandths(500)}})),
              std::nullopt);
    ASSERT_EQ(transfers.saveDraft(draft()), std::nullopt);
    EXPECT_TRUE(office.queued().empty());
    const auto all = transfers.page(nullptr, 10);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].reference, u"TR-0002"_s);
    EXPECT_EQ(all[1].reference, u"TR-0001"_s);
    EXPECT_EQ(all[1].lines.at(1).productId, u"gone"_s);
    EXPECT_EQ(all[1].note, u"Маргааш"_s);
    // Lists what comes behind the given transfer, newest first, without repeating it.
    EXPECT_THAT(transfers.page(&all[0], 10), ElementsAre(all[1]));

    TransferDraft changed = draft({{u"rice"_s, Thousandths(250)}});
    // Saving under a known id replaces the lines but keeps the number, so TR-0001 stays and now
    // has one line instead of two.
    changed.id = all[1].id;
    ASSERT_EQ(transfers.saveDraft(changed), std::nullopt);
    EXPECT_EQ(transfers.find(changed.id)->reference, u"TR-0001"_s);
    EXPECT_EQ(transfers.find(changed.id)->lines.size(), 1u);
    EXPECT_EQ(transfers.deleteDraft(changed.id), std::nullopt);
    // The draft is gone, so a second deletion finds nothing that could still be changed.
    EXPECT_EQ(textOf(transfers.deleteDraft(changed.id)), u"Зөвхөн ноорог шилжүүлгийг өөрчилнө."_s);
    EXPECT_EQ(transfers.count(), 1);
}

TEST_F(TransfersTest, ADispatchIsTwoOperationsOfOneGroupAndTheDraftIsGone) {
    ASSERT_EQ(transfers.saveDraft(draft()), std::nullopt);
    TransferDraft wanted = draft();
    // Dispatching with the draft's id turns that draft into the transfer; otherwise both would be
    // listed.
    wanted.id = newest().id;
    ASSERT_EQ(transfers.dispatch(wanted), std::nullopt);

    const Transfer transfer = newest();
    EXPECT_EQ(transfers.count(), 1);
    EXPECT_EQ(transfer.id, wanted.id);
    EXPECT_EQ(transfer.status, TransferStatus::dispatched);
    // The number is made anew on dispatch from the day and the last six characters of the id
    // without its dashes, and the draft's running number is given up.
    EXPECT_EQ(transfer.reference, u"TR-20260501-"_s + QString(wanted.id).remove(u'-').right(6).toUpper());
    const auto queued = office.queued();
    ASSERT_EQ(queued.size(), 2u);
    EXPECT_EQ(jsonText(queued[0]["body"]),
              u"{\"id\":\"%1\",\"reference\":\"%2\",\"from_storage_id\":\"room\",\"to_storage_id\":\"shop\","
              "\"note\":\"Маргааш\",\"lines\":[{\"product_id\":\"milk\",\"quantity\":\"10\"},"
              "{\"product_id\":\"rice\",\"quantity\":\"2.5\"}]}"_s.arg(transfer.id, transfer.reference));
    EXPECT_EQ(queued[1]["path"].get<QString>(), u"/inventory/transfers/%1/dispatch"_s.arg(transfer.id));
    EXPECT_EQ(jsonText(queued[1]["body"]), u"{\"staff_id\":\"bold\"}"_s);
    // The transfer is created first and dispatched second. One shared group keeps the two
    // operations together.
    EXPECT_EQ(office.database.value<qint64>("SELECT COUNT(DISTINCT group_id) FROM outbox_records"), 1);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -10'000) << "at once, also off line";
    // The target gains nothing yet: goods under way are in neither storage.
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 0);

    // Without a person to answer for it, dispatch throws and doesn't return a refusal. It must do
    // so before anything is written, which the unchanged count and level show.
    office.staffId.clear();
    EXPECT_THROW(transfers.dispatch(draft()), PersonRequired);
    EXPECT_EQ(transfers.count(), 1);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -10'000);
}

/// The server has taken the transfer, but lets the goods not go.
TEST_F(TransfersTest, WhatTheServerKeepsAsADraftIsPutRightAndSentAgain) {
    // Settles the pending record with the lowest seq, so successive calls follow the order of the
    // queue: creation first, then dispatch.
    const auto settleLast = [&](const QString& state) {
        settle(office.database,
               *office.database.first<OutboxRecordRow>("WHERE state = 'pending' ORDER BY seq"), state, {});
        transfers.forgetTakenDrafts();
    };
    const QString refused = sent().id;
    // The creation is accepted and the dispatch refused, so the server holds a draft. The till
    // shows a draft too and gives the 10 milk back to the source.
    settleLast(u"accepted"_s);
    settleLast(u"rejected"_s);
    EXPECT_EQ(newest().status, TransferStatus::draft);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 0);

    TransferDraft corrected = draft({{u"milk"_s, Thousandths(4000)}});
    corrected.id = refused;
    // Corrects the transfer under its old id, and it is still listed once although the server
    // knows it as well.
    ASSERT_EQ(transfers.saveDraft(corrected), std::nullopt);
    EXPECT_EQ(transfers.find(refused)->lines.size(), 1u);
    EXPECT_EQ(transfers.count(), 1);
    EXPECT_EQ(transfers.page(nullptr, 9).size(), 1u);
    // The server already holds the old id, so sending again cancels that one and creates another.
    // This also clears the refusal that was waiting.
    ASSERT_EQ(transfers.dispatch(corrected), std::nullopt);
    EXPECT_EQ(countRefusals(office.database), 0);
    EXPECT_EQ(transfers.find(refused)->status, TransferStatus::cancelled);
    const auto queued = office.queued();
    // Two operations from the first attempt, then cancellation, creation and dispatch.
    ASSERT_EQ(queued.size(), 5u);
    EXPECT_EQ(queued[2]["path"].get<QString>(), u"/inventory/transfers/%1/cancel"_s.arg(refused));
    EXPECT_NE(queued[3]["body"]["id"].get<QString>(), refused) << "the server knows that one";
    // Only the corrected 4 milk count; nothing of the first 10 is left over.
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -4000);

    // Cancellation and creation go through and the dispatch is refused again, so the second
    // transfer becomes a draft at the server too.
    for (const char16_t* state : {u"accepted", u"accepted", u"rejected"})
        settleLast(QString::fromUtf16(state));
    const QString second = queued[3]["body"]["id"].get<QString>();
    EXPECT_EQ(transfers.find(second)->status, TransferStatus::draft);
    // The server knows this draft, so deleting it leaves a cancelled transfer, unlike a draft kept
    // only here, which disappears.
    EXPECT_EQ(transfers.deleteDraft(second), std::nullopt);
    EXPECT_EQ(transfers.find(second)->status, TransferStatus::cancelled);
}

TEST_F(TransfersTest, WhatHasLeftMeanwhileIsNoDraftAnyMore) {
    ASSERT_EQ(transfers.saveDraft(draft()), std::nullopt);
    TransferDraft open = draft();
    open.id = newest().id;
    // The open draft now stands for a form that was left open while the same transfer went out.
    ASSERT_EQ(transfers.dispatch(open), std::nullopt);
    const QString notDraft = u"Зөвхөн ноорог шилжүүлгийг өөрчилнө."_s;
    EXPECT_EQ(textOf(transfers.saveDraft(open)), notDraft);
    EXPECT_EQ(textOf(transfers.dispatch(open)), notDraft);

    // Refused, and sent again as it was from the list of refusals.
    const OutboxRecordRow create = *office.database.first<OutboxRecordRow>("WHERE 1 ORDER BY seq");
    // With its creation refused, the transfer counts as a draft again.
    settle(office.database, create, u"rejected"_s, {});
    EXPECT_EQ(newest().status, TransferStatus::draft);
    // Now it is on its way a second time. Changing it would make two versions of one transfer, so
    // saving, dispatching and deleting are refused with a text of their own, and the goods count
    // as gone again.
    sendAgain(office.database, create.operationId, u"bold"_s);
    const QString onItsWay = u"Энэ шилжүүлгийг дахин илгээж байна."_s;
    EXPECT_EQ(textOf(transfers.saveDraft(open)), onItsWay);
    EXPECT_EQ(textOf(transfers.dispatch(open)), onItsWay);
    EXPECT_EQ(textOf(transfers.deleteDraft(open.id)), onItsWay);
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -10'000);
}

TEST_F(TransfersTest, GoodsArriveInParts) {
    sent();
    EXPECT_EQ(textOf(receive(0, 0, false)), u"Ирсэн бараа бичнэ үү."_s);
    // One thousandth more than the 10'000 sent is already too much.
    EXPECT_EQ(textOf(receive(10'001, 0, false)),
              u"Илгээснээс их байна. Илгээсэн тоог аваад, илүүг нь «Тоо засах» цонхоор нэмнэ үү."_s);
    EXPECT_EQ(textOf(receive(-1, 0, false)), u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s);
    // 6 of 10 milk and the full 2.5 rice. This is not the last part, so the missing 4 need no
    // reason.
    ASSERT_EQ(receive(6000, 2500, false), std::nullopt);
    EXPECT_EQ(newest().status, TransferStatus::partiallyReceived);
    EXPECT_EQ(newest().lines[0].inTransit(), Thousandths(4000));
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 6000);

    // 4 milk are awaited but only 3 come, and no more will follow, so the difference has to be
    // explained.
    EXPECT_EQ(textOf(receive(3000, 0, true)), u"Илгээснээс өөр тоо ирсэн мөрөнд шалтгааныг бичнэ үү."_s);
    ASSERT_EQ(receive(3000, 0, true, u" Хагарсан "_s), std::nullopt);
    const Transfer transfer = newest();
    EXPECT_EQ(transfer.status, TransferStatus::received);
    EXPECT_EQ(transfer.lines[0].discrepancyNote, u"Хагарсан"_s);
    EXPECT_EQ(transfer.lines[1].discrepancyNote, QString()) << "it came in full";
    // Only this part is sent, 3 and not the total of 9, and the rice line is left out because
    // nothing of it came.
    EXPECT_EQ(jsonText(office.queued().back()["body"]),
              u"{\"lines\":[{\"product_id\":\"milk\",\"quantity\":\"3\",\"discrepancy_note\":\"Хагарсан\"}],"
              "\"complete\":true,\"staff_id\":\"bold\"}"_s);
    // 6000 + 3000. The broken piece is credited to neither storage.
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 9000);
    EXPECT_EQ(textOf(receive(1000, 0, true)), u"Зөвхөн ноорог шилжүүлгийг өөрчилнө."_s);
    EXPECT_EQ(textOf(transfers.cancel(transfer.id, u"Болих"_s)), u"Зөвхөн ноорог шилжүүлгийг өөрчилнө."_s);
}

TEST_F(TransfersTest, WhatIsStillOnItsWayGoesBack) {
    const Transfer transfer = sent();
    ASSERT_EQ(receive(4000, 2500, false), std::nullopt);
    // A reason made only of blanks is as good as none, and the refusal points at its field.
    EXPECT_EQ(transfers.cancel(transfer.id, u"  "_s)->field, u"transfer-cancel-reason"_s);
    ASSERT_EQ(transfers.cancel(transfer.id, u"Зам хаалттай"_s), std::nullopt);
    EXPECT_EQ(newest().status, TransferStatus::cancelled);
    // 10 left and 4 arrived, so 6 come back: -10'000 + 6'000. All the rice had arrived, so none of
    // it returns.
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), -4000);
    EXPECT_EQ(office.level(u"rice"_s, u"room"_s), -2500);
    EXPECT_EQ(office.level(u"milk"_s, u"shop"_s), 4000);
    // Creation, dispatch, receipt and cancellation, with no separate stock movement among them.
    EXPECT_EQ(office.queued().size(), 4u) << "the server moves the stock itself";
}

TEST_F(TransfersTest, ATransferThatTheServerDoesNotKnowMovesItsStockFromHere) {
    // Written straight into the table, so no creation or dispatch is queued for the server. The
    // quantities in the document are whole thousandths: 3000 is 3 pieces.
    office.database.put(LocalTransferRow{
        .id = u"old"_s,
        .reference = u"TR-0007"_s,
        .fromStorageId = u"room"_s,
        .toStorageId = u"shop"_s,
        .status = u"dispatched"_s,
        .document =
            u"{\"lines\":[{\"item_id\":\"milk\",\"requested\":3000,\"dispatched\":3000,\"received\":0,"
            "\"discrepancy_note\":\"\"}],\"arrivals\":[]}"_s});
    // As the server has no such transfer, the arrival is queued as a stock movement of its own.
    ASSERT_EQ(transfers.receive(u"old"_s, {{u"milk"_s, Thousandths(1000), {}}}, false), std::nullopt);
    ASSERT_EQ(transfers.cancel(u"old"_s, u"Болих"_s), std::nullopt);
    const auto queued = office.queued();
    ASSERT_EQ(queued.size(), 2u);
    EXPECT_EQ(queued[0]["movements"][0]["reason"].get<QString>(), u"Шилжүүлэг орсон"_s);
    // 3 were sent and 1 arrived, so cancelling books the remaining 2 back to the source, with the
    // transfer's number as the note.
    EXPECT_EQ(jsonText(queued[1]["movements"]),
              u"[{\"product_id\":\"milk\",\"storage_id\":\"room\",\"delta\":\"2\",\"reason\":\"Шилжүүлэг "
              "цуцалсан\",\"source_type\":\"transfer\",\"source_id\":null,\"staff_id\":\"bold\",\"note\":"
              "\"TR-0007\"}]"_s);
    const Transfer transfer = *transfers.find(u"old"_s);
    // Cancelling doesn't undo what arrived; the 1 piece stays on record.
    EXPECT_EQ(transfer.arrivals.at(0).goods, (std::vector<ArrivedGoods>{{u"milk"_s, Thousandths(1000)}}));
    EXPECT_EQ(transfer.status, TransferStatus::cancelled);
}

TEST(TransferRows, TheServersFormIsReadAsFarAsItGoes) {
    MirrorTransferRow row{.id = u"1"_s, .status = u"partially_received"_s};
    // 0.0005 is less than one thousandth and comes to nothing, so milk is missing from the
    // arrival. The rice line has no dispatched quantity and is read all the same.
    row.lines =
        u"[{\"product_id\":\"milk\",\"quantity_dispatched\":\"2.5\",\"quantity_received\":\"0.0005\"},"
        "{\"product_id\":\"rice\",\"quantity_received\":\"1.5\"}]"_s;
    // The row has totals and one last time, so the received goods become a single arrival at that
    // time.
    row.lastReceivedAt = Instant(9s);
    const Transfer transfer = transferFrom(row);
    EXPECT_EQ(transfer.status, TransferStatus::partiallyReceived);
    EXPECT_EQ(transfer.lines[0].dispatched, Thousandths(2500));
    EXPECT_EQ(transfer.arrivals,
              (std::vector<TransferArrival>{{Instant(9s), {{u"rice"_s, Thousandths(1500)}}}}));
    // An empty line doesn't even name its product, and that is an error, not something to skip.
    row.lines = u"[{}]"_s;
    EXPECT_THROW(transferFrom(row), FeedFormatException);
}

}  // namespace
}  // namespace zeq
