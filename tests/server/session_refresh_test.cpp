/*
 * Checks the timed renewal of a staff session and the refresh that several callers can share.
 * signIn() puts a session into the state and then schedules its renewal, and answer() sets what
 * the server says. callsAfter() advances the clock, lets waiting tasks run and returns all
 * requests so far, so each expected number includes the earlier ones.
 */
#include "app/server/session_refresh.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"

namespace zeq {
namespace {

class SessionRefreshTest : public testing::Test {
  protected:
    void signIn(milliseconds validFor) {
        AuthState auth;
        auth.session = AuthSession{u"t"_s, u"old"_s, u"s1"_s, {u"owner"_s}, u"refresh-1"_s, now() + validFor};
        state.set(auth);
        refresh.schedule();
    }
    void answer(int status, QByteArray token = "new", QByteArray tenant = "t") {
        http.setAnswer([=](const HttpCall&) -> HttpAnswer {
            return {status,
                    {},
                    R"({"token_type":"Bearer","access_token":")" + token +
                        R"(","expires_at":"2030-01-01T00:00:00Z","staff":{"tenant_id":")" + tenant + "\"}}"};
        });
    }
    size_t callsAfter(milliseconds time) {
        clock.advance(time);
        settle();
        return http.calls().size();
    }

    ManualClock clock{*parseIso(u"2026-01-01T00:00:00Z"_s)};
    ScriptedHttp http;
    ApiClient api{u"https://api.example.mn"_s, [] { return QString(); }, http};
    Observable<AuthState> state;
    SessionRefresh refresh{state, api};
};

TEST_F(SessionRefreshTest, ComesTwoMinutesBeforeTheEndOrInFiveSeconds) {
    answer(200);
    signIn(10min);
    EXPECT_EQ(callsAfter(8min - 1ms), 0u);
    EXPECT_EQ(callsAfter(1ms), 1u);
    EXPECT_EQ(http.calls()[0].body, R"({"tenant_id":"t","refresh_token":"refresh-1"})");
    EXPECT_EQ(state->session->accessToken, u"new"_s);
    EXPECT_EQ(state->session->refreshToken, u"refresh-1"_s);
    EXPECT_EQ(state->session->roles, QStringList(u"owner"_s));
    // Two minutes before the end would be in 3 seconds, so the shortest wait of 5 applies: nothing
    // at 4999 ms, a call at 5000.
    signIn(123s);
    EXPECT_EQ(callsAfter(4999ms), 1u);
    EXPECT_EQ(callsAfter(1ms), 2u);
}

TEST_F(SessionRefreshTest, TroubleIsTriedAgainAndARefusalEndsTheSession) {
    answer(503);
    signIn(0s);
    EXPECT_EQ(callsAfter(5s), 1u);
    // A good answer for another tenant is handled like trouble: the old token stays and the next
    // try comes after 30 seconds.
    answer(200, "new", "somebody else");
    EXPECT_EQ(callsAfter(30s), 2u);
    EXPECT_EQ(state->session->accessToken, u"old"_s);
    // A router's page.
    http.setAnswer([](const HttpCall&) { return ScriptedHttp::json(401, "<html>Sign in</html>"); });
    // An HTML page with 401 is no refusal by the server, so the session must survive it.
    EXPECT_EQ(callsAfter(30s), 3u);
    EXPECT_EQ(state->session->accessToken, u"old"_s);
    answer(401);
    EXPECT_EQ(callsAfter(30s), 4u);
    // Tokens and expiry are emptied, while the ids and roles still tell whose session it was.
    // Nothing more is sent after that.
    const AuthSession ended{.tenantId = u"t"_s, .staffId = u"s1"_s, .roles = {u"owner"_s}, .ended = true};
    EXPECT_EQ(state->session, ended);
    EXPECT_EQ(callsAfter(1h), 4u);
}

// The list must outlive the flow, as only a pointer to it is kept.
Task<> store(Task<QString> task, QStringList* results) {
    results->append(co_await std::move(task));
}

TEST_F(SessionRefreshTest, IsSharedAndLeavesANewSessionAlone) {
    answer(200);
    signIn(1h);
    QStringList tokens;
    Flows flows;
    // Holding the answer back keeps the first request open while the second caller joins it.
    Pending<Done> held = http.holdNext();
    flows.start(store(refresh.refreshStaffSessionOnce(), &tokens));
    flows.start(store(refresh.refreshStaffSessionOnce(), &tokens));
    held.give({});
    settle();
    EXPECT_EQ(tokens, QStringList({u"new"_s, u"new"_s}));
    EXPECT_EQ(http.calls().size(), 1u);

    held = http.holdNext();
    flows.start(store(refresh.refreshStaffSessionOnce(), &tokens));
    // The session goes away while its refresh is under way. The late answer must not bring it
    // back, and the caller gets an empty token.
    state.set({});
    held.give({});
    settle();
    EXPECT_EQ(tokens.last(), QString());
    EXPECT_EQ(state->session, std::nullopt);
}

}  // namespace
}  // namespace zeq
