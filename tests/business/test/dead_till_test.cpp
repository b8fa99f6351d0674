/*
 * Plays what becomes of a table's order when its till is switched off, another till takes the
 * guests over and the first one comes back. `serveAndDie` and `comeBack` frame many of the tests;
 * in between another till takes the table and may sell. News travels with `synchronise`, so its
 * place in a test decides what each till knows. `word` tells what a till has heard, `endCopy` ends
 * an order that was paid elsewhere, and `expectAllOver` counts what was sold in all. The last test
 * plays whole evenings under drawn house rules.
 */
#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/drawer/drawer_module.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_number_rules.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/sync/sync_messages.h"
#include "app/tables/tables_module.h"
#include "tests/business/dying_evening.h"
#include "tests/business/trade.h"

namespace zeq {
namespace {

/// Three tills of one floor. The second is dead for an hour, with guests at its table.
class DeadTill : public testing::Test {
  protected:
    DeadTill() {
        for (const auto& till : business_.tills()) {
            signIn(*till);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
    }
    void signIn(PlayedTill& till) { till.signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s); }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    OpenTables& tables(int number) { return till(number)->tables().open(); }
    // Adds to the till's current order, so a table has to be open there first. The sums in
    // `expectAllOver` follow from these counts.
    void order(int number, int count = 2) {
        ASSERT_FALSE(editOrder(till(number).order(), addProductsToOrder, till(number).product(cola_), count));
    }
    /// Guests at the second till's table, who were promised something.
    void serveAndDie(BasisPoints discount = {}) {
        ASSERT_FALSE(tables(2).open(table_, 2));
        order(2);
        editOrder(till(2).order(), [&](SaleOrder& order) { order.discount = discount; });
        // Reckoned before `leave`, while the order is still the till's current one; the tests
        // compare it with the price at the till that takes over.
        due_ = priceOrder(*till(2).order(), priceRules(till(2)->host())).due;
        EXPECT_TRUE(business_.finish(till(2)->host().carryOut(SendTableOrderToKitchenCommand())));
        tables(2).leave();
        // The other tills have to know of the order before this one goes dark, or they would have
        // nothing to take over.
        business_.synchronise();
        till(2).switchOff();
        business_.pass(10min);
        business_.synchronise();
    }
    // The 50 minutes and the 10 of `serveAndDie` make the hour. Nothing is synchronised after the
    // till is switched on, so it opens its table with what it knew when it died; a test that wants
    // it to hear the news synchronises afterwards.
    void comeBack() {
        business_.pass(50min);
        till(2).switchOn();
        signIn(till(2));
        ASSERT_FALSE(tables(2).open(table_));
    }
    void sell(int number) {
        const SaleOutcome outcome = till(number).sell();
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    }
    /// What the till knows of what others did with the guests of its order.
    QString word(int number) {
        const auto ended = tables(number).endedElsewhere(table_);
        return ended ? ended->text(tables(number).state()->deviceId) : QString();
    }
    QString nameOf(int number) { return till(number)->host().answer(ThisTerminalQuery{})->displayName; }
    /// As the cashier does who is told that somebody else was paid.
    void endCopy(int number) {
        business_.finish(till(number)->host().carryOut(
            VoidTableLinesCommand{{}, {{cola_, Thousandths()}}, u"Өөр касс дээр төлсөн"_s, true}));
        tables(number).free(table_);
    }
    // `sold` is in pieces and the books count in thousandths, so 2 colas must stand there as 2000.
    // More would mean that guests paid twice, less that somebody didn't pay. The sum is that of
    // the whole test: where a test loops, its rounds add up.
    void expectAllOver(qint64 sold) {
        business_.synchronise();
        EXPECT_EQ(Trade(business_.book()).sums().sold[cola_], sold * 1000);
        for (const auto& till : business_.tills()) {
            EXPECT_FALSE(till->till().tables().open().state()->isInUse(table_)) << till->number();
            EXPECT_TRUE(readRefusals(till->database()).empty()) << till->number();
            EXPECT_TRUE(till->till().host().answer(ActiveOrderNumbersQuery{})->empty()) << "nobody is called";
        }
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T10:00:00Z"_s), 3, 5};
    const QString table_ = shop::sampleId(u"table-1"_s), cola_ = shop::sampleId(u"product-Кола 0.5 л"_s);
    Tugriks due_;
};

// 1000 basis points are a discount of 10 percent, which has to come over with the order. The third
// till hears first of the takeover and then of the payment, after which it may not take the table
// any more. The second is deaf until it synchronises, and its copy is ended instead of sold, so
// the books have 2 colas and not 4.
TEST_F(DeadTill, ItsGuestsPayOnceAndEveryTillKnowsIt) {
    serveAndDie(BasisPoints(1000));
    ASSERT_FALSE(tables(1).takeOver(table_));
    EXPECT_EQ(priceOrder(*till(1).order(), priceRules(till(1)->host())).due, due_) << "as it was promised";
    business_.synchronise();
    const Takeover* taken = tables(3).state()->takeoverOf(table_);
    ASSERT_TRUE(taken);
    EXPECT_EQ(taken->text({}), nameOf(1) + u" дээр төлүүлж байна"_s);
    sell(1);
    business_.synchronise();
    EXPECT_EQ(tables(3).takeOver(table_), TableError::tableTaken) << "they would pay again";
    comeBack();
    EXPECT_TRUE(tables(2).deafSince(table_)) << "it hasn't heard of anything yet";
    business_.synchronise();
    EXPECT_FALSE(tables(2).deafSince(table_));
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлсөн"_s);
    endCopy(2);
    expectAllOver(2);
}

// Both tills have the same 2 colas at first, so the same sum appears twice, as paid and as owed. A
// third cola adds no line until it has gone to the kitchen. Then there are three: what was paid
// there, what the order comes to here, and the difference, which is what the guests still owe.
TEST_F(DeadTill, NamesWhatItsGuestsHadAfterTheyPaidElsewhere) {
    serveAndDie();
    ASSERT_FALSE(tables(1).takeOver(table_));
    sell(1);
    comeBack();
    business_.synchronise();
    EXPECT_EQ(tables(2).billsOfCurrent().count(formatMoney(due_)), 2) << "paid there, owed here";
    order(2, 1);
    EXPECT_EQ(tables(2).billsOfCurrent().count(u'\n'), 1) << "nobody has served it";
    EXPECT_TRUE(business_.finish(till(2)->host().carryOut(SendTableOrderToKitchenCommand())));
    const Tugriks due = priceOrder(*till(2).order(), priceRules(till(2)->host())).due;
    const QStringList bills = tables(2).billsOfCurrent().split(u'\n');
    ASSERT_EQ(bills.size(), 3);
    EXPECT_TRUE(bills[0].contains(formatMoney(due_)));
    EXPECT_TRUE(bills[1].contains(formatMoney(due)));
    EXPECT_TRUE(bills[2].contains(formatMoney(due - due_)));
}

TEST_F(DeadTill, HearsWhatItsGuestsHavePaidWhoHadMoreElsewhere) {
    serveAndDie();
    ASSERT_FALSE(tables(1).takeOver(table_));
    // One more than the 2 taken over, so `paid` differs from `due_` and the second till can't have
    // the sum from its own order. 3 colas are sold in the end.
    order(1, 1);
    const Tugriks paid = priceOrder(*till(1).order(), priceRules(till(1)->host())).due;
    sell(1);
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлсөн"_s);
    EXPECT_TRUE(tables(2).billsOfCurrent().contains(formatMoney(paid)));
    endCopy(2);
    expectAllOver(3);
}

// The waiver has to come over as such. A discount that leads to the same price wouldn't do, hence
// the check that there is none.
TEST_F(DeadTill, ItsGuestsAreSparedTheChargeForServiceAsThere) {
    setHouseRules(business_, {HouseRule::serviceCharge});
    business_.synchronise();
    ASSERT_FALSE(tables(2).open(table_, 2));
    order(2);
    editOrder(till(2).order(), [](SaleOrder& order) { order.serviceChargeWaived = true; });
    tables(2).leave();
    business_.synchronise();
    till(2).switchOff();
    ASSERT_FALSE(tables(1).takeOver(table_));
    EXPECT_TRUE(till(1).order()->serviceChargeWaived);
    EXPECT_TRUE(till(1).order()->discount.isZero());
}

TEST_F(DeadTill, AsksWhoMayHavePaidWhenItDiedBeforeTheServersNextWord) {
    for (const bool isAnswered : {true, false}) {
        SCOPED_TRACE(isAnswered);
        // In the second round the line breaks, so the order may reach the server without the till
        // getting its answer.
        till(2).line().breaks = isAnswered ? 0 : 100;
        ASSERT_FALSE(tables(2).open(table_, 2));
        order(2);
        tables(2).leave();
        const auto isKnown = [this] { return tables(1).state()->orderElsewhere(table_); };
        // Pushes and pulls until the first till sees the order, as a single try may fail on a
        // breaking line. After 50 tries it gives up, and the takeover below fails.
        for (int tries = 0; !isKnown() && tries < 50; ++tries) {
            business_.finish(till(2)->host().carryOut(PushNowCommand()));
            business_.finish(till(1)->host().carryOut(SyncPullCommand()));
        }
        till(2).switchOff();
        ASSERT_FALSE(tables(1).takeOver(table_));
        sell(1);
        // Without a line the till can't learn of the sale when it starts, so it has to say in both
        // rounds that it is deaf.
        till(2).line().state = PlayedLine::down;
        till(2).switchOn();
        signIn(till(2));
        EXPECT_TRUE(tables(2).deafSince(table_));
        business_.synchronise();
        ASSERT_FALSE(tables(2).open(table_));
        endCopy(2);
        business_.synchronise();
    }
}

// Their order is so large that no discount in whole hundredths of a percent would come to the same.
TEST_F(DeadTill, ItsGuestsPayTheEveningsPriceAfterMidnight) {
    setHouseRules(business_, {HouseRule::dishesOfTheDay, HouseRule::noKitchenPrinters});
    // Five minutes before midnight: the tables are opened on the old day, and the ten minutes that
    // follow lead to five past, on the new one.
    business_.sleepUntil(startOfDay(today().addDays(1)) - 5min);
    for (const auto& till : business_.tills())
        signIn(*till);
    const Product& tea = till(2).product(shop::sampleId(u"product-Сүүтэй цай"_s));
    const QString moved = shop::sampleId(u"table-2"_s), joining = shop::sampleId(u"table-4"_s);
    for (const QString& table : {table_, moved, joining}) {
        ASSERT_FALSE(tables(2).open(table, 2));
        ASSERT_FALSE(editOrder(till(2).order(), addProductsToOrder, tea, 77));
        tables(2).leave();
    }
    business_.pass(10min);
    std::map<QString, Tugriks> due;
    // `table` is a copy because it changes: the price is kept under the table where the guests end
    // up. Table 1 stays as it is, table 2 moves to table 3, and table 4 is merged into table 5,
    // which is opened only after midnight. So `due` has the tables 1, 3 and 5.
    for (QString table : {table_, moved, joining}) {
        const bool isJoining = table == joining;
        if (isJoining) table = shop::sampleId(u"table-5"_s);
        ASSERT_FALSE(tables(2).open(table));
        // Ordered after midnight, so each order holds something from both days.
        order(2, 43);
        if (isJoining) ASSERT_FALSE(tables(2).merge(joining));
        // Their new table was opened today.
        if (table == moved) ASSERT_FALSE(tables(2).moveTo(table = shop::sampleId(u"table-3"_s)));
        due[table] = priceOrder(*till(2).order(), priceRules(till(2)->host())).due;
        tables(2).leave();
    }
    business_.synchronise();
    till(2).switchOff();
    for (const auto& [table, promised] : due) {
        ASSERT_FALSE(tables(1).takeOver(table));
        EXPECT_EQ(priceOrder(*till(1).order(), priceRules(till(1)->host())).due, promised);
        // Left again, so that the next table can be taken over.
        tables(1).leave();
    }
}

// Here the table is taken over before midnight and is open at the first till when the date
// changes. Its price may not be reckoned anew for the new day.
TEST_F(DeadTill, ItsGuestsKeepTheEveningsPriceWhereMidnightFindsThem) {
    setHouseRules(business_, {HouseRule::dishesOfTheDay});
    business_.sleepUntil(startOfDay(today().addDays(1)) - 5min);
    for (const auto& till : business_.tills())
        signIn(*till);
    ASSERT_FALSE(tables(2).open(table_, 2));
    order(2);
    due_ = priceOrder(*till(2).order(), priceRules(till(2)->host())).due;
    tables(2).leave();
    business_.synchronise();
    till(2).switchOff();
    ASSERT_FALSE(tables(1).takeOver(table_));
    business_.pass(10min);
    EXPECT_EQ(priceOrder(*till(1).order(), priceRules(till(1)->host())).due, due_);
}

TEST_F(DeadTill, HearsOfItThoughTheNumberWasTaken) {
    serveAndDie();
    // Set before the takeover, so that the refusal meets the first till's order number.
    // `expectAllOver` wants no refusals left at the end, so the till has to get over it by itself.
    business_.server().judge(u"order_number.open"_s, u"rejected"_s, u"order_numbers.taken"_s, 2);
    ASSERT_FALSE(tables(1).takeOver(table_));
    sell(1);
    // More than once, since what a till does about a refusal can only be sent after it has heard
    // of it.
    business_.synchronise();
    business_.synchronise();
    business_.synchronise();
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлсөн"_s);
    endCopy(2);
    expectAllOver(2);
}

// The others know only of the guests who sat there before, and have paid without a line.
TEST_F(DeadTill, HearsOfItWhereItsGuestsWereTakenForThoseBeforeThem) {
    // Where they pay, and whether the other till is back by then.
    enum { there, thereLate, here };
    // Each round sells 3 colas: 1 to the guests who paid without a line, and 2 to those after
    // them, whichever till they pay at. Three rounds make the 9 at the end.
    for (const int place : {there, thereLate, here}) {
        SCOPED_TRACE(place);
        ASSERT_FALSE(tables(2).open(table_, 2));
        order(2, 1);
        tables(2).leave();
        business_.synchronise();
        till(2).line().state = PlayedLine::down;
        business_.pass(1min);
        ASSERT_FALSE(tables(2).open(table_));
        // The second till sells here without a line, so the others go on believing that this 1
        // cola is unpaid.
        sell(2);
        business_.pass(1min);
        ASSERT_FALSE(tables(2).open(table_, 2));
        order(2);
        tables(2).leave();
        till(2).switchOff();
        business_.pass(10min);
        ASSERT_FALSE(tables(1).takeOver(table_));
        // The first till took over the 1 cola it knew of, so one more brings it to the 2 that the
        // second till has for the same guests.
        order(1, 1);
        if (place == there) sell(1);
        comeBack();
        EXPECT_TRUE(tables(2).deafSince(table_));
        business_.synchronise();
        // The payment that arrives now is that of the guests before. The first till must not take
        // it for one by the guests it has itself.
        EXPECT_EQ(word(1), QString()) << "those before them have paid";
        if (place == thereLate) sell(1);
        if (place == here) sell(2);
        business_.synchronise();
        // Only the tills 1 and 2 are concerned, so 3 less the one is the other.
        const int paidAt = place == here ? 2 : 1, other = 3 - paidAt;
        EXPECT_EQ(word(other), nameOf(paidAt) + u" дээр төлсөн"_s);
        ASSERT_FALSE(tables(other).open(table_));
        endCopy(other);
        business_.synchronise();
    }
    expectAllOver(9);
}

// In the first round the first till still has the order open when the second comes back: it keeps
// it, and each till hears of the other. In the second round it has left the table and gives the
// order up, so the second till hears of no takeover and nothing is left to end. The guests pay at
// the second till both times, 2 colas a round.
TEST_F(DeadTill, WhoPaysThereAfterAllIsntAskedHere) {
    for (const bool isLeft : {false, true}) {
        SCOPED_TRACE(isLeft);
        serveAndDie();
        ASSERT_FALSE(tables(1).takeOver(table_));
        if (isLeft) tables(1).leave();
        comeBack();
        business_.synchronise();
        // A second time, so that what the first till does on hearing of the other's return gets
        // back to that one, too.
        business_.synchronise();
        EXPECT_EQ(word(2), isLeft ? QString() : nameOf(1) + u" дээр төлүүлж байна"_s);
        EXPECT_EQ(tables(1).state()->orderOf(table_) == nullptr, isLeft) << "they are served there again";
        sell(2);
        business_.synchronise();
        if (isLeft) continue;
        EXPECT_EQ(word(1), nameOf(2) + u" дээр төлсөн"_s);
        endCopy(1);
        business_.synchronise();
    }
    expectAllOver(4);
}

// The first is back and has ended its order, so the second holds the table when it dies, too.
TEST_F(DeadTill, ItsGuestsPayOnceWhereTheNextTillDiesAsWell) {
    for (const bool isDeaf : {false, true}) {
        SCOPED_TRACE(isDeaf);
        serveAndDie();
        ASSERT_FALSE(tables(1).takeOver(table_));
        comeBack();
        business_.synchronise();
        endCopy(2);
        business_.synchronise();
        business_.synchronise();
        // Makes sure of the starting point: the second till has ended its copy, and the order now
        // belongs to the first alone.
        ASSERT_TRUE(tables(1).state()->isHeldHere(table_));
        till(1).switchOff();
        business_.pass(1min);
        ASSERT_FALSE(tables(3).takeOver(table_));
        sell(3);
        business_.synchronise();
        // Deaf, it starts without a line and can't know that the guests have paid at the third.
        // Otherwise it may hear of it while it starts. Either way the order has to vanish without
        // `endCopy`, and each round sells 2 colas.
        if (isDeaf) till(1).line().state = PlayedLine::down;
        till(1).switchOn();
        signIn(till(1));
        if (isDeaf) EXPECT_TRUE(tables(1).deafSince(table_));
        till(1).line().state = PlayedLine::up;
        business_.synchronise();
        EXPECT_FALSE(tables(1).state()->orderOf(table_)) << "they have paid";
        business_.synchronise();
    }
    expectAllOver(4);
}

// `openAsSeen` starts afresh where `takeOver` would bring the old order along. So the new guest
// pays for his 1 cola, the 2 of the old guests are voided, and 1 is all that is sold.
TEST_F(DeadTill, WhoSitsThereNextPaysForHimself) {
    serveAndDie();
    ASSERT_FALSE(tables(1).openAsSeen(table_));
    order(1, 1);
    sell(1);
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр зочид явсан гэсэн"_s) << "nobody has paid for them";
    endCopy(2);
    expectAllOver(1);
}

// The table was opened afresh but left without an order. The dead till's 2 colas must still be
// there to take over, and the second till has to hear that they were paid, not that the guests
// left.
TEST_F(DeadTill, ItsGuestsStillPayWhereItsTableWasOpenedByMistake) {
    serveAndDie();
    ASSERT_FALSE(tables(1).openAsSeen(table_));
    tables(1).leave();
    business_.synchronise();
    ASSERT_FALSE(tables(1).takeOver(table_));
    sell(1);
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлсөн"_s);
    endCopy(2);
    expectAllOver(2);
}

// Nothing is synchronised between the two takeovers, so neither till knows of the other when it
// takes the table. One sale leaves two copies to end, at the first till and the second.
TEST_F(DeadTill, TwoTillsThatTakeItsTableAtOnceHearOfEachOther) {
    serveAndDie();
    ASSERT_FALSE(tables(1).takeOver(table_));
    ASSERT_FALSE(tables(3).takeOver(table_));
    business_.synchronise();
    EXPECT_EQ(word(1), nameOf(3) + u" дээр төлүүлж байна"_s);
    EXPECT_EQ(word(3), nameOf(1) + u" дээр төлүүлж байна"_s);
    sell(3);
    business_.synchronise();
    EXPECT_EQ(word(1), nameOf(3) + u" дээр төлсөн"_s);
    endCopy(1);
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(3) + u" дээр төлсөн"_s);
    endCopy(2);
    expectAllOver(2);
}

// The power fails while the till asks for the order's number.
TEST_F(DeadTill, WhatItsCounterSoldIsCookedOnce) {
    const QString soup = shop::sampleId(u"product-Банштай шөл"_s);
    ASSERT_FALSE(editOrder(till(1).order(), addProductsToOrder, till(1).product(soup), 1));
    editOrder(till(1).order(), [&](SaleOrder& order) {
        order.source = {SaleMode::counter, till(1)->host().answer(NextOrderNumberQuery{})->label()};
    });
    sell(1);
    // Sold, but not in the kitchen yet. The restart comes at this moment, and the till has to make
    // up for it afterwards: 1000 is one soup, 2000 would be the same one cooked twice.
    EXPECT_EQ(Trade(business_.book()).sums().cooked[soup], 0);
    till(1).restart();
    business_.pass(1min);
    business_.synchronise();
    EXPECT_EQ(Trade(business_.book()).sums().cooked[soup], 1000);
}

/// ZEQ_EVENINGS, ZEQ_EVENING_SEED: as for all evenings. ZEQ_HOUSE_RULES: see `drawHouseRules`.
TEST(Evening, WhateverTheRulesADeadTillsGuestsPayOnce) {
    // Unset gives 0, and so two evenings of 90 minutes with the seeds 0 and 1. A number of one's
    // own gives that many evenings of 5 hours.
    const int wanted = qEnvironmentVariableIntValue("ZEQ_EVENINGS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < (wanted > 0 ? wanted : 2); ++round) {
        const quint32 seed = first + quint32(round);
        // The same seed draws the rules and plays the evening, so a round that failed can be
        // played again by making its seed the first.
        QRandomGenerator random(seed);
        const HouseRules rules = drawHouseRules(random);
        SCOPED_TRACE("seed " + std::to_string(seed) + ": " + namesOf(rules));
        DyingEvening evening(seed, rules);
        evening.open();
        evening.pass(wanted > 0 ? 5h : 90min);
        evening.end();
        evening.check();
        // If no till came back in the whole evening, the checks above would have shown nothing
        // about it.
        EXPECT_GT(evening.tally().at(u"is back"_s), 0);
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace
}  // namespace zeq
