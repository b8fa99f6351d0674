#pragma once

#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// This till's copy of the current order ends: its guests paid elsewhere, or have gone.
Task<> endCurrentCopy(QWidget* from, TablesModule& tables, const Host& host);

}  // namespace zeq
