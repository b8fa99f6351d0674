#pragma once

#include "app/bookings/appointment.h"
#include "app/bookings/booking_resource.h"
#include "app/bookings/opening_hours.h"

namespace zeq {

enum class BookingView { day, week, list };
template <>
std::span<const Name<BookingView>> namesOf<BookingView>();

/// What a receptionist looks at.
struct BoardChoice {
    QDate day;
    BookingView view = BookingView::day;
    /// Empty: all. One that is no longer offered counts as none.
    QString resourceId;
    QString serviceId;
};

/// What is missing before anybody can be booked.
enum class BookingSetupGap { resources, hours };
std::vector<BookingSetupGap> bookingSetupGaps(const std::vector<BookingResource>& resources,
                                              const WeeklyHours& hours);

/// Somebody who has come and isn't served yet.
struct QueueEntry {
    Appointment appointment;
    /// Minutes since it should have begun.
    int waited = 0;
};

/// What a day brings.
struct DaySummary {
    int bookedMinutes = 0;
    Tugriks deposits;
    int noShows = 0;
    bool operator==(const DaySummary&) const = default;
};

/// Monday to Sunday.
std::vector<QDate> weekOf(QDate day);

/// What the views of the calendar show of what is there.
struct BoardFacts {
    /// Active, whatever is chosen.
    std::vector<BookingResource> resources;
    std::vector<Product> services;
    /// The choice, as far as it holds.
    QString resourceId;
    QString serviceId;
    /// Columns of the day.
    std::vector<BookingResource> shown;
    /// Of the calendars: theirs, without cancelled ones.
    std::vector<Appointment> appointments;
    /// Of the chosen day, in the list.
    std::vector<Appointment> listed;
    DaySummary summary;
};
BoardFacts boardFacts(const BoardChoice& choice, const std::vector<BookingResource>& resources,
                      const ProductList& products, const std::vector<Appointment>& appointments);

/// Of today, earliest first.
std::vector<QueueEntry> arrivedQueue(const std::vector<Appointment>& ofToday, Instant now);

}  // namespace zeq
