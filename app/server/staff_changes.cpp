/*
 * Brings the till's own staff and role rows in line with writes meant for the server. The apply
 * functions touch the local database alone, while putStaffPin and saveOwnPin hand applyStaffPin
 * over together with the request that it belongs to. Changes to a stored member go through
 * changeRow, which reads the row, alters it and puts it back whole.
 */
#include "app/server/staff_changes.h"

#include "app/core/literals.h"
#include "app/server/pin_hash.h"

namespace zeq {

namespace {

std::optional<QString> orNone(const QString& text) {
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

// Leaves id, PIN, roles and version to the caller. The e-mail is stored in lower case, which is
// why staffRecordDiffers lowers the edited one before it compares.
void writeRecord(MirrorStaffRow& row, const StaffMember& member) {
    row.branchId = member.branchId;
    row.displayName = member.displayName;
    row.employeeCode = orNone(member.employeeCode);
    row.email = orNone(member.email.toLower());
    row.phone = orNone(member.phone);
    row.jobTitle = orNone(member.jobTitle);
    row.status = wireText(member.status);
}

// The request is conditional on `version`. The hash isn't part of it and goes into the local row
// only.
ServerWrite pinWrite(const QString& staffId, const QString& pin, qint64 version) {
    return {.method = u"PUT"_s,
            .path = u"/staff/employees/"_s + pathSegment(staffId) + u"/pin"_s,
            .body = Json{{"pin", pin}},
            .ifMatch = ifMatchValue(version),
            .touched = {{u"staff"_s, staffId}}};
}

// Without a row of that id nothing happens: a change never creates a member.
template <class Change>
void changeRow(Database& database, const QString& staffId, Change change) {
    auto row = staffRowById(database, staffId);
    if (!row) return;
    change(*row);
    database.put(*row);
}

}  // namespace

// Starts at version 1 with an empty role list. An empty hash is stored as none, and such a member
// can't sign in until a PIN or a role is added.
void applyStaffCreated(Database& database, const StaffMember& member, const QString& pinHash) {
    MirrorStaffRow row;
    row.id = member.id;
    writeRecord(row, member);
    row.pinHash = orNone(pinHash);
    row.roleIds = u"[]"_s;
    row.version = 1;
    row.serverUpdatedAt = now();
    database.insert(row);
}

void applyStaffEdited(Database& database, const StaffMember& edited) {
    changeRow(database, edited.id, [&](MirrorStaffRow& row) {
        writeRecord(row, edited);
        ++row.version;
        // The version has moved on by now either way; PIN and roles stay only for those who may
        // still sign in.
        if (edited.canSignIn) return;
        row.pinHash.reset();
        row.roleIds = u"[]"_s;
    });
}

void applyStaffPin(Database& database, const QString& staffId, const QString& pinHash, qint64 version) {
    changeRow(database, staffId, [&](MirrorStaffRow& row) {
        row.pinHash = pinHash;
        // Counts from the version that the request names, not from the one in the row: a write
        // based on 4 leaves 5 here.
        row.version = version + 1;
    });
}

void applyStaffRole(Database& database, const QString& staffId, const QString& roleId,
                    const std::optional<MirrorRoleRow>& personalRole) {
    if (personalRole) applyRoleDeleted(database, personalRole->id);
    // The new id replaces the whole list, so somebody who had several roles keeps this one alone.
    changeRow(database, staffId, [&](MirrorStaffRow& row) { row.roleIds = jsonText(Json::array({roleId})); });
}

void applyStaffTerminated(Database& database, const QString& staffId) {
    changeRow(database, staffId, [](MirrorStaffRow& row) {
        row.status = wireText(StaffStatus::terminated);
        ++row.version;
    });
}

void applyRoleDeleted(Database& database, const QString& roleId) {
    database.remove<MirrorRoleRow>(roleId);
}

// `pinHash` has to be the hash of `pin`; nothing here compares them.
QString putStaffPin(const ModuleApiClient& client, Database& database, const QString& staffId,
                    const QString& pin, const QString& pinHash, qint64 version) {
    return client.write(pinWrite(staffId, pin, version),
                        [&] { applyStaffPin(database, staffId, pinHash, version); });
}

Task<> saveOwnPin(const ModuleApiAccess& access, QString pin) {
    // Taken before the wait for the hash, so that the PIN stays with the person who asked, whoever
    // is signed in afterwards. `access` is used again after that wait and has to outlive the task.
    const QString staffId = access.staffId();
    if (staffId.isEmpty()) throw PersonRequired();
    if (checkPinFormat(pin)) throw Failure(FailureKind::argument, u"pin"_s, u"not a PIN: ***"_s);
    const QString hash = co_await hashPin(pin);
    // Read only after the hashing, so that request and local change both start from the version
    // that the row has by then.
    const auto row = staffRowById(access.database, staffId);
    if (!row) throw Failure(FailureKind::state, {}, u"No staff row for "_s + staffId);
    queueServerWrite(access.database, access.secrets, staffId, pinWrite(staffId, pin, row->version),
                     [&] { applyStaffPin(access.database, staffId, hash, row->version); });
}

}  // namespace zeq
