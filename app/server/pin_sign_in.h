#pragma once

#include <optional>
#include <vector>

#include "app/core/device_settings.h"
#include "app/core/names.h"
#include "app/server/signed_in_staff.h"

namespace zeq {

enum class PinSignInPhase {
    idle,
    chooseName,
    incomplete,
    invalidPin,
    inactive,
    lockedOut,
    unavailable,
    submitting,
    accepted,
};
/// The labels are the texts under the PIN field.
template <>
std::span<const Name<PinSignInPhase>> namesOf<PinSignInPhase>();

struct SignInState {
    /// Empty: nobody is chosen.
    QString staffId;
    QString pin;
    PinSignInPhase phase = PinSignInPhase::idle;
    /// Wrong PINs in a row, whoever was chosen.
    int failures = 0;
    std::optional<Instant> lockedUntil;
    bool operator==(const SignInState&) const = default;
};

/// Signing in by name and PIN. Five wrong PINs lock it for half a minute, and nothing but time ends that.
class PinSignIn {
  public:
    PinSignIn(Database& database, SignedInStaff& staff, DeviceSettings& settings);

    const Observable<SignInState>& state() const { return state_; }
    /// Nobody is let in before the till has read what he needs first.
    void waitWhile(std::function<bool()> isReading) { isReading_ = std::move(isReading); }

    /// Keeps the first four digits of the text.
    void setPinDigits(const QString& typed);
    void choosePinPerson(const QString& staffId);
    /// The only one there is, or who signed in last, unless somebody is chosen.
    void preselectSignInPerson(const std::vector<MirrorStaffRow>& offered);
    Task<> submitPinSignIn();
    /// Forgets what was chosen and typed. The count of wrong PINs and a running lock stay.
    void reset();

    bool isPinLockActive() const { return pinSignInTimeRemaining().has_value(); }
    /// Whole seconds, rounded up; none: it isn't locked.
    std::optional<int> pinSignInTimeRemaining() const;

  private:
    Task<> submit();
    /// None: she doesn't work here any more.
    std::optional<MirrorStaffRow> chosenPerson() const;
    void show(PinSignInPhase phase);
    void accept(const MirrorStaffRow& row);
    void countFailure();

    Database& database_;
    SignedInStaff& staff_;
    DeviceSettings& settings_;
    std::function<bool()> isReading_;
    Observable<SignInState> state_;
    Flows flows_;
};

}  // namespace zeq
