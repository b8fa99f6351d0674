#pragma once

#include <QString>
#include <optional>
#include <set>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/server/permissions.h"

namespace zeq {

/// How somebody signed in: with a PIN at this till, or with e-mail and password at the server.
enum class AccessSource { pin, password };

/// Who is signed in on the till, and what they may do.
struct StaffAccess {
    QString staffId;
    QString displayName;
    /// Role codes; "owner" may do everything.
    std::set<QString> roles;
    /// The codes of `Permission`, those that only the server knows, and the menus: "menu.sell".
    std::set<QString> permissions;
    AccessSource source = AccessSource::pin;
    bool operator==(const StaffAccess&) const = default;

    bool isOwner() const { return roles.contains(QStringLiteral("owner")); }
    bool hasPermission(const QString& permission) const {
        return isOwner() || permissions.contains(permission);
    }
    bool hasPermission(Permission permission) const { return hasPermission(wireText(permission)); }
    /// Whether no part of the till is closed to them.
    bool hasFullAccess() const { return hasPermission(Permission::settingsWrite); }
};

/// "Эрх дутуу: Төлбөр буцаах. Эзэмшигч олгоно.": which right is missing, and who gives it.
QString missingRightText(Permission permission);
/// The sentence that tells why this person may not do something; none: they may.
std::optional<QString> permissionRefusal(const std::optional<StaffAccess>& access, Permission permission,
                                         bool ownerOnly = false);
/// The same for whoever is signed in: for the action, and for its button.
std::optional<QString> permissionRefusal(const Host& host, Permission permission, bool ownerOnly = false);
/// Ends the attempt of somebody who may not do it and came past the blocked button.
void requirePermission(const Host& host, Permission permission, bool ownerOnly = false);

/// Whether this person may set the PIN of a member: an owner's only as an owner.
std::optional<QString> pinChangeRefusal(const std::optional<StaffAccess>& access, bool memberIsOwner);

enum class ActorKind { device, owner, system };

/// Who acts, as records of what was done name them.
struct CurrentActor {
    ActorKind kind = ActorKind::system;
    QString name;
    bool operator==(const CurrentActor&) const = default;
};

/// Who is signed in; none: nobody. Screens that ask `permissionRefusal` watch it.
struct SignedInStaffQuery : HostQuery<const Observable<std::optional<StaffAccess>>&> {};
struct CurrentActorQuery : HostQuery<CurrentActor> {};

bool isOwnerSignedIn(const Host& host);

}  // namespace zeq
