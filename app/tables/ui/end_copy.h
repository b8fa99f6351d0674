#pragma once

#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// The current order ends without a sale: its guests paid elsewhere, or have gone. `haveLeft`: so it was seen
/// here.
Task<> endCurrentCopy(QWidget* from, TablesModule& tables, const Host& host, bool haveLeft = false);

}  // namespace zeq
