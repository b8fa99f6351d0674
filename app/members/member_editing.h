#pragma once

#include "app/database/rows/credit.h"
#include "app/members/credit_ledger.h"
#include "app/members/member_tier.h"
#include "app/server/server_records.h"
#include "app/server/staff_access.h"

namespace zeq {

/// A member as a person typed it.
struct MemberDraft {
    /// Empty: a new member.
    QString id;
    QString name;
    QString phone;
    QString email;
    std::optional<QString> tierId;
    /// When a new member agreed to be stored.
    std::optional<Instant> consentAt;
};

/// The field of a refusal that a person may overrule: there is a member with that name or phone.
extern const QString likeAnother;

/// Why this person may not change what members may owe; empty: they may.
QString creditTermsRefusal(const std::optional<StaffAccess>& person);
/// The same for levels.
QString tierRefusal(const std::optional<StaffAccess>& person);
/// "—", "Хязгааргүй" or the amount.
QString creditLimitText(bool loanEnabled, Tugriks limit);

/// Changes members, their levels and what they may owe: at once here, and on the server with the operation
/// queued in the same commit.
class MemberEditing {
  public:
    MemberEditing(Database& database, Host& host, const ModuleApiClient& api, MemberList& members,
                  const CreditLedger& credit);

    /// `anyway`: also when another member has that name or phone. `created` gets the id of a new one.
    std::optional<Refusal> save(const MemberDraft& draft, bool anyway = false, QString* created = nullptr);
    std::optional<Refusal> remove(const QString& id);
    /// What one member may owe.
    Task<std::optional<Refusal>> saveCreditTerms(QString id, bool enabled, Tugriks limit);
    /// With the terms of everybody on that level.
    std::optional<Refusal> saveTier(MemberTier tier);

  private:
    void tellBodies();
    Task<std::optional<RecordBody>> newestMember(QString id);
    Task<std::optional<RecordBody>> newestTerms(QString id);
    std::optional<Refusal> refusalOf(const MemberDraft& draft, bool anyway) const;
    std::optional<MemberTier> tierOf(const std::optional<QString>& id) const;
    QString create(const MemberDraft& draft);
    void change(const ServerMember& member, const MemberDraft& draft);
    /// The terms that a member gets, as they stand in the mirror until the server's come.
    void storeTerms(const QString& memberId, bool enabled, Tugriks limit);
    Task<std::optional<qint64>> termsVersion(QString id, QString path);

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    MemberList& members_;
    const CreditLedger& credit_;
    ServerRecords<MirrorMemberTierRow> tiers_;
    Flows flows_;
};

}  // namespace zeq
