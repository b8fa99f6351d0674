#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/host.h"
#include "app/core/json.h"
#include "app/core/names.h"
#include "app/core/values.h"
#include "app/database/live.h"

namespace zeq {

/// What changed a member's debt.
enum class LoanEntryType { sale, repayment, openingBalance, writeOff, correction, reversal };
template <>
std::span<const Name<LoanEntryType>> namesOf<LoanEntryType>();

struct LoanEntry {
    QString id;
    QString customerId;
    /// Below 0: the debt goes down.
    Tugriks amount;
    Tugriks balanceAfter;
    /// None: written by a newer till.
    std::optional<LoanEntryType> type;
    QString reason;
    QString saleNumber;
    /// Of a repayment, like the two below.
    QString methodName;
    std::optional<QString> methodId;
    std::optional<QString> attemptId;
    std::optional<QString> reversedEntryId;
    Instant occurredAt;
    Instant recordedAt;
    QString actorLabel;
    /// Of the operation that made it; an entry of this till has the same id.
    QString operationId;
    bool operator==(const LoanEntry&) const = default;
};

/// An entry of the server's statement. None: it can't be read.
std::optional<LoanEntry> loanEntryFromJson(const Json& json);

// What this till has written for its business, newest first.
/// Written after this one; empty: all.
std::vector<LoanEntry> readLoanEntriesBehind(Database& database, const QString& id);
std::vector<LoanEntry> readLoanEntriesOf(Database& database, const QString& memberId);

}  // namespace zeq
