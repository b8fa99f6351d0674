#pragma once

#include "app/printing/receipt_data.h"

namespace zeq {

/// `mark`: what says that it is only a sample; empty on real receipts.
Paper receiptPaper(const ReceiptPrintData& data, const PaperRoll& roll, const QString& mark = {});

}  // namespace zeq
