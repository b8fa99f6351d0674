#pragma once

#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

// Another till may have taken the money of a table's guests while this one was dead.

/// Whether the current table's guests still owe its order. Asks the cashier where another till says
/// otherwise, or where nobody here can know.
Task<bool> confirmStillOwed(QWidget* from, TablesModule& tables, const Host& host);
/// This till's copy of the current order ends: its guests paid elsewhere, or have gone.
Task<> endCurrentCopy(QWidget* from, TablesModule& tables, const Host& host);

}  // namespace zeq
