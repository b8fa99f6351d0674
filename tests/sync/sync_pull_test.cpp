/*
 * Checks the pull side of the sync: how pages are asked for, laid into the mirror and followed by
 * a moved cursor. A test scripts the pages or failures, runs a pull, then compares its outcome,
 * the query of each call and the saved state. The rule behind most cases is that the cursor moves
 * with a page that was taken in and stays where it was after a failure. Full resyncs, their limits
 * and a change of business during a call are tried as well.
 */
#include "app/sync/sync_pull.h"

#include <gtest/gtest.h>

#include "app/database/rows/catalog.h"
#include "app/sync/mirror_apply.h"
#include "tests/sync/scripted_till.h"

namespace zeq {
namespace {

using Outcome = SyncPullOutcome;

struct Pull : testing::Test, ScriptedTill {
    Json product(const QString& id = u"p1"_s) {
        // Each product is the sample under another id, so they share the name that the tests look
        // for.
        return feed::insert(u"product"_s, feed::with(feed::sample(u"product"_s), {{"id", id}}));
    }
    SyncPullStateRow state() { return readSyncPullState(database); }
    QString queryOf(size_t call) { return server.calls().at(call).url.query(); }
};

TEST_F(Pull, ReadsPageAfterPageFromWhereItStood) {
    server.answer(feed::page({product(u"p1"_s)}, u"c1"_s, true));
    server.answer(feed::with(feed::page({product(u"p2"_s)}, u"c2"_s), {{"shop_name", "Номин"}}));
    queue(u"app_error"_s);
    const auto result = pullOnce();
    EXPECT_EQ(result, (SyncPullResult{Outcome::caughtUp, {u"product"_s}}));
    EXPECT_EQ(queryOf(0), u"limit=1000"_s);
    EXPECT_EQ(queryOf(1), u"since=c1&limit=1000"_s);
    EXPECT_EQ(server.calls()[0].headers[0].second, "1");
    EXPECT_EQ(database.all<MirrorProductRow>().size(), 2u);
    EXPECT_EQ(state().cursor, u"c2"_s);
    EXPECT_TRUE(state().caughtUpAt);
    EXPECT_EQ(*settings.shopName(), u"Номин"_s);

    server.answer(feed::page({}, u"c3"_s));
    // A page without records changes no kind, so the result lists none.
    EXPECT_EQ(pullOnce(), SyncPullResult{Outcome::caughtUp});
    EXPECT_EQ(queryOf(2), u"since=c2&limit=1000"_s);
}

// A cell of the file may be damaged.
TEST_F(Pull, WhatTheTillCantLayItsChangeOverHoldsUpNoOtherRecord) {
    server.answer(feed::page({product()}, u"c1"_s));
    pullOnce();
    rename(u"p1"_s, u"Сүү"_s);
    // A number stands where the name should be text, so the queued rename can't be laid over the
    // p1 that comes in. The row p2 and the cursor must get through all the same.
    database.run("UPDATE queued_changes SET rows = '{\"product:p1\":{\"name\":7}}'");
    server.answer(feed::page({product(u"p1"_s), product(u"p2"_s)}, u"c2"_s));
    EXPECT_EQ(pullOnce().outcome, Outcome::caughtUp);
    EXPECT_EQ(database.all<MirrorProductRow>().size(), 2u);
    EXPECT_EQ(state().cursor, u"c2"_s);
}

TEST_F(Pull, ASlowLineBringsLessAtATime) {
    // Each timeout halves the limit and a page that arrives doubles it: 1000, 500, 250, then 500
    // for the call after c1.
    const auto comeTooSlowly = [](const HttpCall&) -> HttpAnswer { throw HttpFailure(u"timeout"_s, {}); };
    server.answer(comeTooSlowly);
    server.answer(comeTooSlowly);
    server.answer(feed::page({product()}, u"c1"_s, true));
    server.answer(feed::page({}, u"c2"_s));
    EXPECT_EQ(pullOnce().outcome, Outcome::caughtUp);
    EXPECT_EQ(queryOf(2), u"limit=250"_s);
    EXPECT_EQ(queryOf(3), u"since=c1&limit=500"_s);
}

TEST_F(Pull, EachFailureHasItsOutcomeAndLeavesTheCursor) {
    server.answer(feed::page({product()}, u"c1"_s));
    pullOnce();
    const auto before = state();
    struct Case {
        std::function<void()> happen;
        Outcome outcome;
    };
    // The last case repeats the cursor c1 while it says that more follows, which would go round
    // for good. Its page is dropped whole, so the removal of p1 mustn't show in the mirror.
    const Case cases[]{
        {[&] { server.breakLine(); }, Outcome::offline},
        {[&] { server.refuse(401, u"auth.credential_revoked"_s); }, Outcome::refused},
        {[&] { server.refuse(403, {}); }, Outcome::refused},
        {[&] { server.refuse(404, {}); }, Outcome::refused},
        {[&] { server.answer([](const HttpCall&) {
                   // This 403 carries a web page in place of the server's JSON, so it counts as a
                   // failure and not as a refusal like the 403 above.
                   return HttpAnswer{403, {}, "<html>Sign in</html>"};
               }); },
         Outcome::failed},
        {[&] { server.refuse(400, u"other"_s); }, Outcome::failed},
        {[&] { server.refuse(503, {}); }, Outcome::failed},
        {[&] { server.answer(feed::page({}, u""_s)); }, Outcome::failed},
        {[&] { server.answer(feed::page({feed::remove(u"product"_s, u"p1"_s)}, u"c1"_s, true)); },
         Outcome::failed},
    };
    for (const Case& c : cases) {
        c.happen();
        // The difference of the pointers is the index of the case, shown when it fails.
        EXPECT_EQ(pullOnce().outcome, c.outcome) << &c - cases;
        EXPECT_EQ(state(), before);
        EXPECT_EQ(productName(), u"Латте"_s);
        EXPECT_FALSE(pull.status()->isRunning);
    }
}

TEST_F(Pull, ARecordThatCantBeReadHoldsUpNothing) {
    // Static, so that the reporter can reach it without a capture.
    static QStringList reports;
    reports.clear();
    setFailureReporter([](std::exception_ptr error, const QString&) { reports << describe(error); });
    server.answer(feed::page({product(u"p1"_s)}));
    pullOnce();
    // The entity keeps its id alone, and the result names the kind as what is missing.
    const Json wrong = feed::with(product(u"p1"_s), {{"entity", {{"id", "p1"}}}});
    for (int times = 0; times < 3; ++times) {
        // A full resync must not take the older copy away.
        beginFullResync(database);
        server.answer(feed::page({wrong, product(u"p2"_s)}));
        const SyncPullResult result = pullOnce();
        EXPECT_EQ(result.outcome, Outcome::caughtUp);
        EXPECT_EQ(result.malformed, QStringList{u"product.kind p1"_s});
        EXPECT_EQ(productName(u"p1"_s), u"Латте"_s);
        EXPECT_EQ(productName(u"p2"_s), u"Латте"_s);
    }
    // The same record was malformed in three pulls and is reported once.
    EXPECT_EQ(reports.size(), 1);
    // The reporter outlives the test unless it is taken back.
    setFailureReporter(nullptr);
}

TEST_F(Pull, StartsOverWhenTheServerSaysSoButOnlyOnce) {
    server.answer(feed::page({product(u"gone"_s)}, u"c1"_s));
    pullOnce();
    server.refuse(400, u"sync.invalid_cursor"_s);
    server.answer(feed::page({product()}, u"c2"_s));
    EXPECT_EQ(pullOnce(), (SyncPullResult{Outcome::caughtUp, {u"product"_s}, true}));
    // Call 0 was the first pull and call 1 the refused one, so call 2 is the new start, without a
    // cursor.
    EXPECT_EQ(queryOf(2), u"limit=1000"_s);
    EXPECT_EQ(database.all<MirrorProductRow>().size(), 1u);

    // The first refusal begins a resync, which brings the generation from 1 to 2; the second meets
    // that resync and blocks it. The next pull is refused again and must not raise the generation
    // further.
    server.refuse(409, u"sync.full_resync_required"_s);
    server.refuse(409, u"sync.full_resync_required"_s);
    EXPECT_EQ(pullOnce().outcome, Outcome::resyncBlocked);
    EXPECT_EQ(state().generation, 2);
    server.refuse(409, u"sync.full_resync_required"_s);
    EXPECT_EQ(pullOnce().outcome, Outcome::resyncBlocked);
    EXPECT_EQ(state().generation, 2);
}

TEST_F(Pull, AFeedWithoutEndIsLeftAfterAThousandPages) {
    int pages = 0;
    server.otherwise = [&](const HttpCall&) {
        // Each page has a new cursor and promises more, so nothing but the limit on pages ends the
        // pull. The cursor at 1000 shows that the pages read until then were kept.
        return HttpAnswer{200, {}, jsonBytes(feed::page({}, QString::number(++pages), true))};
    };
    EXPECT_EQ(pullOnce().outcome, Outcome::failed);
    EXPECT_EQ(state().cursor, u"1000"_s);
}

TEST_F(Pull, APageForAnotherBusinessIsDropped) {
    server.answer([&](const HttpCall&) {
        // The till changes its business while the call is under way, so the page that comes back
        // belongs to the former one. The second answer is for the business it has now.
        join(u"other"_s);
        return HttpAnswer{200, {}, jsonBytes(feed::page({product(u"foreign"_s)}, u"c9"_s))};
    });
    server.answer(feed::page({product()}));
    EXPECT_EQ(pullOnce().outcome, Outcome::caughtUp);
    EXPECT_EQ(productName(u"foreign"_s), QString());
    EXPECT_EQ(productName(), u"Латте"_s);
}

TEST_F(Pull, AForcedFullResyncComesAtMostOnceInTenMinutes) {
    ManualClock clock(Instant(24h * 20000));
    server.otherwise = [&](const HttpCall&) { return HttpAnswer{200, {}, jsonBytes(feed::page({}))}; };
    // The waits add up: the requests come at 0, 9 and 11 minutes. The one at 9 leaves the
    // generation at 1, the one at 11 raises it to 2.
    for (const auto& [wait, generation] : {std::pair{0min, 1}, {9min, 1}, {2min, 2}}) {
        clock.advance(wait);
        Flows flows;
        flows.start(pull.forceFullResync());
        while (pull.status()->isRunning)
            clock.advance(1ms);
        EXPECT_EQ(state().generation, generation);
    }
}

}  // namespace
}  // namespace zeq
