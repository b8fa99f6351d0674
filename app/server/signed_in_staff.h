#pragma once

#include "app/database/live.h"
#include "app/server/auth_state.h"
#include "app/server/staff_access.h"
#include "app/server/staff_records.h"

namespace zeq {

/// Who is signed in on the till. It follows the person's record and roles, the session at the server, and the
/// till's membership: none of them gone, nobody signed in.
class SignedInStaff {
  public:
    SignedInStaff(Database& database, const Observable<AuthState>& auth);

    const Observable<std::optional<StaffAccess>>& access() const { return access_; }

    void signIn(const MirrorStaffRow& row, AccessSource source);
    void signOut() { access_.set({}); }

    /// Reads the person's record again. It does so by itself when staff or roles change. After a full resync
    /// (`force`) a person whose record has gone is signed out.
    void refreshActiveRecord(bool force = false);

  private:
    void followSession();

    Database& database_;
    const Observable<AuthState>& auth_;
    Observable<std::optional<StaffAccess>> access_;
    QString sessionStaffId_;
    QString tenantId_;
    bool wasRegistered_ = false;
    Watch authWatch_;
    Watch commits_;
};

}  // namespace zeq
