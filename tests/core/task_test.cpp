/*
 * Follows coroutine tasks from their start to their end: by an answer, an exception, a time limit
 * or the loss of their owner. Tests start them in a Flows or block on them with waitFor, answer a
 * Pending by hand and turn the event loop with settle(). Counters written by destructors show when
 * a coroutine's locals are freed.
 */
#include "app/core/task.h"

#include <gtest/gtest.h>

#include "app/core/error.h"
#include "app/core/workers.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

// Lives inside a coroutine and counts its own destruction, so a test sees the end whether the
// coroutine returned or was destroyed while waiting.
struct Mark {
    int* count;
    ~Mark() { ++*count; }
};

Task<int> answerAfter(Pending<int> pending, int* ended) {
    const Mark mark{ended};
    co_return co_await pending + 1;
}

Task<> store(Task<int> task, int* result) {
    *result = co_await std::move(task);
}

TEST(Task, GoesOnInTheEventLoopWhenTheAnswerComes) {
    Pending<int> pending;
    int ended = 0, result = 0;
    Flows flows;
    flows.start(store(answerAfter(pending, &ended), &result));
    pending.give(41);
    // The first answer stands: 41 + 1 gives 42, and this 7 is ignored.
    pending.give(7);
    // give() doesn't resume the coroutine on the spot; that needs the event loop.
    EXPECT_EQ(result, 0);
    settle();
    EXPECT_EQ(result, 42);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(flows.anyRunning());
}

TEST(Task, EndsWhereItStandsWhenItsOwnerGoes) {
    Pending<int> pending;
    int ended = 0, result = 0;
    {
        Flows flows;
        flows.start(store(answerAfter(pending, &ended), &result));
        EXPECT_EQ(ended, 0);
    }
    EXPECT_EQ(ended, 1);
    pending.give(1);
    settle();
    EXPECT_EQ(result, 0);
}

Task<> dropOwner(std::unique_ptr<Flows>* owner, Pending<int> next, int* steps, int* ended) {
    const Mark mark{ended};
    ++*steps;
    co_await next;
    // Destroys the Flows that holds this very coroutine while it runs. It must still reach the
    // second step and then end at an await, so steps stops at 2 and the mark is counted once.
    owner->reset();
    ++*steps;
    co_await next;
    co_await pause(1ms);
    ++*steps;
}

TEST(Task, MayEndItsOwnOwner) {
    auto owner = std::make_unique<Flows>();
    Pending<int> next;
    int steps = 0, ended = 0;
    owner->start(dropOwner(&owner, next, &steps, &ended));
    next.give(1);
    settle();
    EXPECT_EQ(steps, 2);
    EXPECT_EQ(ended, 1);
}

TEST(Task, TimeLimitEndsTheWorkAndGivesTheFallback) {
    ManualClock clock(Instant(0ms));
    Pending<int> never, late;
    int ended = 0, slow = 0, quick = 0;
    Flows flows;
    flows.start(store(withLimit(answerAfter(never, &ended), 12s, -1), &slow));
    flows.start(store(withLimit(answerAfter(late, &ended), 12s, -1), &quick));
    // One millisecond before the limit: the late work still gives 1 + 1 = 2, while the other has
    // neither answer nor fallback.
    clock.advance(11999ms);
    late.give(1);
    settle();
    EXPECT_EQ(slow, 0);
    EXPECT_EQ(quick, 2);
    clock.advance(1ms);
    settle();
    EXPECT_EQ(slow, -1);
    // The work that ran out of time was destroyed too, not left waiting.
    EXPECT_EQ(ended, 2);
}

Task<int> failing() {
    co_await pause(1ms);
    throw Failure(FailureKind::network, u"ask"_qs, u"gone"_qs);
}

Task<> passingOn() {
    try {
        co_await failing();
    } catch (const Failure& failure) {
        if (failure.kind() != FailureKind::network) co_return;
        throw;
    }
}

TEST(Task, ErrorsReachWhoAwaits) {
    EXPECT_THROW(waitFor(failing()), Failure);
    EXPECT_THROW(waitFor(passingOn()), Failure);
    EXPECT_EQ(waitFor(onWorker([] { return 5; })), 5);
}

struct Note {
    std::shared_ptr<int> held;
    int number = 0;
};

Task<int> numberOf(Note note) {
    co_return note.number;
}
Task<int> sumOf(Note note, int other) {
    co_return note.number + other;
}
Task<bool> isSure() {
    co_return false;
}

Task<> leaveWhenUnsure(int* reached) {
    // With the answer false, reached must keep its 12; a -1 would show that the coroutine ran on
    // past co_return.
    if (!co_await isSure()) co_return;
    *reached = -1;
}

Task<Note> makeInOneLine(std::shared_ptr<int> held, int* reached) {
    std::vector<Note> notes;
    notes.push_back({held, co_await numberOf(Note{held, 1})});
    *reached = co_await sumOf(Note{held, 10}, co_await numberOf(Note{held, 2}));
    // Here reached is 10 + 2 = 12, so the first branch is taken and chosen gets 3; the last line
    // makes 3 + 4 = 7.
    const Note chosen = *reached ? Note{held, co_await numberOf({held, 3})} : Note();
    co_return Note{held, chosen.number + co_await numberOf(Note{held, 4})};
}

// Some compilers free what is made inside an expression that awaits once too often, or never go on behind it.
TEST(Task, WhatIsMadeInsideAnAwaitIsFreedOnce) {
    const auto held = std::make_shared<int>(0);
    int reached = 0;
    EXPECT_EQ(waitFor(makeInOneLine(held, &reached)).number, 7);
    EXPECT_EQ(reached, 12);
    // Back to the test's own reference: a higher count means a temporary was never freed, a lower
    // one that it was freed twice.
    EXPECT_EQ(held.use_count(), 1);
    waitFor(leaveWhenUnsure(&reached));
    EXPECT_EQ(reached, 12);
}

TEST(Task, StartedRunsBeforeItIsAwaited) {
    Pending<int> pending;
    int ended = 0;
    Started<int> early(answerAfter(pending, &ended));
    // Nobody has asked for the answer yet, but the work already waits on pending and can end.
    pending.give(1);
    settle();
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(waitFor(early.answer()), 2);
}

}  // namespace
}  // namespace zeq
