#pragma once

#include "app/core/error.h"
#include "app/core/host.h"
#include "app/database/live.h"
#include "app/server/module_api.h"
#include "app/server/staff_records.h"

namespace zeq {

/// Makes a member of staff a column of the appointments' day, or takes the column away.
struct SetStaffBookableChange : HostChange<std::optional<Refusal>> {
    QString staffId;
    QString name;
    /// As it was before this change: a column that was named otherwise by hand keeps its name.
    QString formerName;
    bool bookable = false;
    QString color;
    QStringList serviceIds;
};

/// A member of staff as somebody has filled in the form.
struct StaffForm {
    /// `canSignIn` is what is wished.
    StaffMember member;
    QString pin;
    QString pinAgain;
    /// None: the role stays.
    std::optional<QString> roleId;
    /// Whether and how they take appointments; none: as before. Its id is the member's.
    std::optional<SetStaffBookableChange> booking;
};

/// Administers the staff: what is changed counts on this till at once. A refusal names the field that it
/// belongs to; whatever else goes wrong is thrown.
class StaffOffice {
  public:
    /// `api`: the feature's own way to the server, "staff".
    StaffOffice(Database& database, Host& host, ModuleApiClient api);

    /// By name. Who is only suspended may sign in again: `canSignIn` says so.
    const Live<std::vector<StaffMember>>& staff() const { return staff_; }
    bool isOwner(const StaffMember& member) const;
    bool isSignedIn(const QString& staffId) const;
    /// Why the signed-in person may neither give nor take these roles; none: they may. Whoever takes people
    /// on gives what they hold themselves; everything else takes the right to grant rights.
    std::optional<QString> roleRefusal(const QStringList& roleIds) const;
    /// Why they may not set the PIN of somebody known: who knows it has that person's rights.
    std::optional<QString> pinRefusal(const QString& staffId) const;

    /// Goes on when whoever asked for it has gone.
    Task<std::optional<Refusal>> save(StaffForm form);
    /// What is true then.
    QString savedText() const;
    std::optional<Refusal> terminate(const QString& staffId);

  private:
    /// A right among these that the signed-in person doesn't hold; none: they hold them all.
    std::optional<QString> lackedRight(const StaffRights& rights) const;
    /// An owner's record is changed by owners alone.
    std::optional<Refusal> rightRefusal(const StaffForm& form) const;
    std::optional<Refusal> check(const StaffForm& form) const;
    std::optional<Refusal> checkKnown(const StaffForm& form) const;
    Task<std::optional<Refusal>> saveNow(StaffForm form);
    /// Gives the new id.
    QString create(StaffForm form, const QString& pinHash);
    void change(const StaffForm& form, const QString& pinHash);
    void assignRole(const QString& staffId, const QStringList& present, const QString& roleId);

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    Live<std::vector<StaffMember>> staff_;
    Flows flows_;
};

}  // namespace zeq
