/*
 * Measures how fast a week of appointments is read and how fast the calendar draws and scrolls it.
 * A database in memory gets three years of appointments, so that the read has to find one week
 * among many. That week then goes to a calendar on a shown stage, and each drawing is repeated
 * with its slowest round reported against 16 ms. The measurements build on each other: the drawing
 * uses the rows that were read, and the scrolling uses the week that was drawn.
 */
#include <QScrollArea>
#include <QScrollBar>
#include <algorithm>

#include "app/bookings/appointment_list.h"
#include "app/bookings/board_facts.h"
#include "app/bookings/ui/booking_calendar.h"
#include "app/core/literals.h"
#include "app/database/rows/bookings.h"
#include "app/kit/motion/motion.h"
#include "app/kit/stage.h"
#include "tests/bench/bench.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

// 1095 past days and the 7 of the week make 1102 days of 40 appointments, or 44080 in all, of
// which the week holds 280.
constexpr int people = 12, aDay = 40, pastDays = 3 * 365;
const QDate monday(2026, 3, 2);

std::vector<BookingResource> salon() {
    std::vector<BookingResource> resources;
    // The colours start again from the first when there are more people than colours.
    for (int i = 0; i < people; ++i)
        resources.push_back({.id = u"r%1"_s.arg(i),
                             .branchId = u"salon"_s,
                             .name = u"Үсчин %1"_s.arg(i + 1),
                             .color = resourceColors()[i % resourceColors().size()]});
    return resources;
}

/// Three years and the week that shows.
void fill(Database& database) {
    // One transaction for all rows, as a commit for each would make the filling much slower.
    database.transaction([&] {
        for (int day = -pastDays; day < 7; ++day) {
            for (int i = 0; i < aDay; ++i) {
                MirrorAppointmentRow row{.id = u"a%1-%2"_s.arg(day).arg(i),
                                         .branchId = u"salon"_s,
                                         .resourceId = u"r%1"_s.arg(i % people),
                                         .customerName = u"Үйлчлүүлэгч %1"_s.arg(i),
                                         .state = i % 9 == 0 ? u"arrived"_s : u"booked"_s,
                                         .depositAmount = i % 3 == 0 ? 5000 : 0};
                // Each round of 12 starts 135 minutes after the one before, shifted by up to an
                // hour. For i = 3 that is 9:45, and for i = 15, the same person's next, 11:15.
                row.startsAt = startOfDay(monday.addDays(day)) + 9h + (i / people) * 135min + (i % 5) * 15min;
                // Lengths run from 30 to 120 minutes. With i = 3 it is 120, so that one ends at
                // 11:45 and overlaps the next from 11:15, which gives the calendar lanes to lay
                // out.
                row.endsAt = row.startsAt + (30 + i % 4 * 30) * 1min;
                database.put(row);
                // The appointment's id serves for the service too, as each appointment has just
                // one.
                database.put(MirrorAppointmentServiceRow{.id = row.id,
                                                         .appointmentId = row.id,
                                                         .branchId = row.branchId,
                                                         .name = u"Үс засалт, хэлбэржүүлэлт"_s,
                                                         .durationMinutes = 30});
            }
        }
    });
}

// Gives the slowest round and not the mean, since a single late frame is what somebody notices.
// The result is in milliseconds.
double worst(int rounds, const std::function<void(int)>& work) {
    double longest = 0;
    for (int i = 0; i < rounds; ++i)
        longest = std::max(longest, secondsOf([&] { work(i); }));
    return longest * 1000;
}

void run() {
    // With motions off, a repaint draws the final state and not a step on the way to it.
    setMotionPreferences({.animationsDisabled = true});
    Database database(u":memory:"_s);
    fill(database);
    const auto read = [&] { return readAppointments(database, u"salon"_s, monday, monday.addDays(6)); };
    std::vector<Appointment> week = read();
    report(u"week of %1 appointments, read among three years"_s.arg(week.size()),
           worst(5, [&](int) { week = read(); }), u"ms"_s, u"16"_s);

    WeeklyHours hours;
    // Minutes of the day: 540 to 1260, from 9:00 to 21:00 on all seven days.
    hours.days.fill({9 * 60, 21 * 60});
    Theme theme;
    Stage stage(theme);
    auto* calendar = new BookingCalendar({});
    stage.setContent(calendar);
    stage.resize(1366, 768);
    stage.show();
    const auto show = [&] {
        // The list of people is built anew at each call, so that small cost is part of the figure.
        calendar->showWeek(monday, startOfDay(monday) + 12h, hours, salon(), week, true);
    };
    show();
    settle();
    report(u"the same drawn, with its lanes"_s,
           worst(20,
                 [&](int) {
                     show();
                     // repaint() draws before it returns and so falls within the measured time;
                     // update() would only ask for it.
                     calendar->repaint();
                 }),
           u"ms"_s, u"16"_s);
    auto* bar = calendar->findChild<QScrollArea*>()->verticalScrollBar();
    report(u"longest frame while it scrolls"_s,
           worst(60,
                 [&](int i) {
                     // Moves 7 further each round and starts over past the end. The max keeps the
                     // remainder from dividing by zero when the whole week fits without scrolling.
                     bar->setValue(i * 7 % std::max(bar->maximum(), 1));
                     calendar->repaint();
                 }),
           u"ms"_s, u"16"_s);
    report(u"a day of 12 people drawn"_s,
           worst(20,
                 [&](int) {
                     // Picking the day's bookings out of the week is measured along with the
                     // drawing.
                     calendar->showDay(monday, startOfDay(monday) + 12h, hours.days[0], salon(),
                                       bookingsOnDay(week, monday));
                     calendar->repaint();
                 }),
           u"ms"_s, u"16"_s);
}

const Topic topic("bookings", run);

}  // namespace
}  // namespace zeq::bench
