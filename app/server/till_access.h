#pragma once

#include "app/core/host.h"
#include "app/server/device_sign_in.h"
#include "app/server/module_api.h"
#include "app/server/pin_sign_in.h"
#include "app/server/terminal_device.h"

namespace zeq {

/// Who this till is, who works at it, and its way to the server. `main` makes one and hands its parts on.
class TillAccess {
  public:
    /// `routes`: those of the host, which may start later.
    TillAccess(Database& database, const SecretStore& secrets, DeviceSettings& settings,
               const ModuleRoutes& routes, const QString& apiAddress, HttpClient& http);

    /// Brings back the till's membership; until then it counts as busy.
    void start() { signIn_.start(); }
    /// Nobody is signed in any more; the membership stays.
    void lock();

    ApiClient& api() { return api_; }
    const QueuedSecrets& queuedSecrets() const { return queuedSecrets_; }
    /// The join panel and the owner's sign-in.
    DeviceSignIn& signIn() { return signIn_; }
    /// The sign-in by name and PIN.
    PinSignIn& pinSignIn() { return pinSignIn_; }
    SignedInStaff& staff() { return staff_; }
    const Observable<std::optional<StaffAccess>>& signedIn() const { return staff_.access(); }

    /// Whether the till belongs to a business, and may send and fetch.
    const Observable<bool>& isRegistered() const { return isRegistered_; }
    const Observable<TerminalDevice>& terminal() const { return terminal_; }
    /// Who can be chosen on the sign-in screen.
    const Live<std::vector<MirrorStaffRow>>& staffOffered() const { return staffOffered_; }
    CurrentActor currentActor() const;

    const ModuleApiAccess& moduleApi() const { return moduleApi_; }
    ModuleApiClient clientOf(const QString& module) const { return {moduleApi_, module}; }
    /// Answers the queries of staff_access.h and terminal_device.h.
    TillModule module();

  private:
    QueuedSecrets queuedSecrets_;
    DeviceCredentials credentials_;
    ApiClient api_;
    DeviceAccessService service_;
    DeviceSignIn signIn_;
    SignedInStaff staff_;
    PinSignIn pinSignIn_;
    Derived<bool> isRegistered_;
    Derived<TerminalDevice> terminal_;
    Live<std::vector<MirrorStaffRow>> staffOffered_;
    ModuleApiAccess moduleApi_;
};

}  // namespace zeq
