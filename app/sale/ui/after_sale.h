#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// What follows a paid sale, on every screen that sells: what was paid and the receipt, which prints once by
/// itself, until the cashier goes on to the next sale. A code that is scanned meanwhile begins it. For
/// `PayHooks::afterSale`.
Task<> showPaidSale(QWidget* screen, Host& host, LocalReceipt receipt);

}  // namespace zeq
