#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Writes down what a supplier leaves in the shop to be sold.
Task<> startConsignment(const QWidget* from, const StockDesk& desk);
/// How much of it was sold and went back, and what the supplier gets.
Task<> showConsignment(const QWidget* from, const StockDesk& desk, Consignment consignment);

}  // namespace zeq
