#pragma once

#include "app/core/task.h"
#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// Books a table for guests, or changes a booking. One without an id is new.
Task<> openReservationEditor(const QWidget* from, TablesModule& tables, Reservation reservation = {});

}  // namespace zeq
