#pragma once

#include <QString>
#include <optional>

#include "app/server/module_api.h"
#include "app/server/staff_records.h"

namespace zeq {

// What changes on this till at once when staff and roles are administered. Each runs as the local change of
// the write that it goes with. Without a PIN the hash is empty.

void applyStaffCreated(Database& database, const StaffMember& member, const QString& pinHash);
/// A member who may no longer sign in loses PIN and roles.
void applyStaffEdited(Database& database, const StaffMember& edited);
void applyStaffPin(Database& database, const QString& staffId, const QString& pinHash, qint64 version);
/// Drops the role that was made for this member alone, when there was one.
void applyStaffRole(Database& database, const QString& staffId, const QString& roleId,
                    const std::optional<MirrorRoleRow>& personalRole);
void applyStaffTerminated(Database& database, const QString& staffId);
void applyRoleDeleted(Database& database, const QString& roleId);

/// Queues a member's new PIN, which counts on this till at once. `version`: of the row that it changes.
QString putStaffPin(const ModuleApiClient& client, Database& database, const QString& staffId,
                    const QString& pin, const QString& pinHash, qint64 version);

/// Whoever is signed in sets their own PIN, whatever else they may do. Throws PersonRequired when nobody is.
Task<> saveOwnPin(const ModuleApiAccess& access, QString pin);

}  // namespace zeq
