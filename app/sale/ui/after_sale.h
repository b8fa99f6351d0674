#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// What follows a paid sale, on every screen that sells: what was paid and the receipt, which prints once by
/// itself, until the cashier goes on to the next sale. For `PayHooks::afterSale`. What was scanned meanwhile
/// is the next sale's first product.
Task<> goOnAfterSale(QWidget* screen, Host& host, LocalReceipt receipt);

}  // namespace zeq
