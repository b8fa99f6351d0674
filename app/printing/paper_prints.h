#pragma once

#include "app/printing/bill_paper.h"
#include "app/printing/receipt_printing.h"

namespace zeq {

// What other features print on the receipt printer. False: it didn't print, and nothing else has changed.

/// The sale's receipt with "ХУУЛБАР" on it.
Task<bool> printReceiptCopy(const Host& host, LocalReceipt receipt, std::optional<FiscalReceipt> record);
QString receiptCopyNotice(bool printed);

Task<bool> printBill(const Host& host, BillPaperData bill);

}  // namespace zeq
