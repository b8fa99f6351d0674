/*
 * Checks that callers asking while a run is under way share its one answer, and that turns pass
 * over a waiter whose owner has gone. Flows ends its coroutines when it is destroyed, a Pending is
 * work the test answers by hand, and settle() lets the event loop carry answers on.
 */
#include "app/core/shared_run.h"

#include <gtest/gtest.h>

#include "app/core/turns.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

Task<> store(Task<int> task, std::vector<int>* results) {
    results->push_back(co_await std::move(task));
}

Task<int> answerOf(Pending<int> pending) {
    co_return co_await pending;
}

TEST(SharedRun, GivesEveryoneTheAnswerOfOneRun) {
    int runs = 0;
    std::optional<Pending<int>> pending;
    std::vector<int> results;
    SharedRun<int> shared([&] {
        ++runs;
        return answerOf(pending.emplace());
    });
    Flows flows;
    {
        Flows gone;
        // This asker begins the run and goes before the answer; the run must survive for the two
        // that follow.
        gone.start(store(shared(), &results));
    }
    flows.start(store(shared(), &results));
    flows.start(store(shared(), &results));
    pending->give(5);
    settle();
    EXPECT_EQ(runs, 1);
    // Two fives, not three: the first asker ended before its push_back.
    EXPECT_EQ(results, (std::vector{5, 5}));
    EXPECT_FALSE(shared.isRunning());
    flows.start(store(shared(), &results));
    EXPECT_EQ(runs, 2);
}

Task<> takeTurn(Turns* turns, Pending<Done> work, QString name, QString* log) {
    const Turn turn(*turns);
    co_await turn.came;
    *log += name;
    co_await work;
    *log += name.toUpper();
}

TEST(Turns, ComeOneAfterTheOtherAndPassWhoHasGone) {
    Turns turns;
    QString log;
    Pending<Done> a, b, c;
    Flows flows;
    flows.start(takeTurn(&turns, a, QStringLiteral("a"), &log));
    {
        Flows gone;
        gone.start(takeTurn(&turns, b, QStringLiteral("b"), &log));
        flows.start(takeTurn(&turns, c, QStringLiteral("c"), &log));
        settle();
    }
    c.give({});
    settle();
    EXPECT_EQ(log, QStringLiteral("a"));
    a.give({});
    settle();
    EXPECT_EQ(log, QStringLiteral("aAcC"));
}

}  // namespace
}  // namespace zeq
