#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/drawer/drawer_module.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_number_rules.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/evening.h"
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
    void order(int number, int count = 2) {
        ASSERT_FALSE(editOrder(till(number).order(), addProductsToOrder, till(number).product(cola_), count));
    }
    /// Guests at the second till's table, who were promised something.
    void serveAndDie(BasisPoints discount = {}) {
        ASSERT_FALSE(tables(2).open(table_, 2));
        order(2);
        editOrder(till(2).order(), [&](SaleOrder& order) { order.discount = discount; });
        due_ = priceOrder(*till(2).order(), priceRules(till(2)->host())).due;
        EXPECT_TRUE(business_.finish(till(2)->host().carryOut(SendTableOrderToKitchenCommand())));
        tables(2).leave();
        business_.synchronise();
        till(2).switchOff();
        business_.pass(10min);
        business_.synchronise();
    }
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

TEST_F(DeadTill, HearsOfItThoughTheNumberWasTaken) {
    serveAndDie();
    business_.server().judge(u"order_number.open"_s, u"rejected"_s, u"order_numbers.taken"_s, 2);
    ASSERT_FALSE(tables(1).takeOver(table_));
    sell(1);
    business_.synchronise();
    business_.synchronise();
    business_.synchronise();
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлсөн"_s);
    endCopy(2);
    expectAllOver(2);
}

TEST_F(DeadTill, WhoPaysThereAfterAllIsntAskedHere) {
    serveAndDie();
    ASSERT_FALSE(tables(1).takeOver(table_));
    tables(1).leave();
    comeBack();
    business_.synchronise();
    EXPECT_EQ(word(2), nameOf(1) + u" дээр төлүүлж байна"_s);
    sell(2);
    business_.synchronise();
    EXPECT_EQ(word(1), nameOf(2) + u" дээр төлсөн"_s);
    ASSERT_FALSE(tables(1).open(table_));
    endCopy(1);
    expectAllOver(2);
}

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

/// An evening on which one till after the other is dead for an hour. Its guests pay at the others, or leave,
/// and others sit down; once it is back its cashier goes by what the till says.
class DyingEvening : public Evening {
  public:
    explicit DyingEvening(quint32 seed) : Evening(seed) {
        addDuty(6, &DyingEvening::die);
        addDuty(12, &DyingEvening::payForTheDead);
        addDuty(4, &DyingEvening::seatOthers);
    }
    void end() {
        if (dead_) comeBack();
        Evening::end();
    }

  private:
    void followLines() override {
        if (dead_ && now() >= backAt_) comeBack();
        Evening::followLines();
    }

    void die(PlayedTill& till) {
        if (dead_) return;
        // What nobody had heard of its guests would tell.
        business_.synchronise();
        note(till, u"dies"_s);
        deadId_ = till->host().answer(ThisTerminalQuery{})->deviceId;
        till.switchOff();
        dead_ = &till;
        backAt_ = now() + 1h;
        taken_.clear();
        left_.clear();
    }

    void comeBack() {
        PlayedTill& till = *std::exchange(dead_, nullptr);
        till.switchOn();
        signIn(till);
        business_.synchronise();
        OpenTables& open = till->tables().open();
        const auto orders = open.state()->orders;
        for (const auto& [id, entry] : orders) {
            const auto ended = open.endedElsewhere(id);
            EXPECT_EQ(ended.has_value(), taken_.contains(id)) << "its guests would pay twice, or never";
            if (!ended) continue;
            EXPECT_FALSE(ended->haveLeft);
            // Where nobody has paid yet a manager has to know.
            if (!ended->isPaid()) till.signIn(sampleId(u"staff-manager"_s), u"2222"_s);
            ASSERT_FALSE(open.open(id));
            VoidTableLinesCommand all{.reason = u"Өөр касс дээр төлсөн"_s, .isServed = true};
            for (const OrderLine& line : entry->order.lines)
                all.newQuantities[line.product.id] = {};
            business_.finish(till->host().carryOut(std::move(all)));
            open.free(id);
            signIn(till);
        }
        note(till, u"is back"_s, u"%1 tables, %2 taken"_s.arg(orders.size()).arg(taken_.size()));
    }

    void payForTheDead(PlayedTill& till) {
        const TablesState state = *till->tables().open().state();
        for (const auto& [id, known] : state.remoteOrders) {
            const bool isOwed = dead_ && known.deviceId == deadId_ && state.orderElsewhere(id) &&
                                !known.lines().empty() && !taken_.contains(id) && !state.orderOf(id);
            if (!isOwed) continue;
            ASSERT_FALSE(till->tables().open().takeOver(id));
            taken_.insert(id);
            if (inHundred(40)) order(till, dishes_);
            note(till, u"takes a dead till's guests"_s, orderLinesSummary(till.order()->lines));
            sendToKitchen(till);
            if (!inHundred(70)) return;
            pay(till);
            left_.insert(id);
            return;
        }
    }

    /// Where the dead till's guests have paid.
    void seatOthers(PlayedTill& till) {
        if (!dead_ || left_.empty()) return;
        const QString id = *left_.begin();
        const TablesState& state = *till->tables().open().state();
        if (!state.isHeldElsewhere(id) || state.orderOf(id)) return;
        left_.erase(id);
        ASSERT_FALSE(till->tables().open().openAsSeen(id));
        order(till, dishes_);
        note(till, u"seats others at a dead till's table"_s);
    }

    PlayedTill* dead_ = nullptr;
    QString deadId_;
    Instant backAt_;
    /// Whose guests pay elsewhere: they know it themselves. And those who have done so.
    std::set<QString> taken_, left_;
};

/// ZEQ_EVENINGS, ZEQ_EVENING_SEED: as for all evenings.
TEST(Evening, ADeadTillsGuestsPayOnce) {
    const int wanted = qEnvironmentVariableIntValue("ZEQ_EVENINGS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        DyingEvening evening(first + quint32(round));
        evening.open();
        evening.pass(wanted > 0 ? 5h : 90min);
        evening.end();
        evening.check();
        EXPECT_GT(evening.tally().at(u"is back"_s), 0);
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace
}  // namespace zeq
