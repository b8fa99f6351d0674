#pragma once

#include <optional>
#include <vector>

#include "app/server/auth_session.h"
#include "app/server/device_access.h"

namespace zeq {

enum class AuthPhase { idle, restoring, requesting, checking, authenticating, done, error };

/// Where joining and signing in at the server stand, for the join panel and the sign-in screen.
struct AuthState {
    DeviceRegistration registration;
    AuthPhase phase = AuthPhase::restoring;
    std::optional<AuthSession> session;
    /// Why the last action failed.
    std::optional<DeviceAccessErrorReason> reason;
    /// To choose from before the till can be paired.
    std::vector<BranchChoice> branches;
    bool operator==(const AuthState&) const = default;

    bool isBusy() const {
        return phase == AuthPhase::restoring || phase == AuthPhase::requesting ||
               phase == AuthPhase::checking || phase == AuthPhase::authenticating;
    }
    bool isRegistered() const { return registration.status == DeviceRegistrationStatus::registered; }
    bool ownerSignedIn() const { return session && session->accessToken && session->isOwner(); }
};

}  // namespace zeq
