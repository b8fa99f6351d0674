#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_payloads.h"

namespace zeq {

/// What the server has decided of this till's e-receipts.
struct FilingRules {
    /// The till files the receipts of its sales itself.
    bool tillFiles = false;
    /// Sales on credit are kept without a receipt.
    bool creditSalesUnfiled = false;
};
FilingRules readFilingRules(Database& database);

/// Why a till that files doesn't file this sale; none: it does.
std::optional<FilingSkipReason> filingSkipReason(const LocalReceipt& receipt, const FilingRules& rules);

/// What the tax service gets to know: the taxed lines, and the tenders cut to what those come to.
SaleToFile saleToFile(const LocalReceipt& receipt, const std::optional<ReceiptBuyer>& buyer,
                      const StampCodes& stamps);

/// Each amount as far as the budget goes, the first ones first.
std::vector<Tugriks> capAmountsInOrder(const std::vector<Tugriks>& amounts, Tugriks budget);

}  // namespace zeq
