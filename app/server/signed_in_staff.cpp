/*
 * Keeps who is signed in on the till in step with the session and with the mirrored staff and
 * roles. followSession runs when the auth state changes, refreshActiveRecord after commits that
 * touch those mirrors. A sign-in by password starts from what the session tells and is completed
 * from the person's record once it is here. The end of the session signs out only such a person.
 */
#include "app/server/signed_in_staff.h"

#include "app/core/json.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

/// What the session alone tells; the person's record says more when it is here.
StaffAccess accessOf(const AuthSession& session) {
    // Needs a session with a staff id; followSession calls it only when there is one.
    return {.staffId = *session.staffId,
            .displayName = session.isOwner() ? u"Эзэмшигч"_s : QString(),
            .roles = {session.roles.begin(), session.roles.end()},
            .source = AccessSource::password};
}

}  // namespace

SignedInStaff::SignedInStaff(Database& database, const Observable<AuthState>& auth)
    : database_(database), auth_(auth) {
    authWatch_ = auth_.watch([this] { followSession(); });
    commits_ = database_.watchCommits([this](TableSet tables) {
        if ((tables & (tableSet("mirror_staff") | tableSet("mirror_roles"))).any()) refreshActiveRecord();
    });
}

void SignedInStaff::followSession() {
    const QString tenantId =
        auth_->isRegistered() ? auth_->registration.tenantId.value_or(QString()) : QString();
    // An empty tenantId_ means that no tenant was known before, so learning the first one isn't a
    // move and signs nobody out.
    const bool isElsewhere = !tenantId_.isEmpty() && tenantId != tenantId_;
    if (isElsewhere || (wasRegistered_ && !auth_->isRegistered())) signOut();
    tenantId_ = tenantId;
    wasRegistered_ = auth_->isRegistered();
    const auto& session = auth_->session;
    const QString staffId = session ? session->staffId.value_or(QString()) : QString();
    // A refresh of the tokens changes the session but not the person and ends here; otherwise it
    // would put the session's scant details over those of the record.
    if (std::exchange(sessionStaffId_, staffId) == staffId) return;
    if (!staffId.isEmpty()) {
        access_.set(accessOf(*session));
        refreshActiveRecord();
    } else if (*access_ && access_->value().source == AccessSource::password) {
        signOut();
    }
}

void SignedInStaff::signIn(const MirrorStaffRow& row, AccessSource source) {
    const StaffRights rights = rightsOfRoles(decodeIdList(row.roleIds), rolesById(database_));
    access_.set(StaffAccess{row.id, row.displayName, rights.roles, rights.permissions, source});
}

void SignedInStaff::refreshActiveRecord(bool force) {
    if (!*access_) return;
    const StaffAccess current = **access_;
    const auto row = staffRowById(database_, current.staffId);
    if (!row) {
        // After a sign-in by password the record may not have been pulled yet, so its absence
        // counts only after a full resync.
        if (force) signOut();
        return;
    }
    if (row->status != wireText(StaffStatus::active)) return signOut();
    StaffRights rights = rightsOfRoles(decodeIdList(row->roleIds), rolesById(database_));
    if (rights.roles.empty() && !current.roles.empty()) {
        // Somebody barred them elsewhere; unless the roles of a sign-in at the server aren't here yet.
        if (current.source == AccessSource::pin || decodeIdList(row->roleIds).isEmpty()) return signOut();
        // Only the roles are carried over from before; the permissions remain those that the
        // mirrored roles give.
        rights.roles = current.roles;
    }
    access_.set(StaffAccess{row->id, row->displayName, rights.roles, rights.permissions, current.source});
}

}  // namespace zeq
