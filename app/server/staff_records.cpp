/*
 * Turns stored staff and role rows into members, rights and the list for the sign-in screen.
 * rightsOfRoles is the centre: it merges what permissionsOf gives for each role, and both the
 * sign-in test and the owner test build on it. Those functions take the roles as a map, so one
 * call of rolesById serves many members.
 */
#include "app/server/staff_records.h"

#include <algorithm>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/server/permissions.h"

namespace zeq {

namespace {

QString orEmpty(const std::optional<QString>& text) {
    return text.value_or(QString());
}

// No hash and an empty hash both count as no PIN.
bool hasPin(const MirrorStaffRow& row) {
    return !orEmpty(row.pinHash).isEmpty();
}

bool isMenu(const QString& permission) {
    return permission.startsWith(u"menu.");
}

}  // namespace

template <>
std::span<const Name<StaffStatus>> namesOf<StaffStatus>() {
    // Static, because the returned span points into it. The query in staffOfferedForSignIn spells
    // "active" out and has to change along with the text here.
    static constexpr Name<StaffStatus> names[] = {
        {StaffStatus::active, u"active", u"Идэвхтэй"},
        {StaffStatus::suspended, u"suspended", u"Түр хаасан"},
        {StaffStatus::terminated, u"terminated", u"Ажлаас гарсан"},
    };
    return names;
}

std::optional<MirrorStaffRow> staffRowById(Database& database, const QString& id) {
    return database.find<MirrorStaffRow>(id);
}

RolesById rolesById(Database& database) {
    RolesById roles;
    for (MirrorRoleRow& role : database.all<MirrorRoleRow>())
        roles.emplace(role.id, std::move(role));
    return roles;
}

QStringList permissionsOf(const MirrorRoleRow& role) {
    QStringList permissions = decodeIdList(role.permissions);
    const bool isEdited = std::ranges::any_of(permissions, isMenu);
    // Only an unedited role of the business that may sell gets more than it lists, and a single
    // menu entry counts as edited. So a system role with ordersCreate alone comes out with five
    // permissions, while one with ordersCreate and "menu.sell" keeps its two.
    if (!role.isSystem || isEdited || !permissions.contains(wireText(Permission::ordersCreate)))
        return permissions;
    for (const Permission right :
         {Permission::shiftsRead, Permission::shiftsManage, Permission::ordersRead, Permission::ordersVoid}) {
        if (!permissions.contains(wireText(right))) permissions << wireText(right);
    }
    return permissions;
}

StaffRights rightsOfRoles(const QStringList& roleIds, const RolesById& roles) {
    StaffRights rights;
    bool seesByRights = false;
    for (const QString& id : roleIds) {
        const auto role = roles.find(id);
        if (role == roles.end()) continue;
        rights.roles.insert(role->second.code);
        const QStringList permissions = permissionsOf(role->second);
        // A role without any permissions doesn't count as one that sees by its rights. Example:
        // {"menu.sell", ordersCreate} joined with {ordersRead} loses "menu.sell", and
        // menuRightsAllow, finding no menu entry left, then limits nothing.
        seesByRights |= !permissions.isEmpty() && std::ranges::none_of(permissions, isMenu);
        rights.permissions.insert(permissions.begin(), permissions.end());
    }
    // A second role that names its menus mustn't take away those of a role that names none.
    if (seesByRights) std::erase_if(rights.permissions, isMenu);
    return rights;
}

StaffMember staffMemberFromRow(const MirrorStaffRow& row, const RolesById& roles) {
    // A status that this till doesn't know shows as suspended. It fits canSignIn, which compares
    // the raw text and refuses whatever isn't "active".
    return {.id = row.id,
            .displayName = row.displayName,
            .employeeCode = orEmpty(row.employeeCode),
            .email = orEmpty(row.email),
            .phone = orEmpty(row.phone),
            .jobTitle = orEmpty(row.jobTitle),
            .branchId = row.branchId,
            .status = fromWire<StaffStatus>(row.status).value_or(StaffStatus::suspended),
            .roleIds = decodeIdList(row.roleIds),
            .hasPin = hasPin(row),
            .canSignIn = staffAccessFromRoles(row, roles),
            .version = row.version};
}

bool staffAccessFromRoles(const MirrorStaffRow& row, const RolesById& roles) {
    if (row.status != wireText(StaffStatus::active)) return false;
    const StaffRights rights = rightsOfRoles(decodeIdList(row.roleIds), roles);
    // One of the three is enough. A member with rights but no PIN passes here, yet
    // staffOfferedForSignIn leaves them out.
    return hasPin(row) || rights.roles.contains(u"owner"_s) || !rights.permissions.empty();
}

// Asks about the roles only: a suspended owner is still an owner.
bool isOwnerRow(const MirrorStaffRow& row, const RolesById& roles) {
    return rightsOfRoles(decodeIdList(row.roleIds), roles).roles.contains(u"owner"_s);
}

// Roles, PIN and version aren't compared. A missing text equals an empty one, as writeRecord
// stores it, but a branch must match exactly, none included.
bool staffRecordDiffers(const MirrorStaffRow& row, const StaffMember& edited) {
    return row.displayName != edited.displayName || orEmpty(row.employeeCode) != edited.employeeCode ||
           orEmpty(row.email) != edited.email.toLower() || orEmpty(row.phone) != edited.phone ||
           orEmpty(row.jobTitle) != edited.jobTitle || row.branchId != edited.branchId ||
           row.status != wireText(edited.status);
}

std::optional<MirrorRoleRow> findPersonalRole(Database& database, const QString& staffId,
                                              const QStringList& roleIds) {
    // The code ties the role to one member: for the id "7" it is "person:7". A role with that code
    // which isn't among `roleIds` is passed over, so the caller doesn't drop one that the member
    // doesn't hold.
    for (MirrorRoleRow& role : database.all<MirrorRoleRow>("WHERE code = ?", u"person:"_s + staffId)) {
        if (roleIds.contains(role.id)) return std::move(role);
    }
    return {};
}

std::vector<MirrorStaffRow> staffOfferedForSignIn(Database& database, const QString& branchId) {
    auto offered =
        database.all<MirrorStaffRow>("WHERE status = 'active' ORDER BY display_name COLLATE NAMES");
    std::erase_if(offered, [&](const MirrorStaffRow& row) {
        // A till without a branch filters nobody by branch, and a member without one is offered
        // everywhere. A till of branch "a" thus drops only the members of other branches. Erasing
        // keeps the order by name.
        const bool isElsewhere = !branchId.isEmpty() && row.branchId && row.branchId != branchId;
        return isElsewhere || !hasPin(row);
    });
    return offered;
}

}  // namespace zeq
