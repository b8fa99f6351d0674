#pragma once

#include "app/bookings/bookings_module.h"

class QWidget;

namespace zeq {

/// None: a new room.
Task<> editRoom(const QWidget* from, BookingsModule& bookings, const Host& host,
                std::optional<BookingResource> room);

}  // namespace zeq
