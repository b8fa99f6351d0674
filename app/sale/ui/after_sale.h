#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// What follows a paid sale, on every screen that sells: what was paid and the receipt, which prints once by
/// itself, until the cashier goes on to the next sale. For `PayHooks::afterSale`. Gives the code that was
/// scanned meanwhile, with which the next sale begins; empty: none.
Task<QString> showPaidSale(QWidget* screen, Host& host, LocalReceipt receipt);

/// The same, and puts the scanned code's product into the next order.
Task<> goOnAfterSale(QWidget* screen, Host& host, LocalReceipt receipt);

}  // namespace zeq
