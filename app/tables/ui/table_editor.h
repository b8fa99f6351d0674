#pragma once

#include "app/core/task.h"
#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// Adds a table to its branch, or changes one. One without an id is new.
Task<> openTableEditor(const QWidget* from, TablesModule& tables, const Host& host, DiningTable table);

}  // namespace zeq
