/*
 * Checks how a counter sale gets the number that is called out, how that number moves over the
 * board, and what the kitchen prints or cancels for it. A sale goes in as a command with a wished
 * number, a played server accepts or refuses it, and the results are read from the receipt, the
 * board and the list of printed jobs. Tests that depend on time create their ManualClock before
 * the till, so that the till starts at that time already. The printed jobs pile up within a test
 * unless it clears them.
 */
#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/server/terminal_device.h"
#include "app/sync/sync_messages.h"
#include "app/sync/verdict.h"
#include "tests/kitchen/kitchen_till.h"

using namespace zeq;

namespace {

// Noon at the till, whose midnight is at 16:00 UTC, so the business day is the same date as in
// UTC.
const Instant noon = *parseIso(u"2026-12-31T04:00:00Z"_s);
const QString day = u"2026-12-31"_s;

/// A counter beside others, whose server refuses the numbers that they took.
struct Counter : KitchenTill {
    OrderNumbersModule numbers{database, host};
    // Numbers that the played server refuses because another till is supposed to have them.
    std::set<qint64> taken;
    Observable<TerminalDevice> terminal{{.deviceId = u"till-b"_s}};
    // The number from the last RenumberSaleChange, which stays empty while sales keep the number
    // they asked for.
    QString renumbered;

    Counter() {
        // The base constructor has already started the host with its modules. That list is taken
        // back, two more are added, and the host is started again with all of them.
        std::vector<TillModule> modules = host.modules();
        modules.push_back(numbers.module());
        modules.push_back(
            {.id = u"sync"_s,
             .handlers = {
                 carriesOut<HearVerdictCommand>([this](auto command) { return judge(command); }),
                 carriesOut<PushNowCommand>(
                     [](auto) -> Task<SyncPushRunResult> { co_return SyncPushRunResult(); }),
                 answers<ThisTerminalQuery>([this](auto&) -> auto& { return terminal; }),
                 writes<RenumberSaleChange>([this](auto& change) { renumbered = change.callNumber; })}});
        host.start(std::move(modules));
        // The base writes a branch that sells at tables only; these tests need one with a counter.
        database.run("UPDATE mirror_branches SET sales_channels = '[\"counter\"]'");
    }

    Task<OperationVerdict> judge(HearVerdictCommand command) {
        // Passes over all waiting operations, not just the one asked about. Whatever has no number
        // or a free one stays pending, and the verdict is then read from the stored row of the
        // operation in question.
        for (auto row : database.all<OutboxRecordRow>("WHERE state = 'pending'")) {
            const Json payload = *parseJson(row.payload.toUtf8());
            if (!payload.contains("number") || !taken.contains(payload["number"])) continue;
            row.state = u"rejected"_s;
            row.reasonCode = u"order_numbers.taken"_s;
            database.put(row);
        }
        co_return readVerdict(database, command.operationId);
    }
    NextOrderNumber next() { return *host.answer(NextOrderNumberQuery{}); }
    // Refers to the live board, so an element may change or vanish with the next move or as the
    // clock advances.
    const std::vector<OrderNumber>& active() { return *host.answer(ActiveOrderNumbersQuery{}); }
    // Sells two buuz, given as 2000 thousandths. The label is a wish: the returned receipt carries
    // the number that was really given, which is another one if the server refuses the first.
    LocalReceipt sell(const QString& label, bool takeAway = false) {
        LocalReceipt receipt{
            .id = newUuidV7(), .completedAt = now(), .callNumber = label, .takeAway = takeAway};
        receipt.totals.lines.push_back(
            {.line = {.product = *catalog.products->find(u"buuz"_s), .quantity = Thousandths(2000)}});
        const NumberCounterSaleCommand command{{}, receipt};
        const LocalReceipt numbered = waitFor(host.carryOut(command));
        // The command returns with the number, and the kitchen's ticket may follow later, so the
        // rest of the work is let through before anything is compared.
        settle();
        return numbered;
    }
    // Writes the wish only. A move that isn't allowed leaves the number as it is, without an
    // answer that says so.
    void move(const QString& id, OrderNumberState state) {
        host.write(SetOrderNumberStateChange{{}, id, state});
    }
};

}  // namespace

TEST(OrderNumbers, TheNextOneIsFree) {
    struct {
        // Meant to lie between 1 and 9999; the cases with 0 and 12000 are brought to the nearer
        // end.
        qint64 start;
        // The day on which the last number was given. On another day, or with none, the last
        // number no longer counts.
        const char16_t* lastDay;
        qint64 last;
        // The highest number known from elsewhere, which counts even when the till's own last one
        // is of an earlier day: 130 gives 131 although the row says 500 for yesterday.
        qint64 highest;
        qint64 next;
    } const cases[] = {
        {1, u"2026-12-31", 41, 0, 42},
        {1, u"2026-12-30", 41, 0, 1},
        {1, u"", 0, 0, 1},
        {100, u"2026-12-31", 41, 0, 100},
        {1, u"2026-12-31", 41, 57, 58},
        {7, u"2026-12-31", 9999, 0, 7},
        {0, u"", 0, 0, 1},
        {12000, u"", 0, 0, 9999},
        {100, u"2026-12-30", 500, 130, 131},
    };
    // On the same day 41 gives 42, unless the start is higher: with a start of 100 it gives 100.
    // If others are at 57, it gives 58. After 9999 it goes back to the start, here 7.
    for (const auto& one : cases) {
        const LocalCounterNumberingRow row{.startNumber = one.start,
                                           .businessDate = QString::fromUtf16(one.lastDay),
                                           .lastNumber = one.last};
        EXPECT_EQ(nextCounterNumber(row, day, one.highest), one.next) << one.start << ' ' << one.last;
    }
}

// Starting at 9998 leaves two numbers before the end. The third sale can't go back to the start,
// as 9998 and 9999 are both in the list, so it gets 1. The next ones follow with 2, 3 and 4
// although 9999 still stands in the list.
TEST(OrderNumbers, BeginAnewAfterTheHighestOne) {
    LocalCounterNumberingRow row{.startNumber = 9998, .businessDate = day};
    std::vector<OrderNumber> numbers;
    std::vector<qint64> given;
    for (int sale = 0; sale < 6; ++sale) {
        given.push_back(nextCounterNumber(row, day, highestNumberOf(numbers, {}), numbers));
        // Here the test keeps the row itself, as the function only reads it.
        row.lastNumber = given.back();
        numbers.push_back({.number = given.back()});
    }
    EXPECT_EQ(given, (std::vector<qint64>{9998, 9999, 1, 2, 3, 4}));
}

TEST(OrderNumbers, GoOneWayThroughTheirStates) {
    using enum OrderNumberState;
    // All sixteen pairs are tried against these four. Handed and cancelled are ends, staying in a
    // state is no move, and nothing goes from preparing to handed without being ready.
    const std::set<std::pair<OrderNumberState, OrderNumberState>> allowed{
        {preparing, ready}, {ready, handed}, {preparing, cancelled}, {ready, cancelled}};
    for (const auto from : {preparing, ready, handed, cancelled}) {
        for (const auto to : {preparing, ready, handed, cancelled})
            EXPECT_EQ(canMoveOrderNumber(from, to), allowed.contains({from, to}));
    }
}

TEST(OrderNumbers, ASaleIsCalledAndHandedOver) {
    const ManualClock clock(noon);
    Counter counter;
    // Blanks are cut off and the letter is made a capital, so " а " and 5 give "А5".
    EXPECT_TRUE(counter.numbers.saveNumbering(u" а "_s, 5));
    EXPECT_EQ(counter.next().label(), u"А5"_s);
    // The choice belongs to one sale: it goes to that number, and the screen is back at eating
    // here for the next guest.
    counter.host.answer(CounterScreenState{}).set({.takeAway = true});
    EXPECT_EQ(counter.sell(u"А5"_s, true).callNumber, u"А5"_s);
    EXPECT_EQ(counter.next().label(), u"А6"_s);
    EXPECT_FALSE(counter.host.answer(CounterScreenState{})->takeAway);
    EXPECT_EQ(counter.jobs, QStringList{u"Гал тогоо: ZEQ kitchen А5"_s});

    ASSERT_EQ(counter.active().size(), 1u);
    // A copy, because the number leaves the board before the test is done with its id.
    const OrderNumber number = counter.active()[0];
    EXPECT_EQ(number.summary, u"Бууз ×2"_s);
    EXPECT_TRUE(number.takeAway);
    // Asked for once and read again after each move, so the list has to follow by itself.
    const auto& ready = counter.host.answer(ReadyNumberLabelsQuery{});
    // The guest can't get what isn't ready, so this move is ignored and the number stays in
    // preparing.
    counter.move(number.id, OrderNumberState::handed);
    EXPECT_EQ(counter.active()[0].state, OrderNumberState::preparing);
    counter.move(number.id, OrderNumberState::ready);
    EXPECT_EQ(*ready, QStringList{u"А5"_s});
    counter.move(number.id, OrderNumberState::handed);
    EXPECT_TRUE(counter.active().empty());
    EXPECT_EQ(*ready, QStringList());
}

/// The card was declined after all: nobody comes for it.
TEST(OrderNumbers, WhatIsPaidBackIsNeitherMadeNorCalled) {
    ManualClock clock(noon);
    Counter counter;
    // Clears the jobs first, so that the answer holds only what this return printed. The last
    // argument says whether nothing of the sale is left with the guest.
    const auto takeBack = [&](const LocalReceipt& sale, qint64 quantity, bool isWhole) {
        counter.jobs.clear();
        SaleReturnRecord record{.reason = u"Буцаалт"_s};
        record.lines = {{.lineIndex = 0, .quantity = Thousandths(quantity)}};
        counter.host.publish(GoodsReturnedEvent{{}, sale, record, isWhole});
        settle();
        return counter.jobs;
    };
    const LocalReceipt first = counter.sell(u"1"_s);
    // One of two comes back: the cook hears of it, but the number stays for the other. When that
    // one is returned too, the sale is whole and the number goes.
    EXPECT_EQ(takeBack(first, 1000, false), QStringList{u"Гал тогоо: ZEQ cancel 1"_s});
    EXPECT_EQ(counter.active().size(), 1u) << "the other one is still made";
    EXPECT_EQ(takeBack(first, 1000, true), QStringList{u"Гал тогоо: ZEQ cancel 1"_s});
    EXPECT_TRUE(counter.active().empty());

    const LocalReceipt made = counter.sell(u"2"_s);
    // What is ready can't be unmade, so the return prints no cancel ticket. The number leaves the
    // board all the same.
    counter.move(counter.active()[0].id, OrderNumberState::ready);
    EXPECT_EQ(takeBack(made, 2000, true), QStringList());
    EXPECT_TRUE(counter.active().empty());

    // Somebody has taken it off the board first.
    const LocalReceipt offBoard = counter.sell(u"3"_s);
    // Cancelling on the board doesn't tell the cook anything that would make the later cancel
    // ticket needless, so the return still prints it.
    counter.move(counter.active()[0].id, OrderNumberState::cancelled);
    EXPECT_EQ(takeBack(offBoard, 2000, true), QStringList{u"Гал тогоо: ZEQ cancel 3"_s});

    const LocalReceipt cold = counter.sell(u"4"_s);
    clock.advance(3h);
    EXPECT_EQ(takeBack(cold, 2000, true), QStringList()) << "it was eaten, and nobody pressed its number";
    EXPECT_TRUE(counter.active().empty());
}

/// Nothing is taken back from a station that has never heard of it; and what came back isn't printed later.
TEST(OrderNumbers, APrinterThatWasAwayMakesNothingThatIsPaidBack) {
    const ManualClock clock(noon);
    Counter counter;
    // Unlike in the test above, the jobs aren't cleared here, so a paper that comes too early
    // would show up in the next comparison.
    const auto takeBack = [&](const LocalReceipt& sale, qint64 quantity, bool isWhole) {
        SaleReturnRecord record{.reason = u"Буцаалт"_s};
        record.lines = {{.lineIndex = 0, .quantity = Thousandths(quantity)}};
        counter.host.publish(GoodsReturnedEvent{{}, sale, record, isWhole});
        settle();
    };
    // Mends the printers and then retries whatever can be retried, as a person at the till would.
    const auto retry = [&] {
        counter.broken.clear();
        // The loop needs its own copy, because each retry changes the list of entries.
        for (const KitchenDispatchEntry& entry : std::vector(counter.dispatch().entries))
            if (entry.canRetry())
                waitFor(counter.host.carryOut(RetryKitchenDispatchCommand{{}, {entry.number}}));
    };
    counter.broken = {u"Гал тогоо"_s};
    const LocalReceipt whole = counter.sell(u"1"_s);
    // The ticket never came out and both pieces are back, so its entry is dropped instead of being
    // followed by a cancel ticket, and there is nothing left to retry.
    takeBack(whole, 2000, true);
    EXPECT_EQ(counter.log(), QStringList());
    retry();
    EXPECT_EQ(counter.jobs, QStringList());

    // Must be set again, since the retry has mended the printer.
    counter.broken = {u"Гал тогоо"_s};
    const LocalReceipt part = counter.sell(u"2"_s);
    // One of two comes back before the ticket is out. The waiting ticket itself is made smaller,
    // so the cook gets one paper for one piece and no cancel ticket.
    takeBack(part, 1000, false);
    retry();
    EXPECT_EQ(counter.jobs, QStringList{u"Гал тогоо: ZEQ kitchen 2"_s});
    EXPECT_EQ(counter.firstLine, u"1 × Бууз"_s);

    // It may have come out before the paper ended.
    counter.jobs.clear();
    counter.broken = {u"Гал тогоо"_s};
    // With this problem nobody knows whether the cook has the ticket. It can't just be dropped, so
    // the retry prints a cancel ticket and not the order.
    counter.problem = PrintProblem::noPaper;
    const LocalReceipt unsure = counter.sell(u"3"_s);
    takeBack(unsure, 2000, true);
    retry();
    EXPECT_EQ(counter.jobs, QStringList{u"Гал тогоо: ZEQ cancel 3"_s});
}

/// Nobody has put yesterday's first order aside, which the station never got.
TEST(OrderNumbers, AnOldTicketOfTheSameNumberKeepsNoCookAtWork) {
    ManualClock clock(noon);
    Counter counter;
    counter.broken = {u"Гал тогоо"_s};
    counter.sell(u"1"_s);
    // A day later the numbers begin anew, and 1 is given a second time while yesterday's ticket
    // still waits.
    clock.advance(24h);
    counter.broken.clear();
    const LocalReceipt sale = counter.sell(u"1"_s);
    counter.jobs.clear();
    SaleReturnRecord record{.reason = u"Буцаалт"_s};
    record.lines = {{.lineIndex = 0, .quantity = Thousandths(2000)}};
    counter.host.publish(GoodsReturnedEvent{{}, sale, record, true});
    settle();
    // If the return were matched by the number alone, it could find the old ticket that never came
    // out, drop that one and leave the cook at work on today's order.
    EXPECT_EQ(counter.jobs, QStringList{u"Гал тогоо: ZEQ cancel 1"_s});
}

TEST(OrderNumbers, AnotherTillMayBeFaster) {
    const ManualClock clock(noon);
    Counter counter;
    // The sale asks for 12 and is refused, is refused again with 13 and keeps 14. The sale is told
    // of the new number, and the next one is 15.
    counter.taken = {12, 13};
    EXPECT_EQ(counter.sell(u"12"_s).callNumber, u"14"_s);
    EXPECT_EQ(counter.renumbered, u"14"_s);
    EXPECT_EQ(counter.next().number, 15);
    ASSERT_EQ(counter.active().size(), 1u);
    EXPECT_EQ(counter.active()[0].label(), u"14"_s);
    // Five numbers in a row are refused, and that is where the till gives up. The guest still gets
    // 25 on the receipt, but nothing is opened for it, so the board keeps just the earlier 14.
    counter.taken = {20, 21, 22, 23, 24};
    EXPECT_EQ(counter.sell(u"20"_s).callNumber, u"25"_s);
    EXPECT_EQ(counter.active().size(), 1u) << "after five refusals none is opened";
    // A sale without a number stays without one.
    EXPECT_EQ(counter.sell({}).callNumber, QString());
}

// The internet has gone, and both go on selling.
TEST(OrderNumbers, TillsThatHearNothingOfEachOtherCallDifferentOnes) {
    const ManualClock clock(noon);
    // Collects the numbers of both tills, so an insert that fails means that two guests have the
    // same one.
    std::set<QString> called;
    for (const char16_t* device : {u"till-a", u"till-b"}) {
        Counter counter;
        counter.terminal.set({.deviceId = QString::fromUtf16(device)});
        // Both tills know the same two rows from earlier today, 7 from one and 8 from the other.
        // Going on from the highest alone would lead both to 9.
        for (const auto& [id, number] : std::map<QString, qint64>{{u"till-a"_s, 7}, {u"till-b"_s, 8}}) {
            MirrorOrderNumberRow row;
            row.id = id;
            row.branchId = counter.host.answer(CurrentBranchQuery{})->id;
            row.number = number;
            row.businessDate = day;
            // Handed over, so these rows take part in the numbering without standing on the board.
            row.state = u"handed"_s;
            row.deviceId = id;
            counter.database.put(row);
        }
        for (int sale = 0; sale < 3; ++sale)
            EXPECT_TRUE(called.insert(counter.sell(counter.next().label()).callNumber).second);
        EXPECT_EQ(counter.active().size(), 3u) << "each stands once on the board";
    }
}

/// Its line isn't there yet on the first morning after a holiday.
TEST(OrderNumbers, ATillOnItsOwnBeginsAtOneHoweverLongItWasClosed) {
    const ManualClock clock(noon);
    Counter counter;
    counter.terminal.set({.deviceId = u"till-b"_s, .displayName = u"DESKTOP-7"_s});
    // The only trace of earlier sales is this till's own number from three weeks before. It shows
    // no other till to keep away from, and its day is over, so the count begins at 1 and not at
    // 41.
    counter.database.put(MirrorOrderNumberRow{.id = u"sold"_s,
                                              .branchId = u"branch"_s,
                                              .number = 40,
                                              .businessDate = u"2026-12-10"_s,
                                              .state = u"handed"_s,
                                              .deviceId = u"till-b"_s});
    EXPECT_EQ(counter.sell(counter.next().label()).callNumber, u"1"_s);
    EXPECT_EQ(counter.sell(counter.next().label()).callNumber, u"2"_s);
}

/// Two new tills lose their line on the first morning, before anybody has bought anything, or when one has
/// sold already: that one doesn't know of the other.
TEST(OrderNumbers, NewTillsWithoutALineBeginApart) {
    const ManualClock clock(noon);
    const TerminalDevice tills[] = {{.deviceId = u"till-a"_s, .displayName = u"Касс 1"_s},
                                    {.deviceId = u"till-b"_s, .displayName = u"Касс 2"_s}};
    struct {
        // The till that has a number 7 of today on record, or empty if nobody has sold yet.
        const char16_t* soldBefore;
        QStringList called;
    } const cases[] = {{u"", {u"1"_s, u"2"_s, u"501"_s, u"502"_s}},
                       {u"till-a", {u"8"_s, u"9"_s, u"1001"_s, u"1002"_s}},
                       {u"till-b", {u"501"_s, u"502"_s, u"8"_s, u"9"_s}}};
    // Without any sale the tills begin at 1 and 501. A till that finds its own 7 goes on with 8,
    // and the other begins far away from it: at 1001 if the second till is the new one, at 501 if
    // the first is.
    for (const auto& one : cases) {
        QStringList called;
        for (const TerminalDevice& till : tills) {
            // Each till starts from nothing but the row below, so the second one doesn't hear what
            // the first has just called.
            Counter counter;
            counter.terminal.set(till);
            const QString device = QString::fromUtf16(one.soldBefore);
            if (!device.isEmpty()) {
                counter.database.put(MirrorOrderNumberRow{.id = u"sold"_s,
                                                          .branchId = u"branch"_s,
                                                          .number = 7,
                                                          .businessDate = day,
                                                          .state = u"handed"_s,
                                                          .deviceId = device});
            }
            for (int sale = 0; sale < 2; ++sale)
                called << counter.sell(counter.next().label()).callNumber;
        }
        EXPECT_EQ(called, one.called);
    }
}

TEST(OrderNumbers, ShowWhatTheServerHasAndWhatWaits) {
    ManualClock clock(noon);
    Counter counter;
    // Each number becomes ready as many minutes from now as its value, so 4 is ready after 3 and
    // stands first in the list of ready ones.
    const auto row = [&](const QString& id, qint64 number, const QString& state, const QString& date) {
        counter.database.put(MirrorOrderNumberRow{.id = id,
                                                  .branchId = u"branch"_s,
                                                  .number = number,
                                                  .businessDate = date,
                                                  .dine = u"here"_s,
                                                  .state = state,
                                                  .createdAt = now(),
                                                  .readyAt = now() + number * 1min});
    };
    row(u"a"_s, 3, u"ready"_s, day);
    row(u"b"_s, 4, u"ready"_s, day);
    // A state that the till doesn't know keeps the number off the board, and so does yesterday's
    // date on the next row.
    row(u"c"_s, 5, u"lost"_s, day);
    row(u"d"_s, 6, u"preparing"_s, u"2026-12-30"_s);
    // Two damaged operations that wait to be sent: one has no business date, the other has its
    // number as text. Neither may appear, nor keep the good rows from appearing.
    for (const Json& payload :
         {Json{{"id", "e"}, {"branch_id", "branch"}, {"number", 7}},
          Json{{"id", "f"}, {"branch_id", "branch"}, {"number", "8"}, {"business_date", "2026-12-31"}}})
        enqueueOutboxOperation(counter.database, {u"order_number.open"_s, now(), payload});
    EXPECT_EQ(*counter.host.answer(ReadyNumberLabelsQuery{}), (QStringList{u"4"_s, u"3"_s}));
    EXPECT_EQ(counter.active().size(), 2u);
    // Nothing is written here: the board empties because the day has changed.
    clock.advance(24h);
    EXPECT_TRUE(counter.active().empty());
}

TEST(OrderNumbers, WhoPaysBeforeMidnightIsCalledAfterIt) {
    // Midnight is at 16:00 UTC.
    ManualClock clock(*parseIso(u"2026-12-31T13:50:00Z"_s));
    Counter counter;
    counter.sell(u"40"_s);
    clock.advance(2h + 5min);
    counter.sell(u"41"_s);
    clock.advance(10min);
    counter.sell(u"1"_s);
    // At 00:05 number 40 is over two hours old and of the day before, so it is gone. Number 41 is
    // of the day before too, but only ten minutes old, and stays beside the new 1.
    ASSERT_EQ(counter.active().size(), 2u) << "the first one went home two hours ago";
    EXPECT_EQ(counter.active()[0].number, 41);
    counter.move(counter.active()[0].id, OrderNumberState::ready);
    EXPECT_EQ(*counter.host.answer(ReadyNumberLabelsQuery{}), QStringList{u"41"_s});
    EXPECT_EQ(counter.next().number, 2);
    // The new day has now come to 40 while yesterday's 41 is still waiting, so 41 is passed over
    // and 42 comes next.
    counter.sell(u"40"_s);
    EXPECT_EQ(counter.next().number, 42) << "two would come when 41 is called";
    // At 02:05 yesterday's 41 has gone as well. What remains are 1 and 40, which are as old as two
    // hours but belong to the current day.
    clock.advance(2h);
    EXPECT_EQ(counter.active().size(), 2u);
}

TEST(OrderNumbers, WhoHasPaidIsCalledAlsoWhenTheOfficeGivesTheCounterUp) {
    ManualClock clock(noon);
    Counter counter;
    MirrorOrderNumberRow row;
    row.id = u"a"_s;
    row.branchId = counter.host.answer(CurrentBranchQuery{})->id;
    row.number = 7;
    row.businessDate = day;
    row.state = u"ready"_s;
    row.createdAt = noon;
    counter.database.put(row);
    // The office takes the counter away while number 7 is ready. The till keeps that way of
    // selling for as long as somebody may still come for an order.
    counter.database.run("UPDATE mirror_branches SET sales_channels = '[\"register\"]'");
    const auto& modes = counter.host.answer(SaleModeSetupQuery{});
    EXPECT_TRUE(modes->has(SaleMode::counter));
    EXPECT_EQ(*counter.host.answer(ReadyNumberLabelsQuery{}), QStringList{u"7"_s});
    row.state = u"handed"_s;
    counter.database.put(row);
    EXPECT_FALSE(modes->has(SaleMode::counter));
    // Put straight into the table as if it came from the server, so the rule that nothing leaves
    // the handed state doesn't apply.
    row.state = u"ready"_s;
    counter.database.put(row);
    EXPECT_TRUE(modes->has(SaleMode::counter));
    // Two hours after the order was opened it no longer holds the counter, although it is still
    // the same day and its state is still ready.
    clock.advance(2h);
    EXPECT_FALSE(modes->has(SaleMode::counter)) << "nobody waits any more";
}

TEST(OrderNumbers, TheSummaryIsShort) {
    EXPECT_EQ(orderLinesSummary({}), QString());
    const OrderLine one{.product = {.name = u"Бууз"_s}};
    const OrderLine half{.product = {.name = u"Бялуу"_s}, .quantity = Thousandths(500)};
    // A line with the default quantity shows its name alone; another quantity follows the name in
    // pieces, so 500 thousandths read as 0.5.
    EXPECT_EQ(orderLinesSummary({one, half}), u"Бууз, Бялуу ×0.5"_s);
    // The text is cut at 200 characters, however long the names are.
    EXPECT_EQ(orderLinesSummary({{.product = {.name = u"б"_s.repeated(300)}}}).size(), 200);
}

// A prefix is empty or one letter, and the start lies from 1 to 9999. Two letters, a digit, 0 and
// 10000 are refused.
TEST(OrderNumbers, OnlyOneLetterStandsBeforeThem) {
    Counter counter;
    struct {
        const char16_t* prefix;
        qint64 start;
        bool saved;
    } const cases[] = {{u"", 1, true},   {u"ү", 9999, true}, {u"аб", 1, false},
                       {u"7", 1, false}, {u"б", 0, false},   {u"б", 10000, false}};
    for (const auto& one : cases)
        EXPECT_EQ(counter.numbers.saveNumbering(QString::fromUtf16(one.prefix), one.start), one.saved);
    // The refused attempts have changed nothing: the last accepted letter still stands, as a
    // capital.
    EXPECT_EQ(counter.numbers.numbering()->prefix, u"Ү"_s);
}

TEST(OrderNumbers, ASaleThatAPowerCutLeftIsCalledAndCookedOnce) {
    Counter till;
    LocalReceipt receipt{.id = newUuidV7(), .completedAt = now(), .callNumber = u"1"_s};
    receipt.totals.lines.push_back(
        {.line = {.product = *till.catalog.products->find(u"tea"_s), .quantity = Thousandths(1000)}});
    // Only the note of the sale is written, without the command that numbers it, which is the
    // state in which a power cut leaves the till.
    till.host.write(NoteCounterSaleChange{{}, receipt});
    // The first start picks the sale up. The second must find that done, and as the jobs are never
    // cleared, another ticket would show as a second entry.
    for (int start = 0; start < 2; ++start) {
        till.kitchen.start();
        till.numbers.start();
        settle();
        // Printing may still be under way after the other work has settled, so the jobs are
        // compared once the kitchen is idle.
        until([&] { return !till.dispatch().busy; });
        EXPECT_EQ(till.jobs, QStringList{u"бар: ZEQ kitchen 1"_s});
        EXPECT_EQ(till.active().size(), 1u);
    }
}

/// Windows sets the time while the till is off: a paid dish is cooked when a person says so.
TEST(OrderNumbers, APaidOrderOutlivesAClockThatWasSet) {
    ManualClock clock(noon);
    Counter till;
    LocalReceipt receipt{.id = newUuidV7(), .completedAt = now(), .callNumber = u"1"_s};
    receipt.totals.lines.push_back(
        {.line = {.product = *till.catalog.products->find(u"tea"_s), .quantity = Thousandths(1000)}});
    till.host.write(NoteCounterSaleChange{{}, receipt});
    // Over an hour seems to have passed since the sale. The number still goes on the board, but
    // the ticket isn't printed by itself: it is listed as not printed, and the retry below brings
    // it out.
    clock.advance(61min);
    till.numbers.start();
    settle();
    EXPECT_EQ(till.active().size(), 1u);
    EXPECT_EQ(till.jobs, QStringList());
    ASSERT_EQ(till.log(), QStringList{u"Бар: хэвлэж чадсангүй"_s});
    waitFor(till.host.carryOut(RetryKitchenDispatchCommand{{}, {till.dispatch().entries[0].number}}));
    EXPECT_EQ(till.jobs, QStringList{u"бар: ZEQ kitchen 1"_s});
}

TEST(OrderNumbers, ADamagedSaleIsLeftAlone) {
    Counter till;
    // The snapshot is no complete JSON, but the row is otherwise a noted counter sale with this
    // till's registration, so the start does come upon it. It must open no number from it and
    // leave the till able to sell.
    till.database.put(LocalParkedOrderRow{.id = u"x"_s,
                                          .kind = u"counter"_s,
                                          .parkedAt = now(),
                                          .snapshot = u"{"_s,
                                          .registration = readRegistrationId(till.database)});
    till.numbers.start();
    settle();
    EXPECT_TRUE(till.active().empty());
    EXPECT_FALSE(till.sell(u"1"_s).callNumber.isEmpty());
}
