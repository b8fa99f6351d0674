#pragma once

#include <QString>
#include <QStringList>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "app/core/names.h"
#include "app/database/database.h"
#include "app/database/rows/staff.h"

namespace zeq {

enum class StaffStatus { active, suspended, terminated };
template <>
std::span<const Name<StaffStatus>> namesOf<StaffStatus>();

struct StaffMember {
    /// Empty: not saved yet.
    QString id;
    QString displayName;
    QString employeeCode;
    QString email;
    QString phone;
    QString jobTitle;
    /// None: they work in every branch.
    std::optional<QString> branchId;
    StaffStatus status = StaffStatus::active;
    QStringList roleIds;
    bool hasPin = false;
    bool canSignIn = false;
    /// For conditional writes.
    qint64 version = 0;
    bool operator==(const StaffMember&) const = default;
};

using RolesById = std::map<QString, MirrorRoleRow>;

/// What somebody's roles come to: their codes and all their permissions.
struct StaffRights {
    std::set<QString> roles;
    std::set<QString> permissions;
    bool operator==(const StaffRights&) const = default;
};

std::optional<MirrorStaffRow> staffRowById(Database& database, const QString& id);
RolesById rolesById(Database& database);
/// The menus and rights of a role. Those that come with the business sell alone in the shop from the first
/// day on: until an owner has edited them, whoever may sell also opens and closes the day and clears an
/// order.
QStringList permissionsOf(const MirrorRoleRow& role);
/// Ids without a role are left out.
StaffRights rightsOfRoles(const QStringList& roleIds, const RolesById& roles);

StaffMember staffMemberFromRow(const MirrorStaffRow& row, const RolesById& roles);
/// Whether the till lets this member in: active, with a PIN, any permission or the role of the owner.
bool staffAccessFromRoles(const MirrorStaffRow& row, const RolesById& roles);
bool isOwnerRow(const MirrorStaffRow& row, const RolesById& roles);

/// Whether the edited member says something else than the row; its e-mail may differ in case.
bool staffRecordDiffers(const MirrorStaffRow& row, const StaffMember& edited);

/// The role that was made for this member alone, when it is among the given ones.
std::optional<MirrorRoleRow> findPersonalRole(Database& database, const QString& staffId,
                                              const QStringList& roleIds);

/// Who can be chosen on the sign-in screen of a till of this branch (empty: of any), by name.
std::vector<MirrorStaffRow> staffOfferedForSignIn(Database& database, const QString& branchId);

}  // namespace zeq
