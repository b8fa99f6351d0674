#pragma once

#include <QString>

#include "app/core/names.h"
#include "app/server/api_failure.h"

namespace zeq {

/// Why joining a business or signing in with e-mail failed. Its label is the sentence that screens show.
enum class DeviceAccessErrorReason {
    unavailable,
    invalidOwner,
    unknownTenant,
    differentTenant,
    revoked,
    credentialRejected,
    requestExpired,
    offline,
    /// There is a line, and the server's certificate isn't valid by this PC's clock.
    distrusted,
    /// What the till proves itself with can't be read on this PC any more.
    credentialUnreadable,
    rateLimited,
    tenantChoiceRequired,
    ownerNotAllowed,
    notConfigured,
    invalidRequest,
    branchChoiceRequired,
    passwordChangeRequired,
};
template <>
std::span<const Name<DeviceAccessErrorReason>> namesOf<DeviceAccessErrorReason>();

/// `asOwner`: the failed call bore the owner's password or token, not the device's.
DeviceAccessErrorReason signInProblemOf(const ApiFailure& failure, bool asOwner);

}  // namespace zeq
