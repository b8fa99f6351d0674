#pragma once

#include "app/core/date_range.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

/// The day of a reservation on a page of its own: today, tomorrow or one in the calendar.
Task<std::optional<QDate>> pickReservationDay(const QWidget* from, QDate initial, DayBounds bounds);

}  // namespace zeq
