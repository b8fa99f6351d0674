#pragma once

#include "app/core/task.h"
#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

// Where the current table's order can go, and what can come to it. Each closes once it is done.

Task<> openMoveTablePanel(const QWidget* from, TablesModule& tables);
Task<> openMergeTablesPanel(const QWidget* from, TablesModule& tables, const Host& host);
/// `productId`: the line that is chosen first; empty: none.
Task<> openMoveLinePanel(const QWidget* from, TablesModule& tables, const Host& host, QString productId = {});

}  // namespace zeq
