#pragma once

#include <QString>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/core/values.h"

class QWidget;

namespace zeq {

/// A member as the till shows it.
struct MemberProfile {
    /// Empty: not saved yet.
    QString id;
    QString name;
    QString phone;
    QString email;
    std::optional<QString> tierId;
    bool pointsEnabled = false;
    /// May buy on credit.
    bool loanEnabled = false;
    /// 0: no limit.
    Tugriks creditLimit;
    bool operator==(const MemberProfile&) const = default;
};

/// The members by name. Copies share them: there may be tens of thousands.
class Members {
  public:
    Members();
    // Not explicit: a list of profiles is just that.
    Members(std::vector<MemberProfile> all);
    Members(std::initializer_list<MemberProfile> all);

    auto begin() const { return all_->begin(); }
    auto end() const { return all_->end(); }
    size_t size() const { return all_->size(); }
    bool empty() const { return all_->empty(); }
    const MemberProfile& front() const { return all_->front(); }
    const MemberProfile& back() const { return all_->back(); }
    const MemberProfile& operator[](size_t place) const { return (*all_)[place]; }

    std::optional<MemberProfile> find(const QString& id) const;
    bool operator==(const Members& other) const;

  private:
    std::shared_ptr<const std::vector<MemberProfile>> all_;
};

/// Phones are written in many ways: "9911-2233".
QString phoneDigits(const QString& phone);

/// How far a charge takes the member's debt over the limit; 0 within it, and without credit or limit.
Tugriks creditOverLimit(const MemberProfile& member, Tugriks debt, Tugriks charge);

/// Why credit was refused.
enum class LoanFailure {
    noMember,
    nothingOwed,
    ownerRequired,
    reasonRequired,
    reversalOfReversal,
    alreadyReversed,
    wouldGoNegative,
    invalidAmount,
    notAllowed,
    tooMuch,
    /// The server hasn't taken the entry yet.
    notSentYet,
};

/// The business's members as far as they are known here; empty until they have come.
struct MembersQuery : HostQuery<const Observable<Members>&> {};
/// None: nobody is known by this id.
struct MemberQuery : HostQuery<std::optional<MemberProfile>> {
    QString memberId;
};
/// What members owe, by their ids; who owes nothing isn't among them.
struct MemberDebtsQuery : HostQuery<std::map<QString, Tugriks>> {};
/// Whether a cashier is warned when a member's debt reaches its limit.
struct WarnAtCreditLimitQuery : HostQuery<bool> {};

/// What the member owes.
struct MemberDebtQuery : HostQuery<Tugriks> {
    QString memberId;
};
/// None: the member may owe that much more. The reason is the owner's, for a debt over the limit.
struct CheckMemberCreditQuery : HostQuery<std::optional<LoanFailure>> {
    QString memberId;
    Tugriks amount;
    QString approvalReason;
};

/// Has a person register somebody new. His id; none: given up.
struct RegisterMemberCommand : HostCommand<std::optional<QString>> {
    const QWidget* from;
    /// What was typed of it.
    QString phone;
};

/// The part of a sale that the member will owe.
struct ChargeMemberCreditChange : HostChange<> {
    QString saleId;
    QString saleNumber;
    QString memberId;
    QString branchId;
    Tugriks amount;
    Tugriks balanceAfter;
    /// Empty: none was needed.
    QString approvalReason;
    QString actorLabel;
    Instant completedAt;
};

}  // namespace zeq
