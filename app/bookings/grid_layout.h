#pragma once

#include "app/bookings/appointment.h"
#include "app/bookings/booking_resource.h"
#include "app/bookings/opening_hours.h"

namespace zeq {

/// Units that an hour takes in the calendar.
inline constexpr double hourHeight = 48;

/// The hours that a calendar shows.
struct HourRange {
    int first = 9;
    int last = 18;
    bool operator==(const HourRange&) const = default;

    double height() const { return (last - first) * hourHeight; }
};

/// Below 0 before the day, above 1440 behind it.
int minutesIntoDay(QDate day, Instant moment);
/// From the top of the calendar.
double gridOffset(QDate day, Instant moment, int firstHour);
/// The opening hours and whatever stands outside them.
HourRange bookingHourRange(const DayHours& hours, const std::vector<Appointment>& ofDay, QDate day);
/// Of several days that stand side by side.
HourRange weekHourRange(const WeeklyHours& hours, const std::vector<Appointment>& appointments,
                        const std::vector<QDate>& days);

struct BlockSpan {
    double top = 0;
    double height = 0;
};
BlockSpan blockGeometry(QDate day, const Appointment& appointment, HourRange range);
/// The quarter of an hour at this height.
Instant slotTimeAt(QDate day, int firstHour, double height);

/// How much of a day is taken, in minutes.
struct ColumnLoad {
    int booked = 0;
    int open = 0;

    double share() const;
};
ColumnLoad columnLoad(const std::vector<Appointment>& ofColumn, const DayHours& hours, QDate day);
/// "А", or the number of a room that ends in one.
QString columnInitials(const BookingResource& resource);

/// An appointment among those at the same time, which share the width of their column.
struct LanePlacement {
    Appointment appointment;
    int lane = 0;
    int lanes = 1;
    /// Lanes that it may fill, its own and free ones to the right.
    int span = 1;
};
std::vector<LanePlacement> layoutOverlapLanes(std::vector<Appointment> ofDay);

}  // namespace zeq
