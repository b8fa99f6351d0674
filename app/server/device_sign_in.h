#pragma once

#include "app/core/turns.h"
#include "app/server/session_refresh.h"

namespace zeq {

/// Knows the till's membership, and runs every action on it: joining, pairing, the owner's sign-in. Actions
/// never overlap: one that comes while another runs is ignored, and the quiet checks in between give way or
/// are waited for. An action goes on when the screen that asked for it has gone.
class DeviceSignIn {
  public:
    DeviceSignIn(DeviceAccessService& service, ApiClient& api);

    const Observable<AuthState>& state() const { return state_; }
    SessionRefresh& session() { return session_; }

    /// Brings back what was kept, and asks the server about it now and every minute.
    void start() { refreshEveryMinute(); }

    Task<> signInOwner(QString email, QString password);
    Task<> chooseBranch(QString branchId);
    /// An organisation code, with its dash or without, or the id of a business.
    Task<> sendJoinRequest(QString code);
    Task<> resendJoinRequest();
    Task<> checkJoinStatus();
    Task<> cancelJoinRequest();
    /// The same without a word on the screen: for every 10 seconds while the join panel stands there.
    Task<> pollJoinStatus();
    /// Ends the owner's session, also one that is just beginning, and forgets the last error. The membership
    /// stays.
    void resetSignInFlow();

  private:
    using Status = DeviceRegistrationStatus;

    Task<> runAuthPhase(bool applies, AuthPhase phase, Task<AuthState> action);
    Task<AuthState> ownerSignIn(QString email, QString password);
    Task<AuthState> pairAt(QString branchId, std::vector<BranchChoice> branches);
    Task<AuthState> requestFor(QString tenant);
    Task<AuthState> collect();
    Task<AuthState> cancel();
    Task<> poll();
    bool hasOpenRequest() const;
    Task<> refresh();
    void restore();
    void refreshEveryMinute();
    void showQuietly(const DeviceRegistration& registration, std::optional<DeviceAccessErrorReason> reason);

    DeviceAccessService& service_;
    Observable<AuthState> state_;
    SessionRefresh session_;
    /// Of an owner whose till can't be paired before a branch is chosen.
    std::optional<AuthSession> waitingOwner_;
    /// Whoever gave the password doesn't wait for the answer any more.
    bool hasOwnerGone_ = false;
    bool restored_ = false;
    Alarm nextRefresh_;
    Turns turns_;
    Flows refreshing_;
    Flows actions_;
};

}  // namespace zeq
