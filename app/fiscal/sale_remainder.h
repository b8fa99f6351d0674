#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/fiscal/filings.h"

namespace zeq {

/// What the customer kept of a taxed line.
struct ReturnableLine {
    OrderLine line;
    Tugriks amount;
    bool operator==(const ReturnableLine&) const = default;
};
/// The sale's taxed lines without what came back. `returns`: of this sale only.
std::vector<ReturnableLine> remainingReturnableLines(const LocalReceipt& sale,
                                                     const std::vector<SaleReturnRecord>& returns);

/// The sale as if only these lines had been sold, with nothing of its discounts, points or credit.
LocalReceipt newRefundReceipt(const LocalReceipt& sale, const std::vector<ReturnableLine>& kept,
                              std::vector<PaymentTender> payments);

/// Tells the server that a returned sale's e-receipt was replaced or deleted. `orderId`: the sale's at the
/// server. Queued in the caller's transaction; gives the operation's id.
QString queueReversalRecord(Database& database, const LocalReceipt& sale, const SaleReturnRecord& record,
                            const QString& orderId, ReversalMethod method, const QString& receiptId,
                            const QString& replacementId, const QString& date);

/// The payments of this operation have gone to the payment provider.
SaleReturnRecord markRefundPaymentsHanded(SaleReturnRecord record, const QString& operationId,
                                          const QString& attemptId);

}  // namespace zeq
