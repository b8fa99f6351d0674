#pragma once

#include "app/bookings/bookings_module.h"

class QWidget;

namespace zeq {

/// One appointment: what is agreed, what happened to it, and the way to its payment.
Task<> openBookingSheet(const QWidget* from, BookingsModule& bookings, const Host& host,
                        QString appointmentId);

}  // namespace zeq
