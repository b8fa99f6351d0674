#pragma once

#include <QString>
#include <optional>
#include <set>

#include "app/core/host.h"
#include "app/core/observable.h"

namespace zeq {

/// How somebody signed in: with a PIN at this till, or with e-mail and password at the server.
enum class AccessSource { pin, password };

/// Who is signed in on the till, and what they may do.
struct StaffAccess {
    QString staffId;
    QString displayName;
    /// Role codes; "owner" may do everything.
    std::set<QString> roles;
    std::set<QString> permissions;
    AccessSource source = AccessSource::pin;
    bool operator==(const StaffAccess&) const = default;

    bool isOwner() const { return roles.contains(QStringLiteral("owner")); }
    bool hasPermission(const QString& permission) const {
        return isOwner() || permissions.contains(permission);
    }
    /// Whether no part of the till is closed to them.
    bool hasFullAccess() const { return hasPermission(QStringLiteral("settings.write")); }
};

/// The sentence that tells why this person may not do something; none: they may.
std::optional<QString> permissionRefusal(const std::optional<StaffAccess>& access, const QString& permission,
                                         bool ownerOnly = false);

/// Whether this person may set the PIN of a member: an owner's only as an owner.
std::optional<QString> pinChangeRefusal(const std::optional<StaffAccess>& access, bool memberIsOwner);

enum class ActorKind { device, owner, system };

/// Who acts, as records of what was done name them.
struct CurrentActor {
    ActorKind kind = ActorKind::system;
    QString name;
    bool operator==(const CurrentActor&) const = default;
};

/// Who is signed in; none: nobody.
struct SignedInStaffQuery : HostQuery<const Observable<std::optional<StaffAccess>>&> {};
/// For a check at the moment of an action. Screens watch `SignedInStaffQuery` and ask `permissionRefusal`.
struct PermissionQuery : HostQuery<std::optional<QString>> {
    QString permission;
    bool ownerOnly = false;
};
struct CurrentActorQuery : HostQuery<CurrentActor> {};

}  // namespace zeq
