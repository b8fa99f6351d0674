#pragma once

#include "app/checkout/payment.h"
#include "app/core/json.h"
#include "app/sale/pricing.h"

namespace zeq {

/// A sale that this till has kept.
struct LocalReceipt {
    QString id;
    /// "0001", counted for each business that the till worked for.
    QString number;
    Instant completedAt;
    QString branchId;
    QString storageId;
    /// Who sold it, as people read it.
    QString actor;
    std::optional<QString> staffId;
    std::optional<QString> appointmentId;
    std::optional<QString> customerId;
    BasisPoints discount;
    /// The lines that were sold are the lines that were priced.
    SaleTotals totals;
    std::vector<PaymentTender> payments;
    qint64 pointsRedeemed = 0;
    Tugriks pointsValue;
    qint64 pointsEarned = 0;
    Tugriks credit;
    QString creditReason;
    /// What the member owes from then on.
    Tugriks creditBalanceAfter;
    QString tableName;
    /// The number that is called out; empty: none.
    QString callNumber;
    bool takeAway = false;
    bool operator==(const LocalReceipt&) const = default;
};

/// The whole sale, as the table of sales keeps it.
Json receiptToJson(const LocalReceipt& receipt);
/// Throws for anything but that form. Composites come back without their components.
LocalReceipt receiptFromJson(const Fields& fields);
/// Its payments alone.
std::vector<PaymentTender> receiptPaymentsFromJson(const Fields& fields);

}  // namespace zeq
