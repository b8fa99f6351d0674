/*
 * Renews the tokens of the staff session before they run out. schedule sets an alarm by the expiry
 * time, the alarm starts a refresh, and a refresh that succeeds stores the new session and
 * schedules the next one. When the server refuses, the session is ended; after another API failure
 * the refresh is tried again later.
 */
#include "app/server/session_refresh.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

// The session must have a refresh token, which freshTokens checks before it calls this.
Json refreshBody(const AuthSession& session) {
    return {{"tenant_id", session.tenantId}, {"refresh_token", *session.refreshToken}};
}

bool isRefusal(const ApiFailure& failure) {
    using Kind = ApiFailureKind;
    // A router's page ends nobody's session.
    if (failure.isPage) return false;
    // Being offline, a rate limit or a server error isn't among these, so such a failure leads to
    // another try and not to the end of the session.
    return failure.kind == Kind::unauthorized || failure.kind == Kind::revoked ||
           failure.kind == Kind::forbidden || failure.kind == Kind::validation ||
           failure.kind == Kind::preconditionFailed;
}

}  // namespace

SessionRefresh::SessionRefresh(Observable<AuthState>& state, ApiClient& api)
    : state_(state), api_(api), run_([this] { return refreshStaffSession(); }) {}

void SessionRefresh::schedule() {
    // Comes before the checks, so that a session without an expiry time or refresh token doesn't
    // leave the alarm of an earlier one running.
    alarm_.cancel();
    const auto& session = state_->session;
    if (!session || !session->expiresAt || session->refreshToken.value_or(QString()).isEmpty()) return;
    // By the server's clock, which set the time.
    const Instant serversNow = now() - api_.clockSkew()->value_or(0ms);
    // Two minutes before the expiry, but not sooner than 5 s from now: with 600 s left it waits
    // 480 s, with 100 s left 5 s.
    refreshAfter(std::max<milliseconds>(*session->expiresAt - serversNow - 120s, 5s));
}

void SessionRefresh::refreshAfter(milliseconds delay) {
    alarm_.set(delay, [this] { flows_.start(refreshStaffSessionOnce(), u"refresh the session"_s); });
}

void SessionRefresh::keep(AuthSession session) {
    AuthState state = *state_;
    state.session = std::move(session);
    state.branches.clear();
    state_.set(std::move(state));
}

Task<AuthSession> SessionRefresh::freshTokens(AuthSession session) {
    if (session.refreshToken.value_or(QString()).isEmpty()) {
        // Fails with the same kind as a server that rejects the token, and without asking it.
        throw ApiFailure(ApiFailureKind::unauthorized, {.code = u"auth.missing_refresh_token"_s});
    }
    const Json answer = co_await api_.post(u"/v1/auth/staff/refresh"_s, refreshBody(session));
    co_return session.withTokens(parseStaffSession(answer, session.tenantId));
}

Task<QString> SessionRefresh::refreshStaffSession() {
    const std::optional<AuthSession> session = state_->session;
    if (!session || session->ended) co_return QString();
    try {
        AuthSession fresh = co_await freshTokens(*session);
        // Somebody may have signed out or in meanwhile.
        if (state_->session != session) co_return QString();
        keep(fresh);
        schedule();
        co_return *fresh.accessToken;
    } catch (const ApiFailure& failure) {
        if (state_->session != session) co_return QString();
        if (isRefusal(failure)) {
            alarm_.cancel();
            keep(session->asEnded());
        } else {
            // The session stays as it is, and whoever waits for this run gets an empty text.
            refreshAfter(30s);
        }
    }
    co_return QString();
}

Task<QString> SessionRefresh::refreshStaffSessionOnce() {
    return run_.run();
}

}  // namespace zeq
