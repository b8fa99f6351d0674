#pragma once

#include "app/checkout/fiscal_receipt.h"
#include "app/fiscal/filings.h"
#include "app/printing/paper_prints.h"
#include "app/receipts/returns.h"

namespace zeq {

/// A sale with the e-receipt that counts for it now, as a copy shows them.
struct ReceiptCopy {
    LocalReceipt sale;
    /// None: the copy says nothing of an e-receipt.
    std::optional<FiscalReceipt> record;
    bool operator==(const ReceiptCopy&) const = default;
};

/// After returns another e-receipt may have taken the first one's place: the copy then shows what the
/// customer kept. `filings` and `returns` are the sale's.
ReceiptCopy receiptForCopy(const LocalReceipt& sale, const std::vector<FiscalFiling>& filings,
                           const std::vector<SaleReturnRecord>& returns);

/// The receipt once more, as it stands now.
Task<PrintedAgain> printAgain(const Host& host, LocalReceipt sale);

}  // namespace zeq
