#pragma once

#include "app/checkout/local_receipt.h"

namespace zeq {

struct PaymentFact {
    QString label;
    QString value;
    bool operator==(const PaymentFact&) const = default;
};

/// How a kept sale was paid, line by line, as screens tell it.
std::vector<PaymentFact> receiptPaymentSummary(const LocalReceipt& receipt);
/// All that the buyer handed over in cash.
Tugriks receivedCash(const LocalReceipt& receipt);
/// What went back to the buyer.
Tugriks changeOf(const LocalReceipt& receipt);

}  // namespace zeq
