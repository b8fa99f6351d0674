/*
 * Checks how a stock level is put together from a mirrored server figure, an answer to the till
 * and the till's own movements, using an in-memory SQLite database. Most cases follow the same
 * path: rows or movements are written, the state of their outbox record is changed, and the level
 * is read again. The later tests look at what a sale or a correction queues, how movements are
 * listed, and the plain arithmetic of adjustments and entry lines. Quantities are in thousandths
 * of a unit, while mirrored and answered figures are in millionths.
 */
#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/stock_adjustment.h"
#include "app/inventory/stock_journal.h"
#include "app/inventory/stock_levels.h"
#include "app/sync/mirror_apply.h"

namespace zeq {
namespace {

using testing::ElementsAre;

// The tests share one product, "milk", in one storage, "room", so that a single number describes
// the whole stock.
class StockTest : public testing::Test {
  protected:
    Database database{u":memory:"_s};
    StockLevels levels{database};

    // The registration has to stand before the first movement is written, because movement rows
    // carry its tenant id, and figures of another registration must not count.
    StockTest() { database.put(DeviceRegistrationRow{.phase = u"registered"_s, .tenantId = u"shop"_s}); }

    // Goes through the same writer as real corrections, so one call leaves both a local movement
    // and an outbox record. 2500 means 2.5 units.
    void move(qint64 thousandths, Instant at = {}) {
        std::vector<StockMovement> movements{{.itemId = u"milk"_s,
                                              .storageId = u"room"_s,
                                              .delta = Thousandths(thousandths),
                                              .reason = u"Эвдэрсэн"_s,
                                              .occurredAt = at,
                                              .recordedAt = at,
                                              .actorLabel = u"Болд"_s}};
        writeStockMovements(database, movements, {u"bold"_s});
    }
    // The row id is the same on each call, so a second figure takes the place of the first one.
    // 10'000'000 millionths are 10'000 thousandths.
    void setServer(qint64 millionths, qint64 version) {
        database.put(MirrorStockLevelRow{u"1"_s, u"milk"_s, u"room"_s, Millionths(millionths), version});
    }
    void setAnswer(qint64 millionths, qint64 version, const QString& registration = u"shop"_s) {
        database.put(
            StockLevelAnswerRow{registration, u"milk"_s, u"room"_s, Millionths(millionths), version});
    }
    // There is no WHERE clause: the state of every outbox record changes, which is fine as long as
    // a test has made just one.
    void setOutbox(const char* state, int attempts) {
        database.run("UPDATE outbox_records SET state = ?, attempts = ?", QString::fromUtf8(state), attempts);
    }
    /// By both ways, which must agree.
    qint64 level() {
        const auto one = levels.ofItems(u"room"_s, {u"milk"_s}).value(u"milk"_s);
        const auto all = levels.all();
        // With no figure and no movement the full list is empty, and that has to mean the same as
        // the zero quantity which the query by product returns.
        EXPECT_EQ(all.empty() ? Thousandths() : all.at(0).quantity, one);
        return one.value;
    }
};

// One movement of 2'500 stays in place while the figures around it change, so each expected level
// is the figure in force plus 2'500, or the figure alone.
TEST_F(StockTest, ALevelIsTheNewestFigureAndWhatTheTillMovedSince) {
    EXPECT_EQ(level(), 0);
    move(2500);
    EXPECT_EQ(level(), 2500) << "nothing but a movement";
    setServer(10'000'000, 5);
    EXPECT_EQ(level(), 12'500);
    // Both figures have version 5 now. The answer's 8'000 is taken, and 8'000 + 2'500 gives
    // 10'500.
    setAnswer(8'000'000, 5);
    EXPECT_EQ(level(), 10'500) << "an answer wins a tie";
    // Version 6 is newer than the answer's 5, so the mirrored 10'000 is the base again.
    setServer(10'000'000, 6);
    EXPECT_EQ(level(), 12'500);
    setOutbox("pending", 1);
    EXPECT_EQ(level(), 12'500) << "it is on its way";
    // The movement was tried once and its outcome is unknown when the new figure comes. Adding it
    // to 10'000 could count it twice, so the level goes back to the answer's 8'000 + 2'500.
    ToldEntries(database).stockCame(u"milk"_s, u"room"_s);
    EXPECT_EQ(level(), 10'500) << "no answer came, and the new figure may have it already";
    ToldEntries::forget(database);
    EXPECT_EQ(level(), 10'500) << "as long as nobody knows";
    // Once the outcome is known, the movement is no longer added: the mirrored 10'000 stands alone
    // in each of these states.
    for (const char* state : {"accepted", "rejected", "blocked"}) {
        setOutbox(state, 1);
        EXPECT_EQ(level(), 10'000) << state;
    }
    // Version 9 would beat the mirrored 6, but it was answered to another registration. If it
    // counted, the level would be 1'000.
    setAnswer(1'000'000, 9, u"earlier shop"_s);
    EXPECT_EQ(level(), 10'000);
    // -500 millionths are half a thousandth below zero. Cutting off the fraction would show 0 and
    // hide the shortage.
    setServer(-500, 10);
    EXPECT_EQ(level(), -1) << "rounded down";
}

/// The server books a transfer itself and tells the new level with a pull, which may break off behind it.
TEST_F(StockTest, ATransferCountsOnceHoweverFarAPullHasCome) {
    // Leaves what a transfer leaves behind once the server has taken it: a noted movement and an
    // already accepted record. The shared operation id ties the two together.
    const auto dispatch = [&](const QString& id, qint64 change) {
        std::vector<StockMovement> movements{
            {.itemId = u"milk"_s, .storageId = u"room"_s, .delta = Thousandths(change)}};
        noteStockMovements(database, movements, id);
        database.insert(OutboxRecordRow{.operationId = id,
                                        .operationType = u"api.call"_s,
                                        .payload = u"{}"_s,
                                        .state = u"accepted"_s,
                                        .registration = u"shop"_s,
                                        .resolvedAt = now()});
    };
    // Applies one page with a single stock change. The quantity text also serves as the cursor,
    // and hasMore stands for a pull that is not finished yet.
    const auto pull = [&](const char* quantity, int version, bool hasMore) {
        const Json level{{"id", "1"},
                         {"product_id", "milk"},
                         {"storage_id", "room"},
                         {"quantity", quantity},
                         {"version", version},
                         {"updated_at", "2026-01-01T00:00:00Z"}};
        const Json change{{"seq", version},
                          {"entity_type", "stock"},
                          {"entity_id", "1"},
                          {"op", "update"},
                          {"entity", level}};
        applySyncPullPage(
            database,
            parseSyncPullPage({{"changes", {change}}, {"next_cursor", quantity}, {"has_more", hasMore}}));
    };
    setServer(20'000'000, 1);
    // The record is accepted, yet no figure has come since, so the movement still counts: 20'000 -
    // 10'000.
    dispatch(u"first"_s, -10'000);
    EXPECT_EQ(level(), 10'000);
    // The new figure of 10 includes the first transfer. Taking the movement off once more would
    // give 0.
    pull("10", 2, true);
    EXPECT_EQ(level(), 10'000) << "the page has it already";
    // Comes between two pages of one pull, so the first transfer must stay settled while the
    // second one counts: 10'000 - 1'000.
    dispatch(u"second"_s, -1'000);
    EXPECT_EQ(level(), 9'000);
    pull("9", 3, false);
    EXPECT_EQ(level(), 9'000);
}

TEST_F(StockTest, ASaleTakesAllItsGoodsInOneOperation) {
    const Instant time{1'800'000'000s};
    // Quantities sold are given as positive numbers and booked with a minus: 1500 becomes "-1.5".
    // The bag has a zero quantity and leaves no movement.
    recordSaleStock(database,
                    {{},
                     u"sale"_s,
                     u"0042"_s,
                     u"room"_s,
                     time,
                     {{u"milk"_s, Thousandths(1500)}, {u"bag"_s, {}}, {u"bread"_s, Thousandths(2000)}}});
    const auto operation = database.first<OutboxRecordRow>("").value();
    EXPECT_EQ(operation.operationType, u"stock.movement"_s);
    EXPECT_EQ(operation.groupId, u"sale"_s);
    EXPECT_EQ(operation.occurredAt, time);
    EXPECT_EQ(operation.payload,
              u"{\"movements\":["
              "{\"product_id\":\"milk\",\"storage_id\":\"room\",\"delta\":\"-1.5\",\"reason\":\"Борлуулалт\","
              "\"source_type\":\"order\",\"source_id\":null,\"note\":\"0042\"},"
              "{\"product_id\":\"bread\",\"storage_id\":\"room\",\"delta\":\"-2\",\"reason\":\"Борлуулалт\","
              "\"source_type\":\"order\",\"source_id\":null,\"note\":\"0042\"}]}"_s);
    const auto rows = database.all<LocalStockMovementRow>();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_NE(rows[0].id, rows[1].id);
    for (const auto& row : rows)
        EXPECT_EQ(row.operationId, operation.operationId);
    EXPECT_EQ(rows[0].registration, u"shop"_s);

    // Without goods there is nothing to move, so no empty operation is queued and the count stays
    // at the one from before.
    recordSaleStock(database, {{}, u"service only"_s});
    EXPECT_EQ(database.all<OutboxRecordRow>().size(), 1u);
}

TEST_F(StockTest, ACorrectionNamesWhoAnswersForIt) {
    move(-3000, Instant(1'800'000'000s));
    EXPECT_EQ(
        database.value<QString>("SELECT payload FROM outbox_records"),
        u"{\"movements\":[{\"product_id\":\"milk\",\"storage_id\":\"room\",\"delta\":\"-3\","
        "\"reason\":\"Эвдэрсэн\",\"source_type\":\"adjustment\",\"source_id\":null,\"staff_id\":\"bold\"}]}"_s);
    // A sale groups its operation under the sale's id; a correction stands alone.
    EXPECT_EQ(database.first<OutboxRecordRow>("")->groupId, std::nullopt);
}

TEST_F(StockTest, MovementsAreListedNewestFirstAndOfThisBusinessOnly) {
    // Two movements share second 9, so the time alone doesn't give their order: the one written
    // later has to come first.
    for (const auto& [thousandths, second] : {std::pair(1, 5s), {2, 9s}, {3, 9s}})
        move(thousandths, Instant(second));
    // A copy that differs only in its id and registration. If the registration were not looked at,
    // it would turn up as a fourth entry.
    LocalStockMovementRow foreign = database.first<LocalStockMovementRow>("").value();
    foreign.id = u"foreign"_s;
    foreign.registration = u"earlier shop"_s;
    database.insert(foreign);
    const auto deltas = [&](const StockMovementsQuery& portion) {
        std::vector<qint64> deltas;
        for (const StockMovement& movement : readStockMovements(database, portion))
            deltas.push_back(movement.delta.value);
        return deltas;
    };
    EXPECT_THAT(deltas({}), ElementsAre(3, 2, 1));
    const StockMovement newest = readStockMovements(database, {{}, u"milk"_s, 1}).at(0);
    // Continues behind the given movement. Movement 2 has the same time as 3, so a page border
    // drawn by time alone would skip or repeat it. The query holds a pointer, so the movement must
    // outlive it.
    EXPECT_THAT(deltas({.itemId = u"milk"_s, .length = 1, .behind = &newest}), ElementsAre(2));
    EXPECT_THAT(deltas({.days = DateRange{QDate(1970, 1, 2), QDate(1970, 1, 2)}}), ElementsAre());
    EXPECT_THAT(deltas({.source = MovementSource::receipt}), ElementsAre());
    EXPECT_THAT(deltas({{}, u"bread"_s}), ElementsAre());
}

/// Two expired pieces go; they don't come.
TEST(StockAdjustment, ALossIsTakenOffWithOrWithoutItsSign) {
    using enum StockAmountReason;
    using enum StockAmountMode;
    struct Case {
        StockAmountMode mode;
        QString typed;
        StockAmountReason reason;
        qint64 change;
        bool losesMuch = false;
    };
    // The stock is 14 pieces. With a loss as the reason, "2" and "-2" both take 2 off, while a
    // count keeps the sign as typed. A new amount is turned into a difference: 12 - 14 = -2.
    for (const Case& each : {Case{StockAmountMode::change, u"2"_s, expired, -2000},
                             {StockAmountMode::change, u"-2"_s, damaged, -2000},
                             {StockAmountMode::change, u"2"_s, missing, -2000},
                             {StockAmountMode::change, u"14"_s, missing, -14'000},
                             {StockAmountMode::change, u"20"_s, missing, -20'000, true},
                             {StockAmountMode::change, u"2"_s, counted, 2000},
                             {StockAmountMode::change, u"-2"_s, other, -2000},
                             {newAmount, u"12"_s, expired, -2000},
                             {newAmount, u"2"_s, expired, -12'000, true},
                             {newAmount, u"0"_s, expired, -14'000},
                             {newAmount, u"2"_s, counted, -12'000}}) {
        const StockAdjustment adjustment{.mode = each.mode, .amount = each.typed, .reason = each.reason};
        EXPECT_EQ(adjustment.change(Thousandths(14'000), ItemUnit::piece), Thousandths(each.change))
            << labelOf(each.reason).toStdString() << ' ' << each.typed.toStdString();
        EXPECT_FALSE(adjustment.losesMuch(Thousandths(-3000), ItemUnit::piece));
        // Writing off exactly the 14 in stock passes, but 20 is more than there is. Leaving 2 of
        // 14 is flagged for expired goods and not for a count.
        EXPECT_EQ(adjustment.losesMuch(Thousandths(14'000), ItemUnit::piece), each.losesMuch)
            << labelOf(each.reason).toStdString() << ' ' << each.typed.toStdString();
    }
}

TEST(EntryLine, ACostThatLooksLikeASlipIsOdd) {
    struct Case {
        QString cost;
        qint64 before, price;
        bool isOdd;
    };
    // 18000 is odd beside a price of 2800, and also beside an earlier cost of 1800 even though the
    // price is 20'000. 1800 after 18'000 is fine, since it fits the price. With neither price nor
    // earlier cost there is nothing to compare with.
    for (const Case& each : {Case{u"18000"_s, 0, 2800, true},
                             {u"1800"_s, 0, 2800, false},
                             {u"3000"_s, 0, 2800, false},
                             {u"18000"_s, 1800, 20'000, true},
                             {u"180"_s, 1800, 2800, true},
                             {u"2500"_s, 1800, 2800, false},
                             {u"1800"_s, 18'000, 2800, false},
                             {u"0"_s, 1800, 2800, false},
                             {u"900"_s, 0, 0, false}}) {
        EntryLine line{.quantity = u"1"_s, .cost = each.cost};
        line.product.price = Tugriks(each.price);
        // Zero in the table stands for a product without an earlier cost, so the field is left
        // unset instead of being set to 0.
        if (each.before) line.product.cost = Tugriks(each.before);
        EXPECT_EQ(line.hasOddCost(), each.isOdd) << each.cost.toStdString() << ' ' << each.before;
    }
}

}  // namespace
}  // namespace zeq
