#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/admin/payment_method.h"
#include "app/core/values.h"

namespace zeq {

/// Paid through a provider, who tells whether it worked. The others are settled at the till.
constexpr bool isQrPayment(PaymentKind kind) {
    return kind == PaymentKind::qpay || kind == PaymentKind::storepay;
}

/// One way in which a sale is paid.
struct PaymentTender {
    QString methodId;
    QString methodName;
    /// Paid when the appointment was made, not now.
    bool deposit = false;
    PaymentKind kind = PaymentKind::cash;
    /// What it pays of the sale.
    Tugriks amount;
    /// The cash that was handed over; the rest of it is change.
    std::optional<Tugriks> received;
    /// The provider's payment, of QR payments.
    std::optional<QString> attemptId;
    bool operator==(const PaymentTender&) const = default;
};

/// Whom the e-receipt is for: an organisation with its taxpayer number, or a citizen with a consumer number.
struct ReceiptBuyer {
    QString taxpayerNumber;
    QString name;
    QString consumerNumber;
    /// False: the cashier typed the name.
    bool nameVerified = false;
    bool operator==(const ReceiptBuyer&) const = default;
};

/// How a sale is settled.
struct CheckoutPayment {
    std::vector<PaymentTender> tenders;
    std::optional<ReceiptBuyer> buyer;
    qint64 pointsUsed = 0;
    /// What the used points are worth.
    Tugriks pointsValue;
    qint64 pointsEarned = 0;
    /// The part that the member will owe.
    Tugriks credit;
    /// Why the owner let the member's debt pass its limit; empty: it doesn't.
    QString creditReason;
    bool operator==(const CheckoutPayment&) const = default;
};

}  // namespace zeq
