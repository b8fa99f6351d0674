/*
 * Runs the sign-in by name and PIN as one observable state with a phase. Choosing a person and
 * typing fill the state; submitting checks lock, person and PIN in that order, compares the hash
 * and then either signs the person in or counts a failure. While the phase is submitting, input,
 * reset and a second submit do nothing, so the attempt under way can't be changed or go uncounted.
 */
#include "app/server/pin_sign_in.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/server/pin_hash.h"

namespace zeq {

namespace {

constexpr int mostFailures = 5;
constexpr auto lockTime = 30s;

}  // namespace

template <>
std::span<const Name<PinSignInPhase>> namesOf<PinSignInPhase>() {
    using Phase = PinSignInPhase;
    static constexpr Name<Phase> names[] = {
        {Phase::idle, u"idle"},
        {Phase::chooseName, u"chooseName", u"Нэрээ сонгоно уу"},
        {Phase::incomplete, u"incomplete", u"4 оронтой ПИН оруулна уу"},
        {Phase::invalidPin, u"invalidPin", u"ПИН буруу байна"},
        {Phase::inactive, u"inactive", u"Эрх идэвхгүй. Эзэмшигчид хэлнэ үү"},
        {Phase::lockedOut, u"lockedOut", u"Олон удаа буруу оруулсан"},
        {Phase::unavailable, u"unavailable", u"Нэвтэрч чадсангүй. Дахин оролдоно уу"},
        {Phase::submitting, u"submitting"},
        {Phase::accepted, u"accepted"},
    };
    return names;
}

PinSignIn::PinSignIn(Database& database, SignedInStaff& staff, DeviceSettings& settings)
    : database_(database), staff_(staff), settings_(settings) {}

// Drops anything but 0 to 9 and stops at four: "12a-345" gives "1234".
void PinSignIn::setPinDigits(const QString& typed) {
    if (state_->phase == PinSignInPhase::submitting) return;
    SignInState state = *state_;
    state.phase = PinSignInPhase::idle;
    state.pin.clear();
    for (const QChar sign : typed) {
        if (sign >= u'0' && sign <= u'9' && state.pin.size() < 4) state.pin += sign;
    }
    state_.set(std::move(state));
}

// The PIN goes with the change of person; the count of failures and a lock don't.
void PinSignIn::choosePinPerson(const QString& staffId) {
    if (state_->phase == PinSignInPhase::submitting) return;
    SignInState state = *state_;
    state.staffId = staffId;
    state.phase = PinSignInPhase::idle;
    state.pin.clear();
    state_.set(std::move(state));
}

void PinSignIn::preselectSignInPerson(const std::vector<MirrorStaffRow>& offered) {
    if (state_->phase == PinSignInPhase::submitting || offered.empty()) return;
    const auto isOffered = [&](const QString& id) {
        return std::ranges::find(offered, id, &MirrorStaffRow::id) != offered.end();
    };
    // Who works elsewhere from now on isn't in the list any more: nobody would see whose PIN is asked for.
    if (!state_->staffId.isEmpty() && !isOffered(state_->staffId)) reset();
    if (!state_->staffId.isEmpty()) return;
    // With a single person there is no choice to make; otherwise the last one is taken, if the
    // list still has her.
    const QString id = offered.size() == 1 ? offered[0].id : settings_.lastPerson();
    if (!isOffered(id)) return;
    SignInState state = *state_;
    state.staffId = id;
    state.phase = PinSignInPhase::idle;
    state_.set(std::move(state));
}

void PinSignIn::reset() {
    // A PIN that is being checked would never be counted.
    if (state_->phase == PinSignInPhase::submitting) return;
    // A fresh state alone would also end the lock, so count and lock are carried over.
    SignInState state;
    state.failures = state_->failures;
    state.lockedUntil = state_->lockedUntil;
    state_.set(std::move(state));
}

std::optional<int> PinSignIn::pinSignInTimeRemaining() const {
    if (!state_->lockedUntil) return {};
    // Rounding up keeps the lock until the last moment: 0.2 s left still count as 1.
    const auto rest = std::chrono::ceil<std::chrono::seconds>(*state_->lockedUntil - now());
    // More than that can't be left: the PC's clock was set back.
    return rest > 0s && rest <= lockTime ? std::optional(int(rest.count())) : std::nullopt;
}

void PinSignIn::show(PinSignInPhase phase) {
    SignInState state = *state_;
    state.phase = phase;
    // The PIN stays only where the person can go on with it: when a name or more digits are
    // wanted.
    if (phase != PinSignInPhase::chooseName && phase != PinSignInPhase::incomplete) state.pin.clear();
    state_.set(std::move(state));
}

Task<> PinSignIn::submitPinSignIn() {
    return runFor(flows_, submit());
}

Task<> PinSignIn::submit() {
    if (state_->phase == PinSignInPhase::submitting) co_return;
    if (isPinLockActive()) co_return show(PinSignInPhase::lockedOut);
    if (state_->staffId.isEmpty()) co_return show(PinSignInPhase::chooseName);
    // Taken before the phase changes, because show(submitting) empties the PIN in the state.
    const QString pin = state_->pin;
    if (pin.size() != 4) co_return show(PinSignInPhase::incomplete);
    show(PinSignInPhase::submitting);
    try {
        const auto asked = chosenPerson();
        if (!asked) co_return show(PinSignInPhase::inactive);
        // A person without a hash gives an empty text, which matches no PIN, so this counts as a
        // failure too.
        if (!co_await verifyPin(asked->pinHash.value_or(QString()), pin)) co_return countFailure();
        // The PIN was right, but the phase stays submitting until the reading is done.
        while (isReading_ && isReading_())
            co_await pause(20ms);
        // The office may have taken rights away meanwhile.
        const auto row = chosenPerson();
        row ? accept(*row) : show(PinSignInPhase::inactive);
    } catch (...) {
        // An error in the database or in hashing isn't a wrong PIN and isn't counted. Without the
        // new phase the state would stay at submitting and refuse all input.
        reportFailure(std::current_exception(), u"sign in by PIN"_s);
        show(PinSignInPhase::unavailable);
    }
}

std::optional<MirrorStaffRow> PinSignIn::chosenPerson() const {
    auto row = staffRowById(database_, state_->staffId);
    if (row && row->status != wireText(StaffStatus::active)) row.reset();
    return row;
}

void PinSignIn::accept(const MirrorStaffRow& row) {
    staff_.signIn(row, AccessSource::pin);
    // Starting fresh also clears the count of failures.
    SignInState state;
    state.phase = PinSignInPhase::accepted;
    state_.set(std::move(state));
    settings_.setLastPerson(row.id);
}

void PinSignIn::countFailure() {
    SignInState state = *state_;
    state.pin.clear();
    state.phase = PinSignInPhase::invalidPin;
    // The fifth failure sets the count back to 0 and locks for 30 s from now, so after the lock
    // there are five tries again.
    if (++state.failures == mostFailures) {
        state.failures = 0;
        state.lockedUntil = now() + lockTime;
        state.phase = PinSignInPhase::lockedOut;
    }
    state_.set(std::move(state));
}

}  // namespace zeq
