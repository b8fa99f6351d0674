#pragma once

#include "app/printing/printing.h"
#include "app/printing/receipt_printing.h"

namespace zeq {

struct PrintedAgain {
    PrintAnswer problem;
    /// It says "ХУУЛБАР" and has no code.
    bool isCopy = false;
    QString notice() const;
};
/// Prints the sale's receipt once more: itself while the till keeps its code, then a copy. Where that fails
/// nothing else has changed.
Task<PrintedAgain> printReceiptAgain(const Host& host, LocalReceipt receipt,
                                     std::optional<FiscalReceipt> record);

}  // namespace zeq
