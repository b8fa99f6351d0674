#pragma once

#include "app/catalog/product_list.h"
#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/fiscal/receipt_filer.h"

namespace zeq {

/// What the customer kept of a taxed line.
struct ReturnableLine {
    OrderLine line;
    Tugriks amount;
    bool operator==(const ReturnableLine&) const = default;
};
/// The sale's taxed lines without what came back and what was free. `returns`: of this sale only.
std::vector<ReturnableLine> remainingReturnableLines(const LocalReceipt& sale,
                                                     const std::vector<SaleReturnRecord>& returns);

/// What the returns gave back in each way, by the method's id.
std::map<QString, Tugriks> refundedByMethod(const std::vector<SaleReturnRecord>& returns);
/// An e-receipt for what the customer kept, paid by what the returns left of the payments.
/// `products`: kept sales don't have the barcodes.
FilingRequest requestForKept(const ProductList& products, const LocalReceipt& sale,
                             const std::vector<ReturnableLine>& kept,
                             const std::vector<SaleReturnRecord>& returns);

/// The sale as if only these lines had been sold, with nothing of its discounts, points or credit.
LocalReceipt newRefundReceipt(const LocalReceipt& sale, const std::vector<ReturnableLine>& kept,
                              std::vector<PaymentTender> payments);

/// Of a return, what it takes of taxed goods.
Tugriks taxedAmountOf(const SaleReturnRecord& record, const LocalReceipt& sale);

/// Tells the server that a returned sale's e-receipt was replaced or deleted.
struct Reversal {
    /// The sale's at the server.
    QString orderId;
    ReversalMethod method;
    QString receiptId;
    QString replacementId;
    QString date;
};
/// Queued in the caller's transaction; gives the operation's id.
QString queueReversalRecord(Database& database, const LocalReceipt& sale, const SaleReturnRecord& record,
                            const Reversal& reversal);

}  // namespace zeq
