#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a supplier is changed, taken out of use or, without an id, made.
Task<> editSupplier(const QWidget* from, const StockDesk& desk, Supplier supplier);
/// The new supplier's id; empty: none was saved.
Task<QString> addSupplier(const QWidget* from, const StockDesk& desk, const QString& name = {});

}  // namespace zeq
