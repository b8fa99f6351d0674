#pragma once

#include "app/admin/audit_event.h"
#include "app/admin/payment_method.h"
#include "app/admin/payment_request.h"
#include "app/database/table_changes.h"
#include "app/members/loan_entry.h"
#include "app/members/member_debts.h"
#include "app/members/member_list.h"

namespace zeq {

/// What members owe, and everything that changes it.
class CreditLedger {
  public:
    CreditLedger(Database& database, Host& host, const ModuleApiClient& api, const MemberList& members);

    /// For whoever will soon ask for a debt.
    Task<> readAhead() { return books_.readAhead(); }
    /// What this till has written, newest first.
    std::vector<LoanEntry> entriesOf(const QString& memberId) const {
        return readLoanEntriesOf(database_, memberId);
    }
    /// Tells that somebody's entries changed.
    const TableChanges& changes() const { return changes_; }
    /// By member id; who owes nothing isn't among them.
    const Live<std::map<QString, Tugriks>>& debts() const { return debts_; }
    Tugriks debtOf(const QString& memberId) const;
    /// None: nothing is known of such a member.
    std::optional<MemberProfile> member(const QString& id) const;

    // None: it is done, or may be.
    std::optional<LoanFailure> checkCharge(const CheckMemberCreditQuery& charge) const;
    void charge(const ChargeMemberCreditChange& charge);
    std::optional<LoanFailure> repay(const QString& memberId, Tugriks amount, const PaymentMethod& method);
    /// Money that comes past the till: the request on which a person sees it arrive, the same one as long as
    /// it waits.
    PaymentRequest awaitRepayment(const MemberProfile& member, Tugriks amount, const PaymentMethod& method);
    /// What a member says to have paid so, and nobody has seen arrive.
    Tugriks awaitedFrom(const QString& memberId) const;
    /// Writes what has arrived, whoever saw it and however late. It is written whole, also where less is owed
    /// by now: too much stands among the refusals then, for somebody to give back.
    void takeArrived();
    /// The whole debt. Owners only, like the one below.
    std::optional<LoanFailure> writeOff(const QString& memberId, const QString& reason);
    std::optional<LoanFailure> reverse(const LoanEntry& entry, const QString& reason);

    /// The server's statement with what it hasn't taken yet, newest first; only this till's entries when it
    /// can't be read.
    Task<std::vector<LoanEntry>> statement(QString memberId);

  private:
    /// The server hasn't taken it, and won't.
    bool isRefused(const QString& operationId) const;
    /// For the log of what owners did, and of who was refused.
    void tell(const QString& action, const QString& memberId, Tugriks amount, const QString& reason,
              AuditOutcome outcome = AuditOutcome::succeeded) const;
    void writeRepayment(const QString& memberId, Tugriks amount, const PaymentMethod& method);
    LoanEntry newEntry(const QString& memberId, Tugriks amount) const;
    Task<std::vector<LoanEntry>> readStatement(QString memberId);

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    const MemberList& members_;
    mutable MemberDebts books_;
    TableChanges changes_;
    Live<std::map<QString, Tugriks>> debts_;
    TableChanges payments_;
    Refresh arrivals_{nullptr, [this] { takeArrived(); }};
};

}  // namespace zeq
