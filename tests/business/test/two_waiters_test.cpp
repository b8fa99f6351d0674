/*
 * Plays two tills that want the same dining table, each test once per seed. Tests open the table,
 * order, leave and pay at either till, cut or restore a line, and let news travel with
 * lookAround(). The outcome is read from two sides: holder() looks into the server's book, while
 * lost() and occupancyOf() tell what a till believes. Except for the deleted table, each test
 * closes with expectNothingOpen(), so it must first pay or free what it opened.
 */
#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two waiters at the same tables, each with a till.
class TwoWaiters : public testing::TestWithParam<quint32> {
  protected:
    TwoWaiters() {
        for (const auto& till : business_.tills()) {
            till->signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
    }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    OpenTables& tables(int number) { return till(number)->tables().open(); }
    // The ASSERT macros need a void function and leave only this helper when they fail; the
    // calling test goes on.
    void order(int number) {
        ASSERT_FALSE(editOrder(till(number).order(), addProductsToOrder, till(number).product(tea_), 1));
    }
    // sell() works on the order in hand, so the table is opened first. A LocalReceipt in the
    // outcome means that the sale went through.
    void pay(int number) {
        ASSERT_FALSE(tables(number).open(table_));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till(number).sell()));
    }
    /// Whose guests the server sees at the table; 0: nobody's.
    int holder() {
        // A row counts as open while released_at is absent or null; released rows stay in the book
        // and are skipped. The row's device id then leads to the till's number.
        for (const auto& [id, row] : business_.book().rows(u"dining_table_state"_s)) {
            if (row["table_id"] != table_.toStdString() || !row.value("released_at", Json()).is_null())
                continue;
            for (const auto& till : business_.tills())
                if (row["device_id"] == till->till().tables().open().state()->deviceId.toStdString())
                    return till->number();
        }
        return 0;
    }
    /// The floor shows, and asks for news.
    void lookAround(std::chrono::minutes time) {
        // The end is fixed once, while pass() moves the clock by ten seconds a round, so one
        // minute is at most six rounds. Each round pulls at both tills before time goes on.
        for (const Instant end = now() + time; now() < end; business_.pass(10s))
            for (const auto& till : business_.tills())
                business_.finish(till->till().host().carryOut(SyncPullCommand()));
    }
    // Synchronises first, because a release or a refusal may still be on its way. Then server and
    // tills must agree that the table is free, and no till may hold a refusal.
    void expectNothingOpen() {
        business_.synchronise();
        EXPECT_EQ(holder(), 0);
        for (const int number : {1, 2}) {
            EXPECT_FALSE(tables(number).state()->isInUse(table_)) << number;
            EXPECT_TRUE(readRefusals(till(number).database()).empty()) << number;
        }
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T02:00:00Z"_s), 2, GetParam()};
    const QString table_ = shop::sampleId(u"table-1"_s), tea_ = shop::sampleId(u"product-Кола 0.5 л"_s);
};

// Till 2 seats three guests without a line at a table where till 1 already has two. Till 1 keeps
// it, till 2 is told of the loss but keeps its order, and when till 1 is paid the table passes to
// till 2 without being opened again.
TEST_P(TwoWaiters, WhoStaysKeepsTheTableWhenTheOthersLeave) {
    till(2).line().state = PlayedLine::down;
    ASSERT_FALSE(tables(1).open(table_, 2));
    order(1);
    tables(1).leave();
    // Gives till 1's opening time to go out while till 2 can't hear of it.
    business_.pass(10s);
    ASSERT_FALSE(tables(2).open(table_, 3)) << "it can't know";
    order(2);
    tables(2).leave();
    till(2).line().state = PlayedLine::up;
    lookAround(1min);
    EXPECT_EQ(*tables(2).lost(), table_) << "the guests would get two bills";
    EXPECT_EQ(holder(), 1);
    pay(1);
    lookAround(1min);
    EXPECT_EQ(holder(), 2) << "nobody else may be sent there";
    // The roles have changed: now till 1 is the one that must not open the table.
    EXPECT_EQ(tables(1).open(table_), TableError::tableTaken);
    EXPECT_EQ(tables(2).state()->occupancyOf(table_)->guests, 3);
    EXPECT_TRUE(tables(1).state()->orderElsewhere(table_)) << "and what they had can be read out to them";
    pay(2);
    expectNothingOpen();
}

TEST_P(TwoWaiters, TheHostHearsWhenAnotherWasFaster) {
    ASSERT_FALSE(tables(1).open(table_, 2));
    // No time passes between the two openings, so neither till has heard of the other.
    ASSERT_FALSE(tables(2).open(table_, 4)) << "at the same moment";
    for (const int number : {1, 2})
        tables(number).leave();
    lookAround(1min);
    // The winner isn't fixed, so it is read from the server; the other till is 3 - lucky, for
    // example 3 - 1 = 2.
    const int lucky = holder();
    ASSERT_TRUE(lucky);
    // An empty string means that nothing was lost.
    EXPECT_EQ(*tables(lucky).lost(), QString());
    EXPECT_EQ(*tables(3 - lucky).lost(), table_);
    tables(lucky).free(table_);
    expectNothingOpen();
}

// Till 1 opens without a number of guests, orders nothing and leaves, so it has no claim although
// its opening was pushed first. Till 2, which named four guests, holds the table and hears of no
// loss.
TEST_P(TwoWaiters, WhoTouchedTheWrongTableTakesItFromNobody) {
    ASSERT_FALSE(tables(1).open(table_));
    business_.finish(till(1)->host().carryOut(PushNowCommand()));
    ASSERT_FALSE(tables(2).open(table_, 4)) << "at the same moment";
    business_.finish(till(2)->host().carryOut(PushNowCommand()));
    tables(1).leave();
    tables(2).leave();
    lookAround(1min);
    EXPECT_EQ(*tables(2).lost(), QString());
    EXPECT_EQ(holder(), 2);
    EXPECT_EQ(tables(2).state()->occupancyOf(table_)->guests, 4);
    tables(2).free(table_);
    expectNothingOpen();
}

// Two rounds with one booking. First till 1 has seated two guests, so the booked party loses the
// table and the booking is open again. Then till 1 has only touched the table, and the booked
// party gets it.
TEST_P(TwoWaiters, WhoBookedHearsThatOthersSitThere) {
    ReservationBook& book = till(2)->tables().reservations();
    ASSERT_FALSE(
        book.book({.tableId = table_, .guestName = u"Болд"_s, .startsAt = now() + 10min, .partySize = 2}));
    business_.synchronise();
    ASSERT_FALSE(tables(1).open(table_, 2));
    business_.finish(till(1)->host().carryOut(PushNowCommand()));
    ASSERT_FALSE(book.seat(book.list()->at(0).id)) << "at the same moment";
    tables(2).leave();
    lookAround(1min);
    EXPECT_EQ(holder(), 1);
    EXPECT_EQ(*tables(2).lost(), table_);
    EXPECT_TRUE(book.list()->at(0).isBooked()) << "they get another table";
    tables(1).free(table_);
    expectNothingOpen();

    ASSERT_FALSE(tables(1).open(table_)) << "by mistake";
    business_.finish(till(1)->host().carryOut(PushNowCommand()));
    // Works only because the first round left the booking open.
    ASSERT_FALSE(book.seat(book.list()->at(0).id));
    business_.finish(till(2)->host().carryOut(PushNowCommand()));
    tables(1).leave();
    tables(2).leave();
    lookAround(1min);
    EXPECT_EQ(holder(), 2);
    // The 2 comes from the booking's party size; seat() was given no number.
    EXPECT_EQ(tables(2).state()->occupancyOf(table_)->guests, 2);
    tables(2).free(table_);
    expectNothingOpen();
}

// The host at till 1 hasn't heard yet what a colleague did with the booking.
TEST_P(TwoWaiters, BookedGuestsSitWhereTheyWereTaken) {
    ReservationBook& colleague = till(2)->tables().reservations();
    const QString other = shop::sampleId(u"table-2"_s);
    enum Change { moved, cancelled, seated };
    // Without an order the guests are freed at the end, with one they pay at till 1. A booking
    // seated by the colleague is played without an order only.
    for (const auto& [change, hasOrder] : std::initializer_list<std::pair<Change, bool>>{
             {moved, false}, {moved, true}, {cancelled, false}, {cancelled, true}, {seated, false}}) {
        SCOPED_TRACE(testing::Message() << change << hasOrder);
        ASSERT_FALSE(colleague.book(
            {.tableId = table_, .guestName = u"Болд"_s, .startsAt = now() + 10min, .partySize = 2}));
        business_.synchronise();
        // Earlier rounds used the same list, so this round's booking is taken from its end.
        Reservation booking = colleague.list()->back();
        if (change == moved) {
            booking.tableId = other;
            ASSERT_FALSE(colleague.book(booking));
        } else if (change == cancelled) {
            ASSERT_FALSE(colleague.end(booking.id, ReservationStatus::cancelled));
        } else {
            ASSERT_FALSE(colleague.seat(booking.id));
            tables(2).leave();
        }
        // Pushes until till 2 has nothing waiting, so the server knows of the change before till 1
        // seats the guests from its older copy.
        while (till(2)->sync().summary()->pending > 0)
            business_.finish(till(2)->host().carryOut(PushNowCommand()));
        ASSERT_FALSE(till(1)->tables().reservations().seat(booking.id));
        if (hasOrder) order(1);
        tables(1).leave();
        lookAround(1min);
        // A moved or cancelled booking yields to the guests who sit at till 1. Only when the
        // colleague has seated them already do they stay with till 2.
        const int host = change == seated ? 2 : 1;
        EXPECT_EQ(holder(), host);
        ASSERT_TRUE(tables(host).state()->occupancyOf(table_));
        EXPECT_EQ(tables(host).state()->occupancyOf(table_)->guests, 2);
        // Matters for the moved booking: the table it was moved to must not stay occupied.
        EXPECT_FALSE(tables(2).state()->isInUse(other)) << "nobody sits there";
        EXPECT_EQ(*tables(1).lost(), QString()) << "they are the same guests";
        if (hasOrder)
            pay(1);
        else
            tables(host).free(table_);
        expectNothingOpen();
    }
}

TEST_P(TwoWaiters, WhatSomebodyDidWithABookingWhoseGuestsSitNeedsNobody) {
    ReservationBook& book = till(2)->tables().reservations();
    ASSERT_FALSE(
        book.book({.tableId = table_, .guestName = u"Болд"_s, .startsAt = now() + 10min, .partySize = 2}));
    business_.synchronise();
    // From here on till 2 changes and cancels the booking on its own, while till 1 seats the same
    // guests. When the line is back, both late changes must fade without a refusal.
    till(2).line().state = PlayedLine::down;
    Reservation booking = book.list()->back();
    booking.note = u"Цонхны дэргэд"_s;
    ASSERT_FALSE(book.book(booking));
    ASSERT_FALSE(book.end(booking.id, ReservationStatus::cancelled));
    ASSERT_FALSE(till(1)->tables().reservations().seat(booking.id));
    order(1);
    tables(1).leave();
    lookAround(1min);
    till(2).line().state = PlayedLine::up;
    lookAround(1min);
    EXPECT_TRUE(readRefusals(till(2).database()).empty());
    EXPECT_FALSE(book.list()->back().isBooked());
    pay(1);
    expectNothingOpen();
}

// The booked party orders at till 2 without a line while a guest of till 1 sits at the table. It
// has to wait, but its order is no error: once till 1 is paid, the table and the booking's two
// guests are till 2's.
TEST_P(TwoWaiters, BookedGuestsWhoOrderedWithoutALineGetTheirTableOnceItIsFree) {
    ReservationBook& book = till(2)->tables().reservations();
    ASSERT_FALSE(
        book.book({.tableId = table_, .guestName = u"Болд"_s, .startsAt = now() + 10min, .partySize = 2}));
    business_.synchronise();
    till(2).line().state = PlayedLine::down;
    ASSERT_FALSE(tables(1).open(table_, 1));
    order(1);
    tables(1).leave();
    // Till 2 has heard nothing of till 1's guest, so seating succeeds here.
    ASSERT_FALSE(book.seat(book.list()->at(0).id));
    order(2);
    tables(2).leave();
    lookAround(1min);
    till(2).line().state = PlayedLine::up;
    lookAround(2min);
    EXPECT_EQ(holder(), 1);
    EXPECT_TRUE(readRefusals(till(2).database()).empty()) << "they are served";
    pay(1);
    lookAround(2min);
    EXPECT_EQ(holder(), 2);
    EXPECT_FALSE(book.list()->at(0).isBooked()) << "they have come";
    EXPECT_EQ(tables(2).state()->occupancyOf(table_)->guests, 2);
    pay(2);
    expectNothingOpen();
}

TEST_P(TwoWaiters, AnEmptyTableIsOpenedWithoutALine) {
    ASSERT_FALSE(tables(1).open(table_, 2));
    order(1);
    tables(1).leave();
    lookAround(1min);
    till(2).line().state = PlayedLine::down;
    // Paid while till 2 has no line, so till 2 goes on showing the table as taken, even an hour
    // later.
    pay(1);
    business_.pass(60min);
    EXPECT_EQ(tables(2).open(table_), TableError::tableTaken);
    // open() keeps to what the till knows; openAsSeen() lets the waiter overrule it. The order
    // starts empty, without till 1's lines.
    ASSERT_FALSE(tables(2).openAsSeen(table_));
    EXPECT_TRUE(till(2).order()->lines.empty());
    tables(2).leave();
    // Leaving without an order gives the table up again, so the till is back at its old knowledge.
    EXPECT_EQ(tables(2).open(table_), TableError::tableTaken) << "nobody ordered";
    ASSERT_FALSE(tables(2).openAsSeen(table_));
    order(2);
    tables(2).leave();
    till(2).line().state = PlayedLine::up;
    lookAround(1min);
    EXPECT_EQ(holder(), 2);
    pay(2);
    expectNothingOpen();
}

// For ten minutes most of the server's answers are failures, and the guests pay.
TEST_P(TwoWaiters, AServerThatFailsForLongTakesNoTable) {
    ASSERT_FALSE(tables(1).open(table_, 2));
    order(1);
    tables(1).leave();
    lookAround(1min);
    // The payment falls into the first round, at the setting of 100; the second round goes on at
    // 60. Refusals must stay empty in both, since a failing server says nothing about a record.
    for (const int failures : {100, 60}) {
        for (const auto& till : business_.tills())
            till->line().serverFails = failures;
        business_.pass(1min);
        if (failures == 100) pay(1);
        lookAround(10min);
        for (const int number : {1, 2})
            EXPECT_TRUE(readRefusals(till(number).database()).empty()) << "no record is to blame";
    }
    for (const auto& till : business_.tills())
        till->line().serverFails = 0;
    lookAround(2min);
    EXPECT_EQ(holder(), 0);
    // Till 2 can open the table only if the release after the payment has reached it.
    EXPECT_FALSE(tables(2).open(table_, 2));
    tables(2).free(table_);
    expectNothingOpen();
}

TEST_P(TwoWaiters, GuestsOfADeletedTablePay) {
    ASSERT_FALSE(tables(1).open(table_, 2));
    order(1);
    tables(1).leave();
    business_.synchronise();
    // Deleted at the server while guests sit there. Till 1 must go on showing the table until they
    // have paid, and drop it afterwards.
    business_.book().remove(u"dining_table"_s, table_);
    business_.synchronise();
    const auto shown = till(1)->tables().floorTables();
    ASSERT_TRUE(tableWithId(shown, table_));
    // After a restart the table can come only from what the till has stored; signing in again is
    // needed before the sale.
    till(1).restart();
    till(1).signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
    pay(1);
    EXPECT_FALSE(tableWithId(till(1)->tables().floorTables(), table_));
}

// Each value reaches the fixture through GetParam() and makes a separate run of each test.
INSTANTIATE_TEST_SUITE_P(Seeds, TwoWaiters, testing::Values(1, 2, 3));

}  // namespace
}  // namespace zeq
