#pragma once

#include <set>

#include "app/core/error.h"
#include "app/core/host.h"
#include "app/database/live.h"
#include "app/database/rows/staff.h"
#include "app/server/permissions.h"
#include "app/server/server_records.h"
#include "app/server/staff_access.h"

namespace zeq {

struct Role {
    /// Empty: not saved yet.
    QString id;
    QString code;
    QString name;
    /// What it may do, and the menus that it sees: "menu.sell".
    std::set<QString> permissions;
    /// The server's own: it can't be deleted.
    bool isSystem = false;
    bool operator==(const Role&) const = default;

    /// Holds every right, whatever it lists.
    bool isOwner() const { return code == u"owner"; }
};

/// A section of the main menu, as roles name it.
struct RoleMenu {
    /// "sell"
    QString id;
    QString label;
    /// The main menu's own word on it.
    std::function<bool(const StaffAccess& person)> opens;
    /// Without it nothing in the menu opens; none: something always does.
    std::optional<Permission> least = {};

    bool isOpenTo(const Role& role) const { return opens({{}, {}, {role.code}, role.permissions}); }
    /// Switched on or off in the role, whether or not something in it opens.
    bool isSwitchedOn(const Role& role) const;
    /// A menu that is switched on opens.
    void switchIn(Role& role, bool on) const;
};
/// "Борлуулах, Каталог"; "Бүх цэс" when it opens all.
QString menuSummary(const Role& role, const std::vector<RoleMenu>& menus);

/// The rights that belong to a menu, in its order. Those that no menu knows stand with the settings.
std::vector<PermissionInfo> permissionsOfMenu(const QString& menuId,
                                              const std::vector<PermissionInfo>& catalogue);

/// The right without which this one, granted to the role, opens nothing. None: it has what it needs.
std::optional<Permission> missingBeside(const Role& role, const QString& permission);

/// Administers the roles: what is changed counts on this till at once. A refusal names the field that it
/// belongs to; whatever else goes wrong is thrown.
class RoleOffice {
  public:
    /// `api`: the feature's own way to the server, "staff".
    RoleOffice(Database& database, Host& host, ModuleApiClient api);

    /// By name, without those that were made for one person.
    const Live<std::vector<Role>>& roles() const { return roles_; }
    int staffWith(const QString& roleId) const;
    /// What can be granted: the till's own list until the server has given its.
    const Observable<std::vector<PermissionInfo>>& permissions() const { return permissions_; }
    /// Asks the server for it; without an answer the list stays.
    void refreshPermissions();

    std::optional<Refusal> save(Role role);
    /// Why the role can't be deleted; none: it can.
    std::optional<Refusal> deletionRefusal(const Role& role) const;
    std::optional<Refusal> remove(const Role& role);

  private:
    Task<> fetchPermissions();
    bool isNameTaken(const Role& role) const;

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    ServerRecords<MirrorRoleRow> records_;
    Live<std::vector<Role>> roles_;
    Observable<std::vector<PermissionInfo>> permissions_;
    Flows flows_;
};

}  // namespace zeq
