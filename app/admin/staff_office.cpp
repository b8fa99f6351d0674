/*
 * Reads the staff with their effective access, decides what the signed-in person may change, and
 * writes changes to the server and the local tables. A form goes from save to saveNow, which
 * tidies it, lets check apply the rights and field rules, hashes the PIN and then creates or
 * changes the member inside one transaction. Whether somebody can sign in is worked out from the
 * roles as if the member were active, and the list, the right checks and the comparison before a
 * write share that reading. Termination takes its own shorter path, with its own checks.
 */
#include "app/admin/staff_office.h"

#include <algorithm>

#include "app/admin/audit_event.h"
#include "app/admin/branch.h"
#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/server/pin_hash.h"
#include "app/server/staff_access.h"
#include "app/server/staff_changes.h"

namespace zeq {

namespace {

// The field keys stand above the refusals that use them, because constants in one file are
// initialised in the order of their definition.
const QString pinField = u"staff-pin"_s;
const QString roleField = u"staff-role-pick"_s;
const Refusal pinRequired{u"ПИН оруулна уу."_s, pinField};
const Refusal roleRequired{u"Үүрэг сонгоно уу."_s, roleField};

/// Whether the member would get in if nobody had barred them.
bool hasAccess(MirrorStaffRow row, const RolesById& roles) {
    // The row is a copy, so the status set here reaches neither the caller nor the database.
    row.status = wireText(StaffStatus::active);
    return staffAccessFromRoles(row, roles);
}

std::vector<StaffMember> readStaff(Database& database) {
    const RolesById roles = rolesById(database);
    std::vector<StaffMember> staff;
    for (const MirrorStaffRow& row : database.all<MirrorStaffRow>("ORDER BY display_name COLLATE NAMES")) {
        staff.push_back(staffMemberFromRow(row, roles));
        // A suspended member whose roles open the till still shows as able to sign in; a
        // terminated one doesn't, whatever the roles say.
        staff.back().canSignIn = staff.back().status != StaffStatus::terminated && hasAccess(row, roles);
    }
    return staff;
}

// Leaves out the id, the PIN and the role: create adds the first two itself, and the role travels
// in a write of its own through assignRole.
Json bodyOf(const StaffMember& member) {
    return {{"branch_id", member.branchId},
            {"employee_code", member.employeeCode},
            {"display_name", member.displayName},
            {"email", member.email},
            {"phone", member.phone},
            {"job_title", member.jobTitle},
            {"can_sign_in", member.canSignIn},
            {"status", wireText(member.status)}};
}

std::optional<RecordBody> storedBody(Database& database, const QString& id) {
    const auto row = staffRowById(database, id);
    if (!row) return {};
    const RolesById roles = rolesById(database);
    StaffMember member = staffMemberFromRow(*row, roles);
    // Replaces the value from the row with the one that change compares against, so that
    // suspending somebody doesn't read as taking the access away.
    member.canSignIn = hasAccess(*row, roles);
    return RecordBody{bodyOf(member)};
}

QString pathOf(const QString& staffId) {
    return u"/staff/employees/"_s + pathSegment(staffId);
}

std::optional<Refusal> checkPins(const StaffForm& form) {
    // Only two empty fields mean that the PIN stays. If just the repetition is filled in, the
    // checks below still run.
    if (form.pin.isEmpty() && form.pinAgain.isEmpty()) return {};
    if (checkPinFormat(form.pin)) return Refusal{u"4 оронтой тоо оруулна уу."_s, pinField};
    if (form.pin != form.pinAgain) return Refusal{u"Хоёр ПИН таарахгүй байна."_s, pinField};
    return {};
}

// Has to run before check, which takes a name of blanks for empty only once it is trimmed. When
// access is switched off, a PIN or role left in the form is dropped, so neither is checked or
// written and the member keeps the present roles.
void tidy(StaffForm& form) {
    StaffMember& member = form.member;
    for (QString* text :
         {&member.displayName, &member.employeeCode, &member.email, &member.phone, &member.jobTitle})
        *text = text->trimmed();
    if (member.canSignIn) return;
    form.pin.clear();
    form.pinAgain.clear();
    form.roleId.reset();
}

}  // namespace

StaffOffice::StaffOffice(Database& database, Host& host, ModuleApiClient api)
    : database_(database), host_(host), api_(std::move(api)), staff_(database, readStaff) {
    // The callback holds the database by reference, so the database must outlive the api's use of
    // it.
    api_.bodies().tell(u"/staff/employees/*"_s,
                       [&database](const QString& id) { return storedBody(database, id); });
}

bool StaffOffice::isOwner(const StaffMember& member) const {
    return rightsOfRoles(member.roleIds, rolesById(database_)).roles.contains(u"owner"_s);
}

bool StaffOffice::isSignedIn(const QString& staffId) const {
    // The answer is a live value that may hold nobody; the empty id of an unsaved member matches
    // no one.
    const auto& person = *host_.answer(SignedInStaffQuery{});
    return person && !staffId.isEmpty() && person->staffId == staffId;
}

QString StaffOffice::savedText() const {
    return hasPreviewTables(database_)
               ? zeq::savedText
               : u"Хадгалагдлаа. Энэ кассанд одоо хүчинтэй; сервер рүү удахгүй илгээгдэнэ."_s;
}

// Asks for a right only where the form changes something: first the record, then the PIN, then the
// role. The first refusal wins, and only those for the PIN and the role name a field.
std::optional<Refusal> StaffOffice::rightRefusal(const StaffForm& form) const {
    const StaffMember& member = form.member;
    const auto row = staffRowById(database_, member.id);
    const bool isOwner = row && isOwnerRow(*row, rolesById(database_));
    const auto refuse = [&](Permission right, bool ownerOnly) -> std::optional<Refusal> {
        const auto refusal = permissionRefusal(host_, right, ownerOnly);
        return refusal ? std::optional(Refusal{*refusal, {}}) : std::nullopt;
    };
    // Must stay the same test as the one before the PUT in change, or a record could be written
    // without its right having been asked for. A form that brings only a new PIN skips staffWrite.
    const bool changesRecord =
        !row || staffRecordDiffers(*row, member) || hasAccess(*row, rolesById(database_)) != member.canSignIn;
    std::optional<Refusal> refusal;
    if (changesRecord) refusal = refuse(Permission::staffWrite, isOwner);
    // A new member's PIN needs no check here: without a row changesRecord is true, so staffWrite
    // has been asked for already.
    if (!refusal && row && !form.pin.isEmpty()) {
        if (const auto barrier = pinRefusal(member.id)) refusal = Refusal{*barrier, pinField};
    }
    const QStringList present = row ? decodeIdList(row->roleIds) : QStringList();
    // Holding a and picking a changes nothing. Holding a and b and picking a goes on, since b
    // would be lost.
    if (refusal || !form.roleId || present == QStringList{*form.roleId}) return refusal;
    // The roles taken away are judged together with the one given, so replacing an owner's role
    // counts as touching an owner.
    const auto barrier = roleRefusal(present + QStringList{*form.roleId});
    return barrier ? std::optional(Refusal{*barrier, roleField}) : std::nullopt;
}

std::optional<QString> StaffOffice::lackedRight(const StaffRights& rights) const {
    const auto& person = *host_.answer(SignedInStaffQuery{});
    // Menu entries only show or hide sections and don't count as rights here. With nobody signed
    // in, any other right is lacking.
    const auto lacked = std::ranges::find_if(rights.permissions, [&person](const QString& right) {
        return !right.startsWith(u"menu.") && !(person && person->hasPermission(right));
    });
    return lacked == rights.permissions.end() ? std::nullopt : std::optional(*lacked);
}

std::optional<QString> StaffOffice::roleRefusal(const QStringList& roleIds) const {
    const StaffRights rights = rightsOfRoles(roleIds, rolesById(database_));
    const bool isOwners = rights.roles.contains(u"owner"_s);
    const auto refusal = permissionRefusal(host_, Permission::rolesWrite, isOwners);
    // Without rolesWrite there is a second way, through staffWrite, but only if no owner role is
    // involved and the person holds every right in question. Somebody lacking one of them gets the
    // first refusal.
    if (!refusal || isOwners || lackedRight(rights)) return refusal;
    return permissionRefusal(host_, Permission::staffWrite);
}

std::optional<QString> StaffOffice::pinRefusal(const QString& staffId) const {
    const auto row = staffRowById(database_, staffId);
    const StaffRights rights =
        rightsOfRoles(row ? decodeIdList(row->roleIds) : QStringList(), rolesById(database_));
    const auto& person = *host_.answer(SignedInStaffQuery{});
    const auto refusal = pinChangeRefusal(person, rights.roles.contains(u"owner"_s));
    // One's own PIN, or the right to grant roles, makes the comparison of rights below
    // unnecessary.
    if (refusal || isSignedIn(staffId) || person->hasPermission(Permission::rolesWrite)) return refusal;
    const auto lacked = lackedRight(rights);
    if (!lacked) return {};
    // The message shows the right's label; a code that the built-in list doesn't know is shown as
    // it is.
    const auto known = std::ranges::find(builtInPermissions(), *lacked, &PermissionInfo::code);
    return u"Танаас илүү эрхтэй: %1. ПИН-ийг нь эзэмшигч солино."_s.arg(
        known == builtInPermissions().end() ? *lacked : known->label);
}

// Rights come before field rules, so whoever may not save isn't first sent to fill in fields. Only
// a new member who is to sign in must bring both PIN and role; for a known one checkKnown decides.
std::optional<Refusal> StaffOffice::check(const StaffForm& form) const {
    if (auto refusal = rightRefusal(form)) return refusal;
    const StaffMember& member = form.member;
    if (member.displayName.isEmpty()) return Refusal{fillInText, u"staff-name"_s};
    if (!member.id.isEmpty()) {
        if (const auto refusal = checkKnown(form)) return refusal;
    } else if (member.canSignIn) {
        if (form.pin.isEmpty()) return pinRequired;
        if (!form.roleId) return roleRequired;
    }
    return member.canSignIn ? checkPins(form) : std::nullopt;
}

std::optional<Refusal> StaffOffice::checkKnown(const StaffForm& form) const {
    const auto known = std::ranges::find(*staff_, form.member.id, &StaffMember::id);
    // An id that isn't in the list passes here; change throws if its row is missing, too.
    if (known == staff_->end()) return {};
    const bool wantsIn = form.member.canSignIn;
    if (form.member.status != StaffStatus::active && isSignedIn(known->id))
        return Refusal{u"Өөрийгөө түр хаах боломжгүй."_s, {}};
    // Returns before the PIN and role rules, so an owner's form is never refused for lacking
    // either.
    if (isOwner(*known))
        return wantsIn ? std::nullopt : std::optional(Refusal{u"Эзэмшигч үргэлж нэвтэрнэ"_s, {}});
    if (!wantsIn && known->canSignIn && isSignedIn(known->id))
        return Refusal{u"Өөрийгөө унтрааж болохгүй."_s, {}};
    // Somebody who gets access back must be given a new PIN, while the role may stay if there is
    // one.
    if (wantsIn && !known->canSignIn && form.pin.isEmpty()) return pinRequired;
    if (wantsIn && !form.roleId && known->roleIds.isEmpty()) return roleRequired;
    return {};
}

Task<std::optional<Refusal>> StaffOffice::save(StaffForm form) {
    return runFor(flows_, saveNow(std::move(form)));
}

// The form is taken by value because the coroutine still needs it after waiting for the hash.
// Hashing comes before the transaction, whose callback can't wait.
Task<std::optional<Refusal>> StaffOffice::saveNow(StaffForm form) {
    tidy(form);
    if (auto refusal = check(form)) co_return refusal;
    QString pinHash;
    if (!form.pin.isEmpty()) pinHash = co_await hashPin(form.pin);
    const QString action = form.member.id.isEmpty() ? u"staff.created"_s : u"staff.updated"_s;
    AuditEvent event{{}, action, form.member.displayName, {}};
    // That there is another one, never which.
    if (!form.pin.isEmpty()) event.details.emplace_back(u"PIN"_s, u"Шинэчилсэн"_s);
    database_.transaction([&] {
        QString id = form.member.id;
        if (id.isEmpty()) {
            id = create(form, pinHash);
        } else {
            change(form, pinHash);
        }
        if (!form.booking) return;
        // A new member's id exists only from here on, so the booking can't carry it earlier.
        form.booking->staffId = id;
        // Thrown, not returned: the callback has no result, and the exception keeps the event
        // below from being published.
        if (const auto refusal = host_.write(*form.booking))
            throw Failure(FailureKind::state, u"make a member of staff bookable"_s, refusal->text);
    });
    host_.publish(event);
    co_return std::nullopt;
}

// The id is made on this till, so the role's path can name the member before the server has
// answered. The body carries the PIN as typed, the local row gets its hash.
QString StaffOffice::create(StaffForm form, const QString& pinHash) {
    StaffMember& member = form.member;
    member.id = newUuidV7();
    Json body{{"id", member.id}};
    body.update(bodyOf(member));
    if (!form.pin.isEmpty()) body["pin"] = form.pin;
    api_.write({.method = u"POST"_s,
                .path = u"/staff/employees"_s,
                .body = std::move(body),
                .touched = {{u"staff"_s, member.id}}},
               [&] { applyStaffCreated(database_, member, pinHash); });
    if (form.roleId) assignRole(member.id, {}, *form.roleId);
    return member.id;
}

void StaffOffice::change(const StaffForm& form, const QString& pinHash) {
    const StaffMember& member = form.member;
    const auto row = staffRowById(database_, member.id);
    if (!row) throw Barred(u"staff "_s + member.id, recordGoneText);
    // Follows the version through the writes. With a row at 7, the PUT expects 7 and the PIN then
    // 8; if the record is unchanged, the PIN expects 7. The PIN therefore has to come after the
    // PUT.
    qint64 version = row->version;
    if (staffRecordDiffers(*row, member) || hasAccess(*row, rolesById(database_)) != member.canSignIn) {
        api_.write({.method = u"PUT"_s,
                    .path = pathOf(member.id),
                    .body = bodyOf(member),
                    .ifMatch = ifMatchValue(version),
                    .touched = {{u"staff"_s, member.id}}},
                   [&] { applyStaffEdited(database_, member); });
        ++version;
    }
    if (!pinHash.isEmpty()) putStaffPin(api_, database_, member.id, form.pin, pinHash, version);
    if (form.roleId) assignRole(member.id, decodeIdList(row->roleIds), *form.roleId);
}

// Replaces all present roles by the one given, and writes nothing if that is already the only one.
// The write carries no version, so it doesn't depend on those before it.
void StaffOffice::assignRole(const QString& staffId, const QStringList& present, const QString& roleId) {
    if (present == QStringList{roleId}) return;
    const auto personal = findPersonalRole(database_, staffId, present);
    ServerWrite write{.method = u"PUT"_s,
                      .path = pathOf(staffId) + u"/role"_s,
                      .body = Json{{"role_id", roleId}},
                      .touched = {{u"staff"_s, staffId}}};
    // A role made for this member alone is affected as well, so it is listed as touched and handed
    // to the local change.
    if (personal) write.touched.push_back({u"roles"_s, personal->id});
    api_.write(write, [&] { applyStaffRole(database_, staffId, roleId, personal); });
}

std::optional<Refusal> StaffOffice::terminate(const QString& staffId) {
    if (isSignedIn(staffId)) return Refusal{u"Өөрийгөө ажлаас чөлөөлөх боломжгүй."_s, {}};
    const auto row = staffRowById(database_, staffId);
    if (!row) throw Barred(u"staff "_s + staffId, recordGoneText);
    const bool isOwner = isOwnerRow(*row, rolesById(database_));
    if (const auto refusal = permissionRefusal(host_, Permission::staffWrite, isOwner))
        return Refusal{*refusal, {}};
    // The body is an explicit empty object, as a default Json would be sent as null.
    api_.write({.method = u"POST"_s,
                .path = pathOf(staffId) + u"/termination"_s,
                .body = Json::object(),
                .ifMatch = ifMatchValue(row->version),
                .touched = {{u"staff"_s, staffId}}},
               [&] { applyStaffTerminated(database_, staffId); });
    host_.publish(AuditEvent{{}, u"staff.terminated"_s, row->displayName, {}});
    return {};
}

}  // namespace zeq
