#pragma once

#include "app/fiscal/fiscal_module.h"
#include "app/printing/receipt_data.h"

namespace zeq {

/// What the registered e-receipt adds to the paper of its sale.
PrintedFiling printedFiling(const FiledReceipt& filed, const LocalReceipt& sale);

}  // namespace zeq
