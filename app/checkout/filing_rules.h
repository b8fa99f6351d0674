#pragma once

#include "app/checkout/filing_settings.h"
#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_payloads.h"

namespace zeq {

/// What the server has decided of this till's e-receipts. Throws when it can't be read: a till that files
/// must not sell as if it didn't.
const FiscalTerminalSettings& filingRules(const Host& host);

/// Why a till that files doesn't file this sale; none: it does.
std::optional<FilingSkipReason> filingSkipReason(const LocalReceipt& receipt,
                                                 const FiscalTerminalSettings& rules);

/// What the tax service gets to know: the taxed lines, and the tenders cut to what those come to.
SaleToFile saleToFile(const LocalReceipt& receipt, const std::optional<ReceiptBuyer>& buyer,
                      const StampCodes& stamps);

/// Each amount as far as the budget goes, the first ones first.
std::vector<Tugriks> capAmountsInOrder(const std::vector<Tugriks>& amounts, Tugriks budget);

}  // namespace zeq
