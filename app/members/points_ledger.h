#pragma once

#include "app/admin/audit_event.h"
#include "app/members/member_list.h"
#include "app/members/points_entry.h"

namespace zeq {

/// The programme of points, and what members have of them. No server keeps either: only a preview does, and
/// elsewhere the programme is off and nobody has points.
class PointsLedger {
  public:
    PointsLedger(Database& database, Host& host, const MemberList& members);

    bool isKept() const { return keepingRefusal().isEmpty(); }
    /// Why this till keeps no points.
    QString keepingRefusal() const;
    const Live<LoyaltyProgram>& program() const { return program_; }
    /// By member id.
    const Live<std::map<QString, qint64>>& balances() const { return balances_; }
    qint64 balanceOf(const QString& memberId) const;
    /// The newest first.
    std::vector<PointsEntry> entriesOf(const QString& memberId) const;

    /// Only the owner changes it. Refused as "stale" when somebody was faster.
    std::optional<Refusal> saveProgram(LoyaltyProgram program);

    std::optional<LoyaltyFailure> adjust(const QString& memberId, qint64 points, const QString& note,
                                         const QString& reason);
    std::optional<LoyaltyFailure> reverse(qint64 number);
    std::optional<LoyaltyFailure> earn(const AwardPointsChange& earned);
    std::optional<LoyaltyFailure> redeem(const RedeemPointsChange& spent);
    /// What a returned part of a sale had earned.
    void takeBack(const TakePointsBackChange& returned);

  private:
    void write(PointsEntry entry);
    bool hasPoints(const QString& memberId) const;
    /// Many points need the owner.
    bool mayChange(qint64 points, const AuditEvent& event);
    AuditEvent eventOf(const QString& action, const QString& memberId, qint64 points) const;

    Database& database_;
    Host& host_;
    const MemberList& members_;
    Live<LoyaltyProgram> program_;
    Live<std::map<QString, qint64>> balances_;
};

/// The field of a refusal that says only that somebody was faster.
extern const QString staleProgram;

}  // namespace zeq
