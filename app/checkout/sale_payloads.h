#pragma once

#include "app/checkout/e_receipt.h"
#include "app/checkout/local_receipt.h"

namespace zeq {

// What the server is told of a sale, one operation each.

/// "order.create". A member whom the server doesn't know yet isn't named.
Json orderCreateBody(const LocalReceipt& receipt, bool customerKnown);
/// "payment.capture". QR payments, deposits and empty tenders need none.
Json paymentCaptureBody(const PaymentTender& tender);
bool needsCapture(const PaymentTender& tender);
/// "order.complete".
Json orderCompleteBody();

enum class FilingSkipReason { creditSale, untaxed };
/// "fiscal.record_filing" of a sale whose receipt was filed, or that has none for a reason.
Json filedReceiptRecord(const SaleFiling& filing);
Json unfiledReceiptRecord(Instant completedAt, FilingSkipReason reason);

/// Why a line is cheaper, for people: "Өвлийн хямдрал, 10.5%".
QString discountReasonOf(const LocalReceipt& receipt, const SaleLineTotals& line);

}  // namespace zeq
