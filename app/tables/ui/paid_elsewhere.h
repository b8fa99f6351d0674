#pragma once

#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// Tells whoever works at the screen which orders here are paid at another till, and closes them at a press.
void tellPaidElsewhere(TablesModule& tables, QWidget* screen);

}  // namespace zeq
