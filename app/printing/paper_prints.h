#pragma once

#include "app/printing/receipt_printing.h"

namespace zeq {

/// Prints the sale's receipt with "ХУУЛБАР" on it. False: it didn't print, and nothing else has changed.
Task<bool> printReceiptCopy(const Host& host, LocalReceipt receipt, std::optional<FiscalReceipt> record);
QString receiptCopyNotice(bool printed);

}  // namespace zeq
