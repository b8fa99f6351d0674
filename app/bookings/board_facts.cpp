/*
 * Works out what the calendar views show from the resources, products and appointments handed in;
 * nothing here reads or writes the database. boardFacts first keeps the chosen resource and
 * service only if they are still offered, then uses that checked choice to pick the day's columns,
 * the calendar's appointments and the list's. The list relies on the columns, so these have to be
 * filled first. A cancelled appointment whose guest came to this till stays in the calendar but
 * adds nothing to the day's totals.
 */
#include "app/bookings/board_facts.h"

#include <algorithm>

#include "app/bookings/grid_layout.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

/// Cut at the day's midnights.
int minutesOn(QDate day, const Appointment& appointment) {
    const int from = std::max(minutesIntoDay(day, appointment.startsAt), 0);
    // An appointment from 23:00 to 01:00 gives 1440 - 1380 = 60 minutes on its first day and 60 -
    // 0 = 60 on the next. The outer max turns one that lies wholly outside the day into 0 instead
    // of a negative number.
    return std::max(std::min(minutesIntoDay(day, appointment.endsAt), 24 * 60) - from, 0);
}

/// Whoever came late took it along.
bool hasLaterHour(const Appointment& missed, const std::vector<Appointment>& appointments) {
    // Later means a greater id under the same visit key, not a later start. Only an hour that
    // isn't cancelled and holds a deposit itself counts, so a deposit is left out of the sum just
    // when another appointment carries one.
    return std::ranges::any_of(appointments, [&](const Appointment& each) {
        return each.id > missed.id && each.state != AppointmentState::cancelled && each.deposit > Tugriks() &&
               visitKeyOf(each.id) == visitKeyOf(missed.id);
    });
}

DaySummary summaryOf(const std::vector<Appointment>& ofDay, QDate day,
                     const std::vector<Appointment>& appointments) {
    DaySummary summary;
    for (const Appointment& appointment : ofDay) {
        if (appointment.state == AppointmentState::cancelled) continue;
        const bool isMissed = appointment.state == AppointmentState::noShow;
        // The search goes through all appointments, not just the day's, because the later hour may
        // be on another day. Two missed hours of one visit with 20,000 each add 20,000: the first
        // is skipped, the second counts.
        if (!isMissed || !hasLaterHour(appointment, appointments)) summary.deposits += appointment.deposit;
        if (isMissed)
            ++summary.noShows;
        else
            summary.bookedMinutes += minutesOn(day, appointment);
    }
    return summary;
}

template <class List>
bool hasId(const List& list, const QString& id) {
    return std::ranges::any_of(list, [&](const auto& each) { return each.id == id; });
}

}  // namespace

template <>
std::span<const Name<BookingView>> namesOf<BookingView>() {
    static constexpr Name<BookingView> names[] = {{BookingView::day, u"day", u"Өдөр"},
                                                  {BookingView::week, u"week", u"7 хоног"},
                                                  {BookingView::list, u"list", u"Жагсаалт"}};
    return names;
}

std::vector<BookingSetupGap> bookingSetupGaps(const std::vector<BookingResource>& resources,
                                              const WeeklyHours& hours) {
    std::vector<BookingSetupGap> gaps;
    // An empty list has no active resource either, so it is reported as the same gap.
    if (std::ranges::none_of(resources, &BookingResource::active)) gaps.push_back(BookingSetupGap::resources);
    if (hours.isClosed()) gaps.push_back(BookingSetupGap::hours);
    return gaps;
}

std::vector<QDate> weekOf(QDate day) {
    std::vector<QDate> days;
    // Qt counts Monday as 1 and Sunday as 7: for a Wednesday (3) the offsets run from -2 to +4.
    for (int i = 1; i <= 7; ++i)
        days.push_back(day.addDays(i - day.dayOfWeek()));
    return days;
}

/// Whoever sits in the chair doesn't vanish because another till cancelled them.
static bool standsInCalendar(const Appointment& appointment) {
    return appointment.state != AppointmentState::cancelled || appointment.cameHere;
}

BoardFacts boardFacts(const BoardChoice& choice, const std::vector<BookingResource>& resources,
                      const ProductList& products, const std::vector<Appointment>& appointments) {
    BoardFacts facts;
    std::ranges::copy_if(resources, std::back_inserter(facts.resources), &BookingResource::active);
    for (const Product& product : products) {
        if (product.active && product.kind == ItemKind::service) facts.services.push_back(product);
    }
    // A choice that no longer holds stays empty here, which means no filter: the board then shows
    // everybody rather than nobody.
    if (hasId(facts.resources, choice.resourceId)) facts.resourceId = choice.resourceId;
    if (hasId(facts.services, choice.serviceId)) facts.serviceId = choice.serviceId;
    const std::vector<Appointment> ofDay = bookingsOnDay(appointments, choice.day);
    std::vector<BookingResource> wanted;
    for (const BookingResource& resource : resources) {
        const bool isWanted = facts.resourceId.isEmpty() || resource.id == facts.resourceId;
        if (!isWanted || (!facts.serviceId.isEmpty() && !resource.doesService(facts.serviceId))) continue;
        // Added before the test for bookings on the day, so that the calendar still gets the
        // appointments that an inactive resource has on other days, even when it has no column
        // today.
        wanted.push_back(resource);
        // Guests of somebody who has left still have to be given to somebody else.
        const bool isBooked = std::ranges::any_of(ofDay, [&resource](const Appointment& each) {
            return each.resourceId == resource.id && standsInCalendar(each);
        });
        if (resource.active || isBooked) facts.shown.push_back(resource);
    }
    // Taken from the whole day, so choosing a resource or service doesn't change the totals.
    facts.summary = summaryOf(ofDay, choice.day, appointments);
    for (const Appointment& appointment : appointments) {
        if (standsInCalendar(appointment) && hasId(wanted, appointment.resourceId))
            facts.appointments.push_back(appointment);
    }
    const bool isFiltered = !facts.resourceId.isEmpty() || !facts.serviceId.isEmpty();
    for (const Appointment& appointment : ofDay) {
        // Who was booked for somebody who has left since still comes.
        const bool isOrphan = !isFiltered && !hasId(facts.resources, appointment.resourceId);
        // Cancelled appointments are listed too, as no state is checked here.
        if (isOrphan || hasId(facts.shown, appointment.resourceId)) facts.listed.push_back(appointment);
    }
    return facts;
}

std::vector<QueueEntry> arrivedQueue(const std::vector<Appointment>& ofToday, Instant now) {
    std::vector<QueueEntry> queue;
    for (const Appointment& appointment : ofToday) {
        if (appointment.state != AppointmentState::arrived ||
            businessDay(appointment.startsAt) != businessDay(now))
            continue;
        // A guest booked for 14:00 has waited 25 minutes at 14:25 and 0 at 13:50, since coming
        // early would give -10. Nothing is sorted here: the queue keeps the order of ofToday.
        queue.push_back({appointment, std::max(int((now - appointment.startsAt) / 1min), 0)});
    }
    return queue;
}

}  // namespace zeq
