#pragma once

#include <map>

#include "app/checkout/payment.h"
#include "app/core/observable.h"
#include "app/members/loyalty.h"
#include "app/members/member.h"

namespace zeq {

/// The six sums of whole banknotes that a buyer is likely to hand over, smallest first.
std::vector<Tugriks> likelyCash(Tugriks due);

/// What a payment starts from.
struct PaymentTerms {
    /// What the sale costs.
    Tugriks total;
    /// In the order shown.
    std::vector<PaymentMethod> methods;
    Members members;
    std::optional<LoyaltyProgram> program;
    std::map<QString, qint64> pointsBalances;
    std::map<QString, Tugriks> debts;
    bool warnAtLimit = false;
};

/// What the cashier has entered.
struct PaymentEntries {
    std::optional<MemberProfile> member;
    qint64 pointsUsed = 0;
    /// What the member will owe.
    Tugriks credit;
    /// The owner's, for a debt over the limit.
    std::optional<QString> approvalReason;
    /// By the method's id.
    std::map<QString, Tugriks> amounts;
    /// The way that takes what the others leave, a method's id or `byCredit`. None: each sum was typed.
    std::optional<QString> rest;
    bool operator==(const PaymentEntries&) const = default;
};
/// Stands for the member's credit among the ways to pay.
inline const QString byCredit;

struct PaymentSummary {
    /// What is left to pay after the points.
    Tugriks due;
    /// The cash that counts; the rest of it is change.
    Tugriks cashApplied;
    /// All that counts.
    Tugriks applied;
    Tugriks missing;
    /// More than is due, in other ways than cash, or cash of which nothing is needed.
    Tugriks over;
    Tugriks change;
    bool canConfirm = false;
    qint64 pointsUsed = 0;
    Tugriks pointsDiscount;
    bool earnsPoints = false;
    qint64 pointsEarned = 0;
    Tugriks credit;
    bool memberCredit = false;
    /// How far the credit goes over the member's limit.
    Tugriks overLimit;
    bool limitWarning = false;
    bool reasonGiven = false;
    Tugriks debtAfter;
    bool operator==(const PaymentSummary&) const = default;
};

PaymentSummary computePaymentSummary(const PaymentTerms& terms, const PaymentEntries& entries);

/// What a payment dialog knows and does; it lives as long as the dialog.
class PaymentModel {
  public:
    PaymentModel(PaymentTerms terms, const std::optional<QString>& memberId);

    const PaymentTerms& terms() const { return terms_; }
    const Observable<PaymentEntries>& entries() const { return entries_; }
    const Observable<PaymentSummary>& summary() const { return summary_; }

    Tugriks amountOf(const QString& methodId) const;
    /// What the other ways leave for this one.
    Tugriks restFor(const QString& way) const { return remainingFor(*entries_, way); }
    /// A sum that was typed. What `payRest` filled in follows it.
    void setAmount(const QString& methodId, Tugriks amount);
    /// This way pays whatever the others leave from now on, or everything where they leave nothing.
    void payRest(const QString& way);
    /// Somebody has given this already, by each method: it stays whatever else changes, until less is
    /// typed or the customer pays it all in another way.
    void takeMoney(const std::map<QString, Tugriks>& given);
    /// Nobody pays now: what was typed beyond what somebody has given was never charged. Gives what is here.
    const std::map<QString, Tugriks>& leaveOnlyGiven();
    /// So much of what was entered there has come: the rest may be paid in another way than was meant.
    void noteArrival(const QString& methodId, Tugriks amount) { given_[methodId] = amount; }
    /// Another amount needs another approval.
    void setCredit(Tugriks amount);
    /// Somebody registered a new one.
    void setMembers(Members members) { terms_.members = std::move(members); }
    /// Clears everything that was entered and not given yet.
    void setPaymentMember(const std::optional<QString>& memberId);

    qint64 usablePoints() const;
    /// As many of them as can be used. Clears all amounts: less is due now.
    void setPointsUse(qint64 points);
    /// False: nothing needs approval, or no reason was given.
    bool approveOverLimit(const QString& reason);

    /// None: it can't be confirmed yet.
    std::optional<CheckoutPayment> buildCheckoutPayment() const;

  private:
    void resetPaymentAmounts(PaymentEntries& entries) const;
    /// Less was typed than had been given: the buyer has got it back. Not at each digit: more may follow.
    /// What came by phone is here until somebody says that he has sent it back.
    void forgetReturned();
    bool isHandedBack(const QString& methodId) const;
    /// What came by phone counts up to what is due: the rest of it is sent back after the sale.
    Tugriks givenBy(const PaymentEntries& entries, const QString& way) const;
    void enterGiven(PaymentEntries& entries) const;
    /// What this way of paying would have to cover.
    Tugriks remainingFor(const PaymentEntries& entries, const QString& way) const;
    static void enter(PaymentEntries& entries, const QString& way, Tugriks amount);
    void take(PaymentEntries entries);

    PaymentTerms terms_;
    std::map<QString, Tugriks> given_;
    Observable<PaymentEntries> entries_;
    Derived<PaymentSummary> summary_;
};

}  // namespace zeq
