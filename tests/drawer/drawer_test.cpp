/*
 * Takes a drawer through its days and compares what it stores, prints and tells the server. The
 * first tests drive a DrawerTill: they open a day, move cash, close it with counted notes, and
 * move the clock by hand where time matters. The DrawerClose, DrawerOpening and DrawerRights tests
 * need no till and hand small values to the functions behind a close: its stored form, the
 * server's payload, the cash that stays, the reason for a gap and the right to close.
 */
#include <gmock/gmock.h>

#include "app/drawer/closed_day_summary.h"
#include "app/drawer/drawer_json.h"
#include "tests/drawer/drawer_till.h"

using namespace zeq;
using testing::ElementsAre;

namespace {

// Takes the newest close by seq and gives a null Json when none was queued, so a missing message
// fails the comparisons that follow.
Json payloadOf(Database& database) {
    const auto row =
        database.first<OutboxRecordRow>("WHERE operation_type = 'drawer.close' ORDER BY seq DESC");
    return row ? *parseJson(row->payload.toUtf8()) : Json();
}

}  // namespace

TEST(Drawer, ADayFromItsOpeningToItsClose) {
    DrawerTill till;
    EXPECT_FALSE(till.isOpen());
    till.drawer.moveCash(Tugriks(500), DrawerMoveReason::bank, {});
    EXPECT_TRUE(till.state().moves.empty()) << "there is no day to move cash in";

    till.drawer.openDay(Tugriks(50000));
    EXPECT_TRUE(till.isOpen());
    const DrawerDay day = *till.state().openDay;
    EXPECT_EQ(day.businessDate, QDate(2026, 3, 14));
    EXPECT_EQ(QStringList({day.openedBy, day.branchId}), (QStringList{u"Сараа"_s, u"branch"_s}));
    // The second opening must leave the whole day as it was, its 50000 of opening cash included.
    till.drawer.openDay(Tugriks(1));
    EXPECT_EQ(till.state().openDay, day) << "a day that is open isn't opened again";

    till.clock.advance(1h);
    till.drawer.moveCash(Tugriks(-2000), DrawerMoveReason::other, u"Ус: 2 ш"_s);
    till.drawer.moveCash(Tugriks(3000), DrawerMoveReason::change, {});
    // A move of nothing isn't recorded, which is why two moves stand there after three calls.
    till.drawer.moveCash(Tugriks(0), DrawerMoveReason::bank, {});
    ASSERT_EQ(till.state().moves.size(), 2u);
    EXPECT_EQ(till.state().moves[0].note, u"Ус: 2 ш"_s);

    till.clock.advance(8h);
    // Expected is 50000 - 2000 + 3000 = 51000, and the notes make 2 x 20000 + 10000 + 2 x 500 =
    // 51000, so the day closes without a gap.
    const DrawerDayClose close = till.close({{20000, 2}, {10000, 1}, {500, 2}});
    EXPECT_EQ(close.expected(), Tugriks(51000));
    EXPECT_EQ(close.counted(), Tugriks(51000));
    EXPECT_FALSE(till.isOpen());
    // The moves and the open day are gone, and what remains describes the last close. Nothing was
    // said about cash to keep and no earlier close gives a sum, so lastKept is a known zero, not
    // an empty value.
    EXPECT_EQ(till.state(), (DrawerState{.lastClosedAt = now(),
                                         .lastClosedId = close.day.id,
                                         .lastKept = Tugriks(),
                                         .mark = DrawerMark()}));

    const Json payload = payloadOf(till.database);
    EXPECT_EQ(payload["opened_at"], "2026-03-14T01:05:00.000Z");
    EXPECT_EQ(payload["expected_cash"], 51000);
    EXPECT_EQ(payload["cash_out"], 2000);
    // Three kinds of notes were counted, yet nine entries are sent: the server also hears of kinds
    // with no notes.
    EXPECT_EQ(payload["notes"].size(), 9u);
    const auto summaries = till.closedDays();
    ASSERT_EQ(summaries.size(), 1u);
    EXPECT_EQ(summaries[0], closedDaySummaryOf(close));
    // Nothing was sold and the till has just the cash method switched on, yet card, QPay and
    // transfer stand in the summary with cash. That differs from waysOf, which leaves out a way
    // that is off and has no sum.
    QStringList ways;
    for (const auto& tender : summaries[0].tenders)
        ways << tender.label;
    EXPECT_EQ(ways, (QStringList{u"Бэлэн"_s, u"Карт"_s, u"QPay"_s, u"Шилжүүлэг"_s}))
        << "StorePay and credit only where there was some";
}

TEST(Drawer, ClosesAndTheirMessageStandOrFallTogether) {
    DrawerTill till;
    till.drawer.openDay(Tugriks(0));
    // The trigger makes the write of the server's message fail. The day must then still be open,
    // so the close and its message have to share one transaction.
    till.database.run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'full'); END");
    EXPECT_THROW(till.close({}), Failure);
    EXPECT_TRUE(till.isOpen());
}

TEST(Drawer, AnotherBusinessesDaysAreNeverSeen) {
    DrawerTill till;
    till.drawer.openDay(Tugriks(7000));
    // Days belong to the tenant of the registration. Under the other tenant a day can be opened
    // and closed without touching the first, which is still open with its 7000 when the
    // registration changes back.
    till.database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"other"_s});
    EXPECT_FALSE(till.isOpen());
    till.drawer.openDay(Tugriks(1));
    till.clock.advance(1h);
    till.drawer.closeDay(till.drawer.closeOf({}));
    till.database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"tenant"_s});
    EXPECT_EQ(till.state().openDay->openingCash, Tugriks(7000));
    EXPECT_EQ(till.state().lastClosedAt, std::nullopt);
}

TEST(Drawer, StoredClosesThatCantBeReadAreStillClosedDays) {
    DrawerTill till;
    till.drawer.openDay(Tugriks(100));
    const DrawerDayClose close = till.close({{100, 1}});
    // Breaks the stored JSON but not the row. The closing time is still known, while the kept sum
    // is empty and the day drops out of the list of closed days.
    till.database.run("UPDATE local_drawer_days SET close = '{'");
    EXPECT_EQ(till.state().lastClosedAt, close.day.closedAt);
    EXPECT_EQ(till.state().lastKept, std::nullopt);
    EXPECT_TRUE(till.closedDays().empty());
    // With a printer set, noPrinter can't be the answer, so the refusal comes from the unreadable
    // close.
    till.printer.set(PrinterConfig{});
    EXPECT_EQ(waitFor(till.host.carryOut(PrintDrawerDayCommand{{}, close.day.id})), PrintProblem::unreadable);
}

TEST(Drawer, PrintsAClosedDayAgain) {
    DrawerTill till;
    till.drawer.openDay(Tugriks(100));
    const QString id = till.close({}).day.id;
    EXPECT_EQ(waitFor(till.host.carryOut(PrintDrawerDayCommand{{}, id})), PrintProblem::noPrinter);
    till.printer.set(PrinterConfig{});
    EXPECT_FALSE(waitFor(till.host.carryOut(PrintDrawerDayCommand{{}, id})));
    EXPECT_EQ(waitFor(till.host.carryOut(PrintDrawerDayCommand{{}, u"gone"_s})), PrintProblem::unreadable);
    // Just the second command printed: the first had no printer and the third names a day that
    // doesn't exist.
    EXPECT_EQ(till.printed.size(), 1u);
}

TEST(Drawer, WaysThatAreSwitchedOffStandThereOnlyWithASum) {
    DrawerTill till;
    const auto ways = [&](const DrawerDayTotals& totals) {
        QStringList keys;
        for (const SalesPart& part : till.drawer.waysOf(totals))
            keys << QString::fromUtf16(part.key);
        return keys.join(u' ');
    };
    EXPECT_EQ(ways({}), u"cash");
    // QPay and credit are off here but have a sum, so they are listed. Cash is listed even at
    // zero.
    EXPECT_EQ(ways({.qpaySales = Tugriks(5), .creditSales = Tugriks(7)}), u"cash qpay credit");
    // Card comes on through its payment method, credit through a member list that allows loans.
    // Both then stand there without a sum.
    till.database.put(MirrorPaymentMethodRow{.id = u"card"_s, .kind = u"card"_s, .enabled = true});
    till.members.set(Members({{.id = u"bold"_s, .loanEnabled = true}}));
    EXPECT_EQ(ways({}), u"cash card credit");
}

TEST(DrawerClose, ReadsWhatOlderTillsStored) {
    const DrawerDay day{.id = u"day"_s, .openingCash = Tugriks(100)};
    EXPECT_EQ(drawerCloseFromJson(day, u"[]"_s), std::nullopt);
    // Bad entries are dropped one by one and the rest is kept. The sale count is text, so it stays
    // 0; the note "x" and the bare 7 are skipped, leaving 2 x 500 = 1000. The moves with the time
    // "soon" and the amount "5" go too. A reason is split at its first colon, so "Хаан: 2" stays
    // whole as the note, and the unknown "gift" reads as other.
    const auto close = drawerCloseFromJson(day,
                                           uR"({"figures": {"cash_sales": 500, "sale_count": "3"},
        "notes": [{"note": 500, "count": 2}, {"note": "x"}, 7],
        "moves": [{"at": "2026-03-14T01:00:00Z", "amount": -5, "reason": "bank:Хаан: 2"},
                  {"at": "2026-03-14T01:00:00Z", "amount": 5, "reason": "gift"},
                  {"at": "soon", "amount": 5}, {"at": "2026-03-14T01:00:00Z", "amount": "5"}]})"_s);
    ASSERT_TRUE(close);
    EXPECT_EQ(close->totals, DrawerDayTotals{.cashSales = Tugriks(500)});
    EXPECT_EQ(close->keep, Tugriks(1000)) << "everything was kept";
    ASSERT_EQ(close->moves.size(), 2u);
    EXPECT_EQ(moveText(close->moves[0]), u"Банк · Хаан: 2"_s);
    EXPECT_EQ(moveText(close->moves[1]), u"Бусад"_s);
    EXPECT_EQ(close->moves[0].dayId, u"day"_s);
}

// The day is handed to the reader again, and the rest has to come back from the JSON. A new field
// is tested here only if it gets a value other than its default.
TEST(DrawerClose, KeepsEverythingInItsStoredForm) {
    const Instant at = *parseIso(u"2026-03-14T01:00:00Z"_s);
    DrawerDayClose close{
        .day = {.id = u"day"_s, .openedBy = u"Болд"_s},
        .staffId = u"saraa"_s,
        .closedBy = u"Сараа"_s,
        .tillName = u"Касс 1"_s,
        .totals = {.cashSales = Tugriks(1), .refunds = Tugriks(2), .refundCount = 3, .saleCount = 4},
        .notes = {{500, 2}},
        .reason = u"Бусад"_s,
        .moves = {{.dayId = u"day"_s, .by = u"Болд"_s, .note = u"а"_s, .at = at, .amount = Tugriks(-5)}},
        .mark = DrawerMark{u"s"_s, u"r"_s, u"c"_s, {u"open"_s}}};
    EXPECT_EQ(drawerCloseFromJson(close.day, drawerCloseJson(close)), close);
}

TEST(DrawerClose, TellsTheServerOnlyWhatItAsksFor) {
    const DrawerDayClose close{.day = {.id = u"day"_s, .businessDate = {2026, 3, 14}},
                               .staffId = QString(),
                               .notes = {{10, 1}},
                               .reason = u"Тоолоход алдсан"_s};
    Json payload = drawerClosePayload(close);
    // A missing opening time is sent as null, while an empty branch or staff id is left out
    // altogether.
    EXPECT_TRUE(payload["opened_at"].is_null());
    EXPECT_FALSE(payload.contains("branch_id") || payload.contains("staff_id"));
    EXPECT_EQ(payload["reason"], "Тоолоход алдсан");
    // One note of 10 against an expected 0 is a gap, so its reason is sent. Without the note both
    // sides are 0 and the reason is sent empty, though the close still holds it.
    DrawerDayClose balanced = close;
    balanced.notes.clear();
    EXPECT_EQ(drawerClosePayload(balanced)["reason"], "") << "there is no difference to explain";
}

TEST(DrawerClose, NoMoreStaysThanWasCounted) {
    DrawerDayClose close;
    const auto keep = [&](const DayCloseForm& form, std::optional<Tugriks> last) {
        fillDayClose(close, form, last);
        return close.keep;
    };
    const NoteCounts counts{{1000, 3}};
    // The notes make 3000. With no wish and no earlier sum nothing stays; the last kept 2000 is
    // taken over if the form is silent; a wish for 9000 is cut to the 3000 that are there.
    EXPECT_EQ(keep({.counts = counts}, {}), Tugriks(0));
    EXPECT_EQ(keep({.counts = counts}, Tugriks(2000)), Tugriks(2000));
    EXPECT_EQ(keep({.counts = counts, .keep = Tugriks(9000)}, Tugriks(2000)), Tugriks(3000));
    EXPECT_TRUE(isReasonMissing(close));
    // The reason "other" needs words of its own, and blanks don't count as words. Miscount is
    // enough by itself.
    fillDayClose(close, {.counts = counts, .reason = CashGapReason::other, .reasonText = u"  "_s}, {});
    EXPECT_TRUE(isReasonMissing(close));
    fillDayClose(close, {.counts = counts, .reason = CashGapReason::miscount}, {});
    EXPECT_FALSE(isReasonMissing(close));
}

TEST(DrawerClose, WhatNoNoteCanShowNeedsNoReason) {
    // With nothing counted the gap is the opening cash: 9 is let pass, 10 needs a reason. The last
    // line has 10 too much instead of too little, and the same limit holds.
    EXPECT_FALSE(isReasonMissing({.day = {.openingCash = Tugriks(9)}}));
    EXPECT_TRUE(isReasonMissing({.day = {.openingCash = Tugriks(10)}}));
    EXPECT_TRUE(isReasonMissing({.notes = {{10, 1}}}));
}

TEST(DrawerOpening, OnlyUnlikelyAmountsAreAskedAbout) {
    struct Case {
        qint64 amount;
        std::optional<Tugriks> kept;
        bool isLarge;
    };
    // Against 50'000 kept the question starts at 500'000, ten times as much. With 0 kept it starts
    // at 1'000'000, and that sum is asked about as well when nothing is known of the last close.
    for (const Case& each : std::vector<Case>{{499'999, Tugriks(50'000), false},
                                              {500'000, Tugriks(50'000), true},
                                              {999'999, Tugriks(0), false},
                                              {1'000'000, Tugriks(0), true},
                                              {1'000'000, {}, true},
                                              {9, Tugriks(1), false},
                                              {19, Tugriks(1), true}})
        EXPECT_EQ(isLargeOpeningCash(Tugriks(each.amount), each.kept), each.isLarge) << each.amount;
}

TEST(DrawerRights, OwnersManagersAndShiftLeadersMayClose) {
    // Any one of the role or the two permissions is enough; a person with none of them may not
    // close.
    EXPECT_FALSE(mayCloseDrawerDay({}));
    EXPECT_TRUE(mayCloseDrawerDay({.roles = {u"owner"_s}}));
    EXPECT_TRUE(mayCloseDrawerDay({.permissions = {u"settings.write"_s}}));
    EXPECT_TRUE(mayCloseDrawerDay({.permissions = {u"shifts.manage"_s}}));
}
