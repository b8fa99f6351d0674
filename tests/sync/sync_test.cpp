/*
 * Drives the till's sync against a scripted server and checks what gets sent, when, and what the
 * till then reports. One test counts outbox rows through a live summary; the others share a
 * fixture that joins an in-memory database, a manual clock and a server handler that notes the
 * second of each call it answers. A test usually calls join(), queues operations and lets pass()
 * move the time, then reads the noted seconds or the last pull outcome.
 */
#include "app/sync/sync.h"

#include <gtest/gtest.h>

#include "app/sync/refusals.h"

#include "app/database/outbox.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

// Of four queued rows, one sale and one app_error stay pending, one is refused and one accepted.
// Joining under another registration leaves the pending count at 0 and strands 3: the two pending
// rows and the refused one. The accepted row is not stranded, since the server already has it.
TEST(SyncSummary, CountsWhatStandsWithTheServer) {
    ScriptedTill till;
    till.queue(u"order.create"_s);
    till.queue(u"app_error"_s);
    const QString refused = till.queue(u"app_error"_s), taken = till.queue(u"app_error"_s);
    till.database.run("UPDATE outbox_records SET state = 'rejected' WHERE operation_id = ?", refused);
    till.database.run("UPDATE outbox_records SET state = 'accepted' WHERE operation_id = ?", taken);
    Live<SyncStatusSummary> summary(till.database, readSyncStatus);
    EXPECT_EQ(summary->pending, 2);
    EXPECT_EQ(summary->pendingOrders, 1);
    EXPECT_EQ(summary->refused, 1);
    EXPECT_EQ(readRefusals(till.database).at(0).record.operationId, refused);
    EXPECT_EQ(summary->stranded, 0);
    till.join(u"other"_s);
    EXPECT_EQ(summary->pending, 0);
    EXPECT_EQ(summary->stranded, 3);
}

/// A till that is registered from its first moment on, with a clock that the test moves.
struct Cycle : testing::Test {
    // Declared first because start reads now() while the fixture is being built. The members below
    // follow the same rule: access and sync hold on to what stands above them and are destroyed
    // before it.
    ManualClock clock{Instant(24h * 20000)};
    Instant start = now();
    QTemporaryDir folder;
    Database database{u":memory:"_s};
    SecretStore secrets{folder.path(), {}};
    DeviceSettings settings{folder.path()};
    ScriptedServer server;
    Host host;
    TillAccess access{database, secrets, settings, host.routes(), u"https://server.test"_s, server};
    Sync sync{database, access, settings, host};
    // Whole seconds since start, by URL path. Setting start again does not clear what was noted
    // before.
    std::map<QString, std::vector<int>> secondsOfCalls;

    Cycle() {
        // Pulls get an empty page and everything else a 500, so a push fails unless a test scripts
        // an answer for it.
        server.otherwise = [this](const HttpCall& call) -> HttpAnswer {
            const QString path = call.url.path();
            secondsOfCalls[path].push_back(int((now() - start) / 1s));
            if (path == u"/v1/sync/pull") return {200, {}, jsonBytes(feed::page({}))};
            return {500, {}, {}};
        };
    }
    void join(const QString& phase = u"registered"_s) {
        secrets.write(u"zeq.device_credential"_s, u"credential"_s);
        database.put(DeviceRegistrationRow{.phase = phase, .tenantId = u"tenant"_s, .deviceId = u"d1"_s});
        access.start();
    }
    // Takes the task by value so that it lives in the coroutine's own frame. The verdict pointer
    // must stay valid until the flow has ended.
    static Task<> keep(Task<OperationVerdict> task, OperationVerdict* verdict) {
        *verdict = co_await std::move(task);
    }
    void pass(std::chrono::seconds time) {
        // Pages are read on another thread, which knows nothing of this clock.
        const auto finish = [&] {
            while (sync.pull().status()->isRunning || sync.push().status()->isRunning)
                clock.advance(0ms);
        };
        // Work that is already due is settled before the first second. Single steps keep the noted
        // seconds exact, where one jump of 250 s would blur calls due at 20 and 40.
        for (finish(); time > 0s; time -= 1s) {
            clock.advance(1s);
            finish();
        }
    }
};

TEST_F(Cycle, PullsAndPushesByItselfAndWaitsLongerAfterEachFailure) {
    pass(130s);
    EXPECT_TRUE(secondsOfCalls.empty());
    start = now();
    enqueueOutboxOperation(database, {u"app_error"_s, now()});
    // The row was queued before the till had a registration, so it is given the tenant id that
    // join() writes.
    database.run("UPDATE outbox_records SET registration = 'tenant'");
    join();
    pass(250s);
    // Pulls succeed and keep an even 120 s. Pushes get a 500 each time, and their gaps run 20, 20,
    // 20, 40, 80.
    EXPECT_EQ(secondsOfCalls[u"/v1/sync/pull"_s], (std::vector{0, 120, 240}));
    EXPECT_EQ(secondsOfCalls[u"/v1/sync/push"_s], (std::vector{0, 20, 40, 60, 100, 180}));
}

TEST_F(Cycle, ASaleThatGoesThroughTellsThatTheLineIsBack) {
    server.breakLine();
    join();
    pass(10s);
    ASSERT_EQ(sync.pull().status()->last->outcome, SyncPullOutcome::offline);
    enqueueOutboxOperation(database, {u"order.create"_s, now()});
    // The operation id is made when the sale is queued, so the answer has to copy it from the
    // request.
    server.answer([](const HttpCall& call) {
        const Json id = parseJson(call.body)->at("operations")[0]["operation_id"];
        return HttpAnswer{
            200, {}, jsonBytes({{"results", {{{"operation_id", id}, {"status", "accepted"}}}}})};
    });
    pass(15s);
    EXPECT_EQ(sync.pull().status()->last->outcome, SyncPullOutcome::caughtUp);
}

TEST_F(Cycle, WhatWaitsGoesAsSoonAsTheLineIsBackHoweverLongItWasAway) {
    // Without a handler the server gives no answer, which the pull reports as offline.
    const auto well = std::exchange(server.otherwise, nullptr);
    join();
    enqueueOutboxOperation(database, {u"order.create"_s, now()});
    pass(15min);
    ASSERT_EQ(sync.pull().status()->last->outcome, SyncPullOutcome::offline);
    server.otherwise = well;
    start = now();
    // Far less than the gaps that repeated 500s lead to, so a dead line must not stretch the wait
    // in that way. The push itself still gets a 500; what counts is that it was tried.
    pass(25s);
    EXPECT_EQ(sync.pull().status()->last->outcome, SyncPullOutcome::caughtUp);
    EXPECT_FALSE(secondsOfCalls[u"/v1/sync/push"_s].empty());
}

TEST_F(Cycle, TellsWhatBecameOfAnOperation) {
    join();
    host.start({sync.module()});
    const auto hear = [&] {
        const QString id = enqueueOutboxOperation(database, {u"table.claim"_s, now()});
        OperationVerdict verdict;
        Flows flows;
        flows.start(keep(host.carryOut(HearVerdictCommand{{}, id}), &verdict));
        // The time stands still here, so the verdict has to come from the push itself and not from
        // a later round.
        while (flows.anyRunning())
            clock.advance(0ms);
        return verdict;
    };
    const auto answer = [&](const char* status) {
        server.answer([status](const HttpCall& call) {
            Json result{{"status", status}, {"reason_code", "tables.taken"}, {"response", {{"id", "t1"}}}};
            result["operation_id"] = parseJson(call.body)->at("operations")[0]["operation_id"];
            return HttpAnswer{200, {}, jsonBytes({{"results", {result}}})};
        });
    };
    // Settles the first calls after join(), because the scripted answer reads an operation from
    // the request body and would not fit a pull.
    pass(1s);
    answer("accepted");
    EXPECT_EQ(hear().response, (Json{{"id", "t1"}}));
    answer("rejected");
    const OperationVerdict refusal = hear();
    EXPECT_EQ(refusal.kind, OperationVerdict::refused);
    EXPECT_EQ(refusal.reasonCode, u"tables.taken"_s);
    const Instant asked = now();
    // No answer is scripted for this third operation, so its push gets the 500 and the server has
    // decided nothing about it.
    EXPECT_EQ(hear().kind, OperationVerdict::pending);
    EXPECT_LT(now() - asked, 5s) << "after a failure there is nothing to wait for";
}

// The credential is stored as usual, so the phase alone must hold the pull back. 130 s would
// otherwise cover the pulls at 0 and 120.
TEST_F(Cycle, RestsWhenTheDeviceWasRevoked) {
    join(u"revoked"_s);
    pass(130s);
    EXPECT_TRUE(secondsOfCalls[u"/v1/sync/pull"_s].empty());
}

}  // namespace
}  // namespace zeq
