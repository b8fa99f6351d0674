/*
 * Checks that work given to a longer-lived owner finishes after its asker has gone, and that turns
 * come in the order they were asked for.
 */
#include "app/core/turns.h"

#include <gtest/gtest.h>

#include "tests/support/flow.h"

namespace zeq {
namespace {

Task<> takeTurn(Turns* turns, Pending<Done> work, QString name, QString* log) {
    const Turn turn(*turns);
    co_await turn.came;
    *log += name;
    co_await work;
    *log += name.toUpper();
}

Task<int> answerOf(Pending<int> pending, int* answered) {
    co_return * answered = co_await pending;
}

Task<> ignore(Task<int> task) {
    co_await std::move(task);
}

TEST(RunFor, OutlivesWhoeverAsked) {
    const Pending<int> pending;
    int answered = 0;
    Flows owner;
    {
        Flows screen;
        // The asking flow belongs to screen and ends with it, while the work belongs to owner and
        // goes on.
        screen.start(ignore(runFor(owner, answerOf(pending, &answered))));
    }
    pending.give(3);
    settle();
    EXPECT_EQ(answered, 3);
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
    // c's work is done before its turn has come, so nothing is logged until a's coroutine ends and
    // its Turn is destroyed.
    c.give({});
    settle();
    EXPECT_EQ(log, QStringLiteral("a"));
    a.give({});
    settle();
    EXPECT_EQ(log, QStringLiteral("aAcC"));
}

}  // namespace
}  // namespace zeq
