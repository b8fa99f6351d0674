#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// What follows a paid sale, on every screen that sells: what was paid and the receipt, which prints once by
/// itself, until the cashier goes on to the next sale. For `PayHooks::afterSale`. What is scanned or
/// typed meanwhile waits for the next sale.
Task<> goOnAfterSale(QWidget* screen, Host& host, LocalReceipt receipt);

/// Waits for the number that the sale's customer is called with; without one the receipt comes back as it is.
/// Whoever goes before has shown nobody the change: the sale shows itself to the next person.
Task<LocalReceipt> numberSale(const QWidget* screen, Host& host, LocalReceipt receipt);

}  // namespace zeq
