#pragma once

#include "app/printing/printing.h"
#include "app/printing/receipt_data.h"

namespace zeq {

/// The sale's sheet with the names and addresses of its branch.
struct ReceiptSheetQuery : HostQuery<ReceiptSheet> {
    LocalReceipt receipt;
    std::optional<FiscalReceipt> record;
};

struct PrintReceiptCommand : HostCommand<PrintAnswer> {
    ReceiptSheet sheet;
};

}  // namespace zeq
