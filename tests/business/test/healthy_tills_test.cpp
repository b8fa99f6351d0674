#include <gtest/gtest.h>

#include "app/checkout/checkout.h"
#include "app/drawer/drawer_module.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"
#include "tests/business/trade.h"

namespace zeq {
namespace {

/// Two waiters' tills and the cashier's, all on and on line. The first serves the table.
class HealthyTills : public testing::Test {
  protected:
    HealthyTills() {
        for (const auto& till : business_.tills()) {
            till->signIn(shop::sampleId(u"staff-manager"_s), u"2222"_s);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
    }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    OpenTables& tables(int number) { return till(number)->tables().open(); }
    /// As a till does that shows how it sells.
    void pass(std::chrono::seconds time) {
        for (const Instant end = now() + time; now() < end; business_.pass(5s))
            for (const auto& till : business_.tills())
                business_.finish(till->till().host().carryOut(SyncPullCommand()));
    }
    void add(int number, int count = 1) {
        ASSERT_FALSE(editOrder(till(number).order(), addProductsToOrder, till(number).product(tea_), count));
    }
    void order(int number, int count = 1) {
        add(number, count);
        EXPECT_TRUE(business_.finish(till(number)->host().carryOut(SendTableOrderToKitchenCommand())));
        ordered_ += count;
    }
    void serve(int count) {
        ASSERT_FALSE(tables(1).open(table_, 2));
        order(1, count);
        tables(1).leave();
        pass(10s);
    }
    std::optional<PaidTwiceDoubt> doubt(int number) {
        return business_.finish(till(number)->host().carryOut(DoubtPaidTwiceCommand()));
    }
    /// F12, with nothing asked.
    void pay(int number) {
        const auto asked = doubt(number);
        EXPECT_FALSE(asked) << asked->question.toStdString() << asked->message.toStdString();
        const SaleOutcome outcome = till(number).sell();
        if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    }
    /// Its window stands open; `takeMoney` confirms it.
    CompleteSaleCommand beginPayment(int number) {
        till(number)->host().answer(LastSaleState{}).set({.stage = LastSaleStatus::posting});
        return till(number).charge();
    }
    void takeMoney(int number, CompleteSaleCommand sale) {
        const auto asked =
            business_.finish(till(number)->host().carryOut(DoubtPaidTwiceCommand{.isPaid = true}));
        EXPECT_FALSE(asked) << asked->message.toStdString();
        keep(number, std::move(sale));
    }
    void keep(int number, CompleteSaleCommand sale) {
        const OrderSource source = sale.order.source;
        sale.order = *till(number).order();
        sale.order.source = source;
        EXPECT_TRUE(std::holds_alternative<LocalReceipt>(
            business_.finish(till(number)->host().carryOut(std::move(sale)))));
        EXPECT_TRUE(till(number).order()->lines.empty());
    }
    void open(int number) {
        const bool isElsewhere =
            tables(number).state()->isHeldElsewhere(table_) && !tables(number).state()->orderOf(table_);
        ASSERT_FALSE(isElsewhere ? tables(number).takeOver(table_) : tables(number).open(table_));
    }
    Tugriks price(int count) { return Tugriks(till(1).product(tea_).price.value * count); }
    void expectOwed(std::optional<int> count, const QString& table) {
        for (const int number : {1, 2, 3}) {
            const auto owed = tables(number).owed(table);
            EXPECT_EQ(owed.value_or(Tugriks()), price(count.value_or(0))) << "till " << number;
        }
    }
    void expectPaidOnce() {
        pass(15s);
        const auto sums = Trade(business_.book()).sums();
        EXPECT_EQ(sums.sold.at(tea_), ordered_ * 1000);
        EXPECT_EQ(sums.cooked.at(tea_), ordered_ * 1000);
        for (const auto& till : business_.tills()) {
            const OpenTables& open = till->till().tables().open();
            EXPECT_FALSE(open.state()->isInUse(table_)) << till->number();
            EXPECT_TRUE(open.state()->orders.empty()) << till->number();
            EXPECT_TRUE(open.state()->taken.empty()) << till->number();
            EXPECT_EQ(till->till().host().answer(UnpaidTablesQuery{}).count, 0) << till->number();
            EXPECT_TRUE(readRefusals(till->database()).empty()) << till->number();
        }
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T10:00:00Z"_s), 3, 5};
    const QString table_ = shop::sampleId(u"table-1"_s), other_ = shop::sampleId(u"table-2"_s),
                  tea_ = shop::sampleId(u"product-Сүүтэй цай"_s);
    int ordered_ = 0;
};

TEST_F(HealthyTills, WhoPaidAtTheCashiersHasPaid) {
    serve(2);
    ASSERT_FALSE(tables(1).open(table_)) << "the waiter stays there";
    ASSERT_FALSE(tables(2).takeOver(table_));
    pay(2);
    business_.pass(1500ms);
    const auto asked = doubt(1);
    ASSERT_TRUE(asked);
    EXPECT_TRUE(asked->isTold);
    pass(10s);
    expectOwed({}, table_);
    tables(1).leave();
    pass(10s);
    for (const int number : {1, 2, 3})
        EXPECT_TRUE(tables(number).state()->toClean.contains(table_)) << number;
    expectPaidOnce();
}

TEST_F(HealthyTills, TheirTableIsFreeByItself) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    editOrder(till(2).order(), [](SaleOrder& order) { order.discount = BasisPoints(1000); });
    pay(2);
    pass(10s);
    expectOwed({}, table_);
    EXPECT_FALSE(tables(3).open(table_, 2)) << "the next guests";
    order(3);
    pay(3);
    expectPaidOnce();
}

TEST_F(HealthyTills, WhatTheyOrderMeanwhileIsOnTheBill) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    ASSERT_FALSE(tables(1).open(table_));
    order(1);
    tables(1).leave();
    business_.pass(1500ms);
    pay(2);
    expectPaidOnce();
}

TEST_F(HealthyTills, WhatTheyOrderWhileTheyPayIsOwedStill) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    EXPECT_FALSE(doubt(2));
    ASSERT_FALSE(tables(1).open(table_));
    order(1);
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till(2).sell()));
    pass(10s);
    expectOwed(1, table_);
    EXPECT_EQ(till(1)->host().answer(UnpaidTablesQuery{}).due, price(1));
    pay(1);
    expectPaidOnce();
}

/// The first till holds the table. Their purse takes a while, and all tills hear of each other meanwhile.
TEST_F(HealthyTills, NothingChangesUnderAnOpenPayment) {
    for (const int payer : {1, 2}) {
        for (const int other : {1, 2, 3}) {
            if (other == payer) continue;
            for (const bool isPromised : {false, true}) {
                SCOPED_TRACE(testing::Message()
                             << "till " << payer << " is paid, till " << other << " serves " << isPromised);
                serve(2);
                open(payer);
                if (isPromised)
                    editOrder(till(payer).order(),
                              [](SaleOrder& order) { order.discount = BasisPoints(2000); });
                EXPECT_FALSE(doubt(payer));
                CompleteSaleCommand sale = beginPayment(payer);
                pass(5s);
                open(other);
                order(other);
                tables(other).leave();
                pass(10s);
                takeMoney(payer, std::move(sale));
                pass(20s);
                if (!isPromised) expectOwed(1, table_);
                for (const int number : {1, 2, 3})
                    EXPECT_GT(tables(number).owed(table_).value_or(Tugriks()), Tugriks()) << number;
                open(3);
                pay(3);
                expectPaidOnce();
                if (HasFailure()) return;
            }
        }
    }
}

TEST_F(HealthyTills, WhatIsTakenBackOrPromisedWhileTheyPayLeavesNothingBehind) {
    for (const int payer : {1, 2}) {
        for (const int other : {1, 2, 3}) {
            if (other == payer) continue;
            for (const bool isPromised : {false, true}) {
                SCOPED_TRACE(testing::Message()
                             << "till " << payer << " is paid, till " << other << " serves " << isPromised);
                serve(2);
                open(payer);
                EXPECT_FALSE(doubt(payer));
                CompleteSaleCommand sale = beginPayment(payer);
                pass(5s);
                open(other);
                if (isPromised)
                    editOrder(till(other).order(),
                              [](SaleOrder& order) { order.discount = BasisPoints(5000); });
                else
                    business_.finish(till(other)->host().carryOut(
                        VoidTableLinesCommand{{}, {{tea_, Thousandths(1000)}}, u"Захиалга буруу"_s}));
                tables(other).leave();
                pass(10s);
                EXPECT_EQ(tables(3).owed(table_), price(1));
                takeMoney(payer, std::move(sale));
                pass(20s);
                expectOwed({}, table_);
                for (const int number : {1, 2, 3}) {
                    EXPECT_FALSE(tables(number).state()->isInUse(table_)) << number;
                    EXPECT_TRUE(tables(number).state()->orders.empty()) << number;
                }
                if (HasFailure()) return;
            }
        }
    }
}

TEST_F(HealthyTills, OfTwoOpenPaymentsOneIsTakenAndWhatCameMeanwhileIsOwed) {
    for (const int first : {1, 2}) {
        const int second = 3 - first;
        SCOPED_TRACE(first);
        serve(2);
        open(1);
        EXPECT_FALSE(doubt(1));
        CompleteSaleCommand sale = beginPayment(1);
        open(2);
        doubt(2);
        CompleteSaleCommand other = beginPayment(2);
        pass(5s);
        open(3);
        order(3);
        tables(3).leave();
        pass(10s);
        takeMoney(first, first == 1 ? std::move(sale) : std::move(other));
        pass(10s);
        EXPECT_TRUE(business_.finish(till(second)->host().carryOut(DoubtPaidTwiceCommand{.isPaid = true})));
        till(second)->host().answer(LastSaleState{}).set({});
        tables(second).leave();
        pass(20s);
        expectOwed(1, table_);
        open(3);
        pay(3);
        expectPaidOnce();
        if (HasFailure()) return;
    }
}

/// To a free table, or to friends.
TEST_F(HealthyTills, GuestsWhoChangeTheirTableWhileTheyPayPayOnce) {
    for (const bool areFriends : {false, true}) {
        SCOPED_TRACE(areFriends);
        if (areFriends) {
            ASSERT_FALSE(tables(1).open(other_, 2));
            order(1);
            tables(1).leave();
        }
        serve(2);
        open(2);
        EXPECT_FALSE(doubt(2));
        CompleteSaleCommand sale = beginPayment(2);
        pass(5s);
        ASSERT_FALSE(tables(1).open(areFriends ? other_ : table_));
        ASSERT_FALSE(areFriends ? tables(1).merge(table_) : tables(1).moveTo(other_));
        tables(1).leave();
        pass(10s);
        takeMoney(2, std::move(sale));
        pass(20s);
        expectOwed({}, table_);
        expectOwed(areFriends ? std::optional(1) : std::nullopt, other_);
        if (areFriends) {
            ASSERT_FALSE(tables(1).open(other_));
            pay(1);
        }
        expectPaidOnce();
        if (HasFailure()) return;
    }
}

/// Their own till hasn't heard of the dish yet.
TEST_F(HealthyTills, WhatIsAddedAsTheyChangeTheirTableGoesAlong) {
    for (const bool areFriends : {false, true}) {
        for (const auto wait : {0ms, 1500ms, 3000ms}) {
            SCOPED_TRACE(testing::Message() << areFriends << " after " << wait.count());
            if (areFriends) {
                ASSERT_FALSE(tables(1).open(other_, 2));
                order(1);
                tables(1).leave();
            }
            serve(2);
            open(2);
            order(2);
            tables(2).leave();
            business_.pass(wait);
            ASSERT_FALSE(tables(1).open(areFriends ? other_ : table_));
            ASSERT_FALSE(areFriends ? tables(1).merge(table_) : tables(1).moveTo(other_));
            tables(1).leave();
            pass(20s);
            expectOwed({}, table_);
            expectOwed(areFriends ? 4 : 3, other_);
            ASSERT_FALSE(tables(1).open(other_));
            pay(1);
            expectPaidOnce();
            if (HasFailure()) return;
        }
    }
}

/// The till still asks what the others have sent.
TEST_F(HealthyTills, WhatIsSentIsCookedThoughTheWaiterGoesOn) {
    for (const bool hasOther : {false, true}) {
        SCOPED_TRACE(hasOther);
        serve(2);
        open(2);
        add(2);
        ++ordered_;
        Flows flows;
        flows.start([](Host& host) -> Task<> {
            co_await host.carryOut(SendTableOrderToKitchenCommand());
        }(till(2)->host()));
        tables(2).leave();
        if (hasOther) {
            ASSERT_FALSE(tables(2).open(other_, 2));
            add(2);
        }
        pass(20s);
        if (hasOther) {
            EXPECT_TRUE(till(2).order()->lines.front().sentQuantity.isZero()) << "nobody has sent it yet";
            order(2, 0);
            ++ordered_;
            pay(2);
        }
        open(1);
        EXPECT_EQ(till(1).order()->lines.front().sentQuantity, Thousandths(3000));
        pay(1);
        expectPaidOnce();
        if (HasFailure()) return;
    }
}

/// A dish that the nearest waiter took, wherever the guests pay.
TEST_F(HealthyTills, WhatIsAddedAtAnotherTillIsOnTheBill) {
    for (const int payer : {1, 2, 3}) {
        for (const auto wait : {0s, 10s}) {
            SCOPED_TRACE(testing::Message() << "till " << payer << " after " << wait.count());
            serve(2);
            ASSERT_FALSE(tables(3).takeOver(table_));
            order(3);
            tables(3).leave();
            if (wait > 0s) {
                pass(wait);
                expectOwed(3, table_);
            } else {
                business_.pass(1500ms);
            }
            if (payer == 1 || tables(payer).state()->orderOf(table_))
                ASSERT_FALSE(tables(payer).open(table_));
            else
                ASSERT_FALSE(tables(payer).takeOver(table_));
            pay(payer);
            expectPaidOnce();
        }
    }
}

TEST_F(HealthyTills, WhatIsAddedAsTheyPayIsOwedWhereItWasTaken) {
    serve(2);
    ASSERT_FALSE(tables(3).takeOver(table_));
    order(3);
    ASSERT_FALSE(tables(1).open(table_));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till(1).sell())) << "in the same moment";
    tables(3).leave();
    pass(15s);
    expectOwed(1, table_);
    ASSERT_FALSE(tables(3).open(table_));
    pay(3);
    expectPaidOnce();
}

TEST_F(HealthyTills, GuestsWhoChangeTheirTableMeanwhilePayOnce) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    ASSERT_FALSE(tables(1).open(table_));
    ASSERT_FALSE(tables(1).moveTo(other_));
    tables(1).leave();
    pay(2);
    pass(15s);
    expectOwed({}, other_);
    expectPaidOnce();
}

TEST_F(HealthyTills, WhatIsPromisedIsKnownToTheCashierInTenSeconds) {
    serve(2);
    ASSERT_FALSE(tables(1).open(table_));
    editOrder(till(1).order(), [](SaleOrder& order) { order.discount = BasisPoints(2000); });
    pass(10s);
    EXPECT_EQ(tables(2).owed(table_), Tugriks(price(2).value * 8 / 10));
}

TEST_F(HealthyTills, WhatIsPromisedElsewhereIsKnownToAll) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    order(2);
    tables(2).leave();
    pass(15s);
    if (tables(2).state()->orderOf(table_))
        ASSERT_FALSE(tables(2).open(table_));
    else
        ASSERT_FALSE(tables(2).takeOver(table_));
    editOrder(till(2).order(), [](SaleOrder& order) { order.discount = BasisPoints(2000); });
    tables(2).leave();
    pass(10s);
    for (const int number : {1, 2, 3})
        EXPECT_EQ(tables(number).owed(table_), Tugriks(price(3).value * 8 / 10)) << number;
}

TEST_F(HealthyTills, GuestsWhoAreMovedAtAnotherTillOweNothingAtTheirFirstTable) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    order(2);
    tables(2).leave();
    pass(15s);
    if (tables(2).state()->orderOf(table_))
        ASSERT_FALSE(tables(2).open(table_));
    else
        ASSERT_FALSE(tables(2).takeOver(table_));
    ASSERT_FALSE(tables(2).moveTo(other_));
    tables(2).leave();
    pass(15s);
    expectOwed({}, table_);
    expectOwed(3, other_);
    ASSERT_FALSE(tables(2).open(other_));
    pay(2);
    expectPaidOnce();
}

/// It tells the sum alone, and of no dish.
TEST_F(HealthyTills, WhoPaidAtATillOfAnEarlierReleaseHasPaid) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    till(2).database().run("DELETE FROM local_parked_orders WHERE kind = 'taken'");
    editOrder(till(2).order(), [](SaleOrder& order) { order.discount = BasisPoints(1000); });
    pay(2);
    pass(10s);
    expectOwed({}, table_);
    expectPaidOnce();
}

/// What a waiter is choosing the cashier has on the screen, too, and sends it before the guests pay.
TEST_F(HealthyTills, WhatTwoTillsSendIsCookedOnce) {
    const auto send = [this](int number) {
        business_.finish(till(number)->host().carryOut(SendTableOrderToKitchenCommand()));
    };
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    ASSERT_FALSE(tables(1).open(table_));
    for (const int first : {1, 2}) {
        add(1);
        ++ordered_;
        pass(10s);
        EXPECT_LT(till(2).order()->lines.front().sentQuantity, till(2).order()->lines.front().quantity);
        send(first);
        business_.pass(500ms);
        send(3 - first);
    }
    tables(1).leave();
    pass(10s);
    expectOwed(4, table_);
    pay(2);
    expectPaidOnce();
}

TEST_F(HealthyTills, OnlyWhatWasTakenAlongUnsentMayHaveBeenSentElsewhere) {
    const auto mayHaveSent = [this] {
        const auto elsewhere = till(1)->host().answer(GuestsElsewhereQuery{{}, table_});
        return elsewhere && elsewhere->mayHaveSent;
    };
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    business_.finish(
        till(2)->host().carryOut(VoidSentLineCommand{{}, tea_, Thousandths(1000), {}, {}, u"Зочин болив"_s}));
    pass(10s);
    ASSERT_FALSE(tables(1).open(table_));
    add(1);
    pass(10s);
    EXPECT_FALSE(mayHaveSent()) << "it was chosen since";
    tables(2).leave();
    pass(20s);
    ASSERT_FALSE(tables(2).takeOver(table_));
    pass(10s);
    EXPECT_TRUE(mayHaveSent());
}

TEST_F(HealthyTills, GuestsWhoLeaveWithoutPayingOweNothing) {
    serve(2);
    ASSERT_FALSE(tables(2).takeOver(table_));
    business_.finish(till(2)->host().carryOut(
        VoidTableLinesCommand{{}, {{tea_, Thousandths()}}, u"Зочид төлөлгүй явсан"_s, true}));
    tables(2).free(table_, true);
    pass(10s);
    expectOwed({}, table_);
    EXPECT_FALSE(tables(1).state()->isInUse(table_));
}

/// Three waiters at six tables, each at the till that is nearest. ZEQ_WAITERS: how often they do something;
/// ZEQ_EVENING_SEED: other seeds.
class NearestTill : public HealthyTills, public testing::WithParamInterface<quint32> {
  protected:
    int upTo(int highest) { return int(random_.bounded(highest + 1)); }
    /// Each till asks every five seconds, and not all at once.
    void wait(std::chrono::seconds time) {
        for (; time > 0s; time -= 1s, ++second_) {
            business_.pass(1s);
            for (const auto& till : business_.tills())
                if ((second_ + till->number()) % 5 == 0)
                    business_.finish(till->till().host().carryOut(SyncPullCommand()));
        }
    }
    bool open(int number, const QString& table) {
        // Nobody seats guests where some sit.
        if (unpaid_[table] > 0 && !tables(number).state()->isInUse(table)) return false;
        if (tables(number).state()->isHeldElsewhere(table) && !tables(number).state()->orderOf(table))
            return !tables(number).takeOver(table);
        return !tables(number).open(table, 2);
    }
    void take(int number, const QString& table, int count) {
        order(number, count);
        unpaid_[table] += count;
    }
    void settle(int number, const QString& table) {
        if (!open(number, table)) return;
        if (till(number).order()->lines.empty()) return tables(number).free(table);
        if (const auto asked = doubt(number)) {
            EXPECT_LT(unpaid_[table], till(number).order()->lines.front().quantity.value / 1000)
                << "asked for nothing: " << asked->message.toStdString();
            return tables(number).leave();
        }
        // Whoever counts the money takes a while, and another waiter goes on.
        CompleteSaleCommand sale = beginPayment(number);
        const int sold = int(sale.order.lines.front().quantity.value / 1000);
        const int had = unpaid_[table];
        const int other = number % 3 + 1;
        if (upTo(4) == 0 && !isLate_ && open(other, table)) take(other, table, 1);
        wait(std::chrono::seconds(upTo(8)));
        const auto late =
            business_.finish(till(number)->host().carryOut(DoubtPaidTwiceCommand{.isPaid = true}));
        if (late) {
            till(number)->host().answer(LastSaleState{}).set({});
            return tables(number).leave();
        }
        EXPECT_LE(sold, had) << "somebody pays twice";
        unpaid_[table] -= sold;
        keep(number, std::move(sale));
    }
    void act() {
        const int number = 1 + upTo(2);
        const QString table = shop::sampleId(u"table-%1"_s.arg(1 + upTo(5)));
        if (upTo(2) == 0) return settle(number, table);
        if (!open(number, table)) return;
        take(number, table, 1 + upTo(2));
        if (upTo(2) > 0) tables(number).leave();
    }
    bool isAnyOwed() {
        for (const int number : {1, 2, 3})
            for (int table = 1; table <= 6; ++table)
                if (tables(number).owed(shop::sampleId(u"table-%1"_s.arg(table))).value_or(Tugriks()).value >
                    0)
                    return true;
        return false;
    }

    QRandomGenerator random_{GetParam() + quint32(qEnvironmentVariableIntValue("ZEQ_EVENING_SEED"))};
    int second_ = 0;
    /// Nobody orders any more.
    bool isLate_ = false;
    /// By table.
    std::map<QString, int> unpaid_;
};

TEST_P(NearestTill, EveryDishIsCookedAndPaidOnce) {
    const int wanted = qEnvironmentVariableIntValue("ZEQ_WAITERS");
    for (int step = wanted > 0 ? wanted : 60; step > 0; --step) {
        act();
        wait(std::chrono::seconds(upTo(6)));
    }
    isLate_ = true;
    for (int round = 0; round < 5; ++round) {
        for (const int number : {1, 2, 3})
            tables(number).leave();
        wait(15s);
        if (!isAnyOwed()) break;
        for (int table = 1; table <= 6; ++table) {
            const QString id = shop::sampleId(u"table-%1"_s.arg(table));
            const int number = 1 + upTo(2);
            if (tables(number).owed(id).value_or(Tugriks()).value > 0) settle(number, id);
        }
        wait(15s);
    }
    for (const int number : {1, 2, 3})
        tables(number).leave();
    expectPaidOnce();
}

INSTANTIATE_TEST_SUITE_P(Seeds, NearestTill, testing::Values(1, 2));

}  // namespace
}  // namespace zeq
