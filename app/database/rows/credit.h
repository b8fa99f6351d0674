#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// What a member owes, as the server knows it.
struct MirrorLoanBalanceRow {
    QString id;
    bool loanEnabled = false;
    qint64 creditLimitMinor = 0;
    qint64 balanceMinor = 0;
    qint64 entryCount = 0;
    std::optional<Instant> lastEntryAt;
    std::optional<QString> currency;
    qint64 generation = 0;
    bool operator==(const MirrorLoanBalanceRow&) const = default;
};

/// A level of members.
struct MirrorMemberTierRow {
    QString id;
    QString name;
    bool pointsEnabled = false;
    bool loanEnabled = false;
    qint64 loanLimitMinor = 0;
    QString currency;
    bool active = false;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorMemberTierRow&) const = default;
};

/// A charge or repayment of a member made at this till.
struct LocalLoanEntryRow {
    QString id;
    QString customerId;
    Tugriks amount;
    Tugriks balanceAfter;
    QString type;
    QString reason;
    QString saleNumber;
    QString methodName;
    std::optional<QString> methodId;
    std::optional<QString> attemptId;
    Instant occurredAt;
    Instant recordedAt;
    QString actorLabel;
    QString registration;
    bool operator==(const LocalLoanEntryRow&) const = default;
};

/// Whose debt money repays that somebody was asked for and that hasn't arrived yet.
struct AwaitedRepaymentRow {
    /// Of the payment request.
    QString reference;
    QString customerId;
    bool operator==(const AwaitedRepaymentRow&) const = default;
};

/// A member's debt as the server answered a charge of this till.
struct LoanBalanceAnswerRow {
    QString registration;
    QString customerId;
    Tugriks balance;
    qint64 feedEntryCount = 0;
    Instant answeredAt;
    bool operator==(const LoanBalanceAnswerRow&) const = default;
};

}  // namespace zeq
