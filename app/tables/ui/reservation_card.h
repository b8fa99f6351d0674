#pragma once

#include "app/core/task.h"
#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// "2026/12/31 19:30"
QString reservationWhenText(const Reservation& reservation);

/// One reservation and what can be done with it: seating its guests, changing it, ending it.
Task<> openReservationCard(const QWidget* from, TablesModule& tables, QString id);

}  // namespace zeq
