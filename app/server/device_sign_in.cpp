/*
 * Keeps one observable AuthState and changes it through the owner's sign-in, join requests and
 * quiet checks against the server. An action goes through runAuthPhase(), which shows a busy
 * phase, waits for its turn and awaits a coroutine that returns the whole next state or throws. A
 * DeviceAccessError becomes an error state and may carry a changed membership with it. The
 * minute's refresh and the join poll take turns from the same queue, so what they read before
 * waiting has to be checked again afterwards.
 */
#include "app/server/device_sign_in.h"

#include "app/core/literals.h"

namespace zeq {

using Reason = DeviceAccessErrorReason;

namespace {

constexpr auto refreshInterval = 60s;

// Starts from a fresh AuthState, so session, reason and branches of the former state are dropped:
// whoever returns this also signs the owner out.
AuthState idleWith(DeviceRegistration registration) {
    AuthState state;
    state.registration = std::move(registration);
    state.phase = AuthPhase::idle;
    return state;
}

AuthState signedIn(DeviceRegistration registration, AuthSession session) {
    AuthState state;
    state.registration = std::move(registration);
    state.phase = AuthPhase::done;
    state.session = std::move(session);
    return state;
}

// Only an error that brings a new membership ends the session. With any other, an owner who was
// signed in stays so.
AuthState afterError(AuthState state, const DeviceAccessError& error) {
    if (error.registration) {
        state.registration = *error.registration;
        state.session.reset();
    }
    state.phase = AuthPhase::error;
    state.reason = error.reason;
    state.branches = error.branches;
    return state;
}

}  // namespace

// session_ is built from state_, so state_ has to be declared before it in the class.
DeviceSignIn::DeviceSignIn(DeviceAccessService& service, ApiClient& api)
    : service_(service), session_(state_, api) {}

// A failure leaves restored_ false and the status unregistered, which is just what makes refresh()
// try again a minute later.
void DeviceSignIn::restore() {
    AuthState state = idleWith({});
    try {
        state.registration = service_.restoreRegistration();
        restored_ = true;
    } catch (...) {
        reportFailure(std::current_exception(), u"restore the till's membership"_s);
        state.phase = AuthPhase::error;
        state.reason = Reason::unavailable;
    }
    state_.set(std::move(state));
}

void DeviceSignIn::refreshEveryMinute() {
    refreshing_.start(refresh(), u"refresh the till's membership"_s);
    nextRefresh_.set(refreshInterval, [this] { refreshEveryMinute(); });
}

Task<> DeviceSignIn::refresh() {
    // Any other busy phase belongs to an action, which brings its own answer. Restoring has to
    // pass, as this call is what ends it.
    if (state_->isBusy() && state_->phase != AuthPhase::restoring) co_return;
    // What can't be read now may be readable in a minute: the till must not seem to be new for that.
    if (!restored_ && state_->registration.status == Status::unregistered) restore();
    const Turn turn(turns_);
    co_await turn.came;
    const DeviceRegistration before = state_->registration;
    // A revoked till is asked about too, so a changed answer can still reach it. One that is
    // pending or rejected has no membership to refresh.
    if (before.status != Status::registered && before.status != Status::revoked) co_return;
    const DeviceRegistration after = co_await service_.refreshRegistration(before);
    if (after == before) co_return;
    // Copied only after the answer has come, so that changes made to the state during the wait
    // survive. If the till is no longer registered, the session goes as well.
    AuthState state = *state_;
    state.registration = after;
    state.branches.clear();
    if (after.status != Status::registered) state = idleWith(after);
    state_.set(std::move(state));
}

// The action must not begin before it is awaited here: it is handed over even when it doesn't
// apply, and pairAt() would then read an empty waitingOwner_.
Task<> DeviceSignIn::runAuthPhase(bool applies, AuthPhase phase, Task<AuthState> action) {
    if (!applies || state_->isBusy()) co_return;
    AuthState state = *state_;
    state.phase = phase;
    state.reason.reset();
    state.branches.clear();
    // The busy phase is set before the wait for the turn, so that a second tap in the meantime is
    // ignored instead of queued.
    state_.set(std::move(state));
    // Nothing is lost with a refresh. A quiet check of the join request may just be getting the credential.
    refreshing_.endAll();
    hasOwnerGone_ = false;
    const Turn turn(turns_);
    co_await turn.came;
    try {
        state = co_await std::move(action);
    } catch (const DeviceAccessError& error) {
        // Built on state_ and not on the local copy, which is older than the wait: a quiet check
        // may have changed the membership since.
        state = afterError(*state_, error);
    } catch (...) {
        reportFailure(std::current_exception(), u"device access"_s);
        state = afterError(*state_, DeviceAccessError(Reason::unavailable));
    }
    // The till may have become a member by it, and stays one.
    if (hasOwnerGone_) state = idleWith(state.registration);
    state_.set(std::move(state));
    session_.schedule();
}

Task<> DeviceSignIn::signInOwner(QString email, QString password) {
    return runFor(actions_,
                  runAuthPhase(true, AuthPhase::authenticating, ownerSignIn(email.trimmed(), password)));
}

Task<AuthState> DeviceSignIn::ownerSignIn(QString email, QString password) {
    // A session left from an earlier sign-in must not be paired by chooseBranch() after this one
    // fails.
    waitingOwner_.reset();
    const AuthSession session = co_await service_.ownerLogin(email, password);
    const DeviceRegistration registration = state_->registration;
    // Checked before pairing, so an owner of another business can't take over a till that knows
    // its tenant. A till without a tenant id passes.
    if (registration.tenantId && *registration.tenantId != session.tenantId) {
        throw DeviceAccessError(Reason::differentTenant);
    }
    if (registration.status == Status::revoked) {
        throw DeviceAccessError(registration.reason.value_or(Reason::revoked));
    }
    // Without its credential it has to be paired anew.
    if (registration.status == Status::registered && service_.canReadCredential()) {
        const DeviceRegistration fresh = co_await service_.refreshRegistration(registration);
        if (fresh.status == Status::registered) co_return signedIn(fresh, session);
        throw DeviceAccessError(fresh.reason.value_or(Reason::revoked), fresh);
    }
    // Reached by a till that is unregistered, pending, rejected, or registered without a readable
    // credential. If a branch has to be chosen first, the session is kept so that chooseBranch()
    // can go on without the password.
    try {
        co_return signedIn(co_await service_.pairDevice(session, {}), session);
    } catch (const DeviceAccessError& error) {
        if (error.reason == Reason::branchChoiceRequired) waitingOwner_ = session;
        throw;
    }
}

Task<> DeviceSignIn::chooseBranch(QString branchId) {
    // The branches are copied into the action here because runAuthPhase() clears them from the
    // state before it runs.
    return runFor(actions_, runAuthPhase(waitingOwner_.has_value(), AuthPhase::authenticating,
                                         pairAt(branchId, state_->branches)));
}

Task<AuthState> DeviceSignIn::pairAt(QString branchId, std::vector<BranchChoice> branches) {
    const AuthSession session = *waitingOwner_;
    try {
        AuthState state = signedIn(co_await service_.pairDevice(session, branchId), session);
        // Forgotten only after success: when pairing fails, the same session serves the next
        // choice.
        waitingOwner_.reset();
        co_return state;
    } catch (const DeviceAccessError& error) {
        if (error.registration) throw;
        // They stay on the screen for another try.
        throw DeviceAccessError(error.reason, {}, branches);
    }
}

Task<> DeviceSignIn::sendJoinRequest(QString code) {
    const Status status = state_->registration.status;
    return runFor(actions_, runAuthPhase(status == Status::unregistered || status == Status::rejected,
                                         AuthPhase::requesting, requestFor(code.trimmed())));
}

// For a revoked till that asks to be let in again. The business's id goes before the join code,
// and with neither of them nothing is sent.
Task<> DeviceSignIn::resendJoinRequest() {
    const DeviceRegistration& registration = state_->registration;
    const QString tenant =
        registration.tenantId ? *registration.tenantId : registration.joinCode.value_or(QString());
    return runFor(actions_, runAuthPhase(registration.status == Status::revoked && !tenant.isEmpty(),
                                         AuthPhase::requesting, requestFor(tenant)));
}

Task<AuthState> DeviceSignIn::requestFor(QString tenant) {
    co_return idleWith(co_await service_.requestEnrollment(tenant));
}

Task<> DeviceSignIn::checkJoinStatus() {
    return runFor(actions_, runAuthPhase(hasOpenRequest(), AuthPhase::checking, collect()));
}

Task<AuthState> DeviceSignIn::collect() {
    // A quiet check that was on its way may have brought the answer.
    if (!hasOpenRequest()) co_return idleWith(state_->registration);
    co_return idleWith(co_await service_.collectEnrollment());
}

Task<> DeviceSignIn::cancelJoinRequest() {
    return runFor(actions_, runAuthPhase(state_->registration.status == Status::pending, AuthPhase::checking,
                                         cancel()));
}

Task<AuthState> DeviceSignIn::cancel() {
    // Asked again because the answer may have come during the wait for the turn. Without this, a
    // till just registered would be shown as unregistered.
    if (!hasOpenRequest()) co_return idleWith(state_->registration);
    co_await service_.cancelEnrollment();
    co_return idleWith({});
}

bool DeviceSignIn::hasOpenRequest() const {
    return state_->registration.status == Status::pending && state_->registration.hasRequest;
}

Task<> DeviceSignIn::pollJoinStatus() {
    // Runs among the actions and not in refreshing_, so that runAuthPhase() doesn't end it
    // halfway.
    return runFor(actions_, poll());
}

// Both checks are needed: the first keeps out of a running action's way, the second notices that
// the request was answered or cancelled during the wait.
Task<> DeviceSignIn::poll() {
    if (state_->isBusy() || !hasOpenRequest()) co_return;
    const Turn turn(turns_);
    co_await turn.came;
    if (!hasOpenRequest()) co_return;
    try {
        showQuietly(co_await service_.collectEnrollment(), {});
    } catch (const DeviceAccessError& error) {
        if (error.registration) showQuietly(*error.registration, error.reason);
    } catch (const ApiFailure&) {
        // The next check may fare better.
    }
}

void DeviceSignIn::showQuietly(const DeviceRegistration& registration, std::optional<Reason> reason) {
    AuthState state = *state_;
    // An answer ends the trouble that an earlier check has told of.
    if (registration == state.registration && (state.isBusy() || state.reason == reason)) return;
    state.registration = registration;
    state.branches.clear();
    // An action that waits for its turn goes on from here.
    if (!state.isBusy()) {
        state.phase = reason ? AuthPhase::error : AuthPhase::idle;
        state.reason = reason;
    }
    state_.set(std::move(state));
}

void DeviceSignIn::resetSignInFlow() {
    // Set before the busy check on purpose: a sign-in under way isn't stopped, but runAuthPhase()
    // then drops its session and keeps the membership it brought.
    hasOwnerGone_ = state_->phase == AuthPhase::authenticating;
    if (state_->isBusy()) return;
    waitingOwner_.reset();
    state_.set(idleWith(state_->registration));
    session_.schedule();
}

}  // namespace zeq
