#pragma once

#include "app/checkout/fiscal_receipt.h"
#include "app/fiscal/filings.h"

namespace zeq {

/// A kept sale's e-receipt as its filings tell of it. `filings`: of this sale only, newest first.
FiscalReceipt withFilings(FiscalReceipt sale, const std::vector<FiscalFiling>& filings);

}  // namespace zeq
