#pragma once

#include "app/bookings/appointment.h"
#include "app/bookings/booking_resource.h"
#include "app/bookings/opening_hours.h"

namespace zeq {

/// A start that is offered, every quarter of an hour from the opening on.
struct BookingSlot {
    Instant start;
    /// Who is free for the whole time; empty: nobody.
    QString resourceId;
    bool operator==(const BookingSlot&) const = default;
};

/// What a booking is made of so far.
struct SlotWish {
    QDate day;
    DayHours hours;
    /// Those that the catalogue sells and that take a known time.
    std::vector<Product> services;
    /// Empty: anybody.
    QString resourceId;

    int minutes() const;
};

/// Who may take it, in their order: the one that was asked for, else all active ones that do every service.
std::vector<BookingResource> bookingCandidates(const SlotWish& wish,
                                               const std::vector<BookingResource>& resources);
/// Whether the service can be chosen: it takes a known time, and whom one asked for does it.
bool serviceOfferable(const Product& service, const SlotWish& wish,
                      const std::vector<BookingResource>& resources);

/// Every start at which the wish fits into the opening hours, from now on; each with the first candidate who
/// is free.
std::vector<BookingSlot> freeSlotsForDay(const SlotWish& wish, const std::vector<BookingResource>& candidates,
                                         const std::vector<Appointment>& appointments, Instant now);

/// The parts of a day under which its times stand.
enum class DayPart { morning, midday, evening };
template <>
std::span<const Name<DayPart>> namesOf<DayPart>();

/// Half an hour of the day with its first free start; none: all are taken.
struct SlotBucket {
    Instant halfHour;
    std::optional<BookingSlot> slot;
    bool operator==(const SlotBucket&) const = default;

    DayPart part() const;
};
std::vector<SlotBucket> slotBuckets(const std::vector<BookingSlot>& offered);
Instant halfHourFloor(Instant moment);

}  // namespace zeq
