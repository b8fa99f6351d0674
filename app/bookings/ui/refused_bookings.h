#pragma once

#include "app/bookings/bookings_module.h"

namespace zeq {

/// Tells whoever works at the screen which guests' bookings the server didn't take, wherever the calendar's
/// own line doesn't show.
void tellRefusedBookings(BookingsModule& bookings, QWidget* screen);
/// The calendar tells of them.
void endRefusedNotices(const QWidget* from);
/// "Сараа · 99112233 · 01/02 10:00: Энэ цаг аль хэдийн захиалагдсан"
QString refusedBookingText(const RefusedBooking& booking);
/// Another time for the guest, or the end of their booking and of what they paid ahead.
Task<> settleRefusedBooking(const QWidget* from, BookingsModule& bookings, const Host& host,
                            RefusedBooking booking);

}  // namespace zeq
