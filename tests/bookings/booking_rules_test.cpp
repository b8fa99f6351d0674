/*
 * Checks the booking rules on small in-memory fixtures: state changes, free start times, calendar
 * layout, what a draft still lacks, request payloads and the lines of a visit. The helpers build
 * services, appointments and resources around one fixed Monday, and further helpers flatten
 * results into short strings, so that one comparison covers order as well as content. The current
 * moment is passed in as an argument, which lets a test step through a day minute by minute.
 * Several tests change a draft or a list and ask again through a lambda that captures it by
 * reference, so the order of statements inside them matters.
 */
#include <gtest/gtest.h>

#include "app/bookings/board_facts.h"
#include "app/bookings/booking_slots.h"
#include "app/bookings/booking_texts.h"
#include "app/bookings/composer.h"
#include "app/bookings/grid_layout.h"
#include "app/bookings/visit.h"
#include "app/core/text.h"

namespace zeq {
namespace {

const QDate monday(2026, 3, 2);

// Hours beyond 23 run into the next day: at(25) is 01:00 on Tuesday, which the calendar test uses
// for an appointment that crosses midnight.
Instant at(int hour, int minute = 0) {
    return startOfDay(monday) + std::chrono::hours(hour) + std::chrono::minutes(minute);
}
// Zero minutes leaves durationMinutes unset, which is how the tests get a service that can't be
// booked. The product isn't marked active here; tests that look it up through a ProductList set
// that themselves.
Product service(int minutes, qint64 price = 10'000) {
    Product product;
    product.id = u"cut"_s;
    product.name = u"Үс засах"_s;
    product.kind = ItemKind::service;
    product.price = Tugriks(price);
    if (minutes > 0) product.durationMinutes = minutes;
    return product;
}
// The id is the same on each call, so a test that has to refer to one particular appointment
// builds it by hand instead.
Appointment busy(const QString& resource, Instant from, Instant to,
                 AppointmentState state = AppointmentState::booked) {
    Appointment appointment;
    appointment.id = u"other"_s;
    appointment.resourceId = resource;
    appointment.startsAt = from;
    appointment.endsAt = to;
    appointment.state = state;
    return appointment;
}
// The order of the ids matters: when several people are free at one time, the tests expect the
// earliest in the list to get it.
std::vector<BookingResource> people(const QStringList& ids) {
    std::vector<BookingResource> resources;
    for (const QString& id : ids)
        resources.push_back({.id = id, .name = id});
    return resources;
}
/// "09:00 09:30a": the starts with who is free; without a letter nobody is.
QString texts(const std::vector<BookingSlot>& offered) {
    QStringList texts;
    for (const BookingSlot& slot : offered)
        texts << formatClockMinutes(minuteOfDay(slot.start)) + slot.resourceId;
    return texts.join(u' ');
}

// The lists are compared as vectors, so the order of the next states counts too. The last three
// states lead nowhere, and a booked visit has to pass through arrived before it can be in service.
TEST(BookingRules, AnAppointmentOnlyGoesForward) {
    using enum AppointmentState;
    const std::vector<std::pair<AppointmentState, std::vector<AppointmentState>>> steps{
        {booked, {arrived, noShow, cancelled}},
        {arrived, {inService, cancelled}},
        {inService, {done}},
        {done, {}},
        {noShow, {}},
        {cancelled, {}}};
    for (const auto& [from, to] : steps)
        EXPECT_EQ(nextBookingStatuses(from), to) << wireText(from).toStdString();
    EXPECT_FALSE(canMoveBookingTo(booked, inService));
}

// The hour may have one digit and blanks around the text are ignored, but the minutes need exactly
// two digits. 24:00 is accepted as the end of a day, 1440, while 24:30 is not. For example, 9:05
// gives 9 * 60 + 5 = 545.
TEST(BookingRules, TypedTimes) {
    const std::vector<std::pair<QString, std::optional<int>>> cases{
        {u"9:05"_s, 545}, {u" 9:00 "_s, 540}, {u"24:00"_s, 1440}, {u"23:59"_s, 1439}, {u"24:30"_s, {}},
        {u"23:60"_s, {}}, {u"9:0"_s, {}},     {u"930"_s, {}},     {u"09:000"_s, {}},  {u""_s, {}}};
    for (const auto& [text, minutes] : cases)
        EXPECT_EQ(parseClockMinutes(text), minutes) << text.toStdString();
    EXPECT_EQ(formatClockMinutes(1440), u"24:00");
    // A day with neither end set is valid, one with only a start is not, and a span has to be
    // longer than zero minutes.
    EXPECT_TRUE(isValidOpeningSpan({}));
    EXPECT_TRUE(isValidOpeningSpan({540, 1440}));
    EXPECT_FALSE(isValidOpeningSpan({600, 600}));
    EXPECT_FALSE(isValidOpeningSpan({540, {}}));
}

TEST(BookingRules, FreeTimesOfADay) {
    const SlotWish half{.day = monday, .hours = {9 * 60, 18 * 60}, .services = {service(30)}};
    // A half hour from 09:30 ends just as the appointment begins, so it fits; from 09:45 it would
    // run to 10:15 and overlap. The end is exclusive as well, so 11:00 is free again. Taken times
    // stay in the result with no resource instead of being dropped.
    const std::vector room{busy(u"a"_s, at(10), at(11))};
    const QString one = texts(freeSlotsForDay(half, people({u"a"_s}), room, at(0)));
    EXPECT_TRUE(one.startsWith(u"09:00a 09:15a 09:30a 09:45 10:00 10:15 10:30 10:45 11:00a"_s))
        << one.toStdString();
    // The service has to end by closing time: 17:30 plus 30 minutes is exactly 18:00.
    EXPECT_TRUE(one.endsWith(u"17:15a 17:30a"_s));
    // The next one takes what the first can't; a moment that is just now still counts.
    const QString two = texts(freeSlotsForDay(half, people({u"a"_s, u"b"_s}), room, at(10)));
    EXPECT_TRUE(two.startsWith(u"10:00b 10:15b 10:30b 10:45b 11:00a"_s)) << two.toStdString();
    // Who doesn't come leaves the time free.
    const std::vector gone{busy(u"a"_s, at(10), at(11), AppointmentState::noShow)};
    EXPECT_TRUE(texts(freeSlotsForDay(half, people({u"a"_s}), gone, at(10))).startsWith(u"10:00a"_s));
    // Who is still at work takes longer than was booked, and nobody comes within the quarter.
    const std::vector atWork{busy(u"a"_s, at(9), at(10), AppointmentState::inService)};
    EXPECT_TRUE(
        texts(freeSlotsForDay(half, people({u"a"_s}), atWork, at(10, 14))).startsWith(u"10:15 10:30a"_s));
    SlotWish late = half;
    // Starts are counted in quarters from the opening minute, not from the full hour: 23:10, then
    // 23:25. The next, 23:40, would run past midnight.
    late.hours = {23 * 60 + 10, 1440};
    EXPECT_EQ(texts(freeSlotsForDay(late, people({u"a"_s}), {}, at(0))), u"23:10a 23:25a");
    late.services = {service(0)};
    EXPECT_TRUE(freeSlotsForDay(late, people({u"a"_s}), {}, at(0)).empty());
}

// Steps the clock from midnight to 14 minutes past the chosen hour, for each hour and each state
// of the appointment before it. b is free as well, so a rule that wrongly held a back would show
// up as b. The last hour is 17 because a 60-minute service must end by 18:00.
TEST(BookingRules, AnHourThatFollowsAnotherIsFreeAtEveryMinuteBeforeIt) {
    using enum AppointmentState;
    std::vector<Product> products{service(60)};
    products.front().active = true;
    const ProductList list(products);
    WeeklyHours hours;
    hours.days.fill({9 * 60, 18 * 60});
    const auto resources = people({u"a"_s, u"b"_s});
    for (int hour = 10; hour <= 17; ++hour) {
        for (const AppointmentState state : {booked, arrived, inService}) {
            const std::vector before{busy(u"a"_s, at(hour - 1), at(hour), state)};
            // Whoever was promised it keeps it for a quarter, though their name is still being typed.
            for (Instant time = at(0); time < at(hour, 15); time += 1min) {
                const AppointmentDraft draft{.name = u"Болд"_s, .serviceIds = {u"cut"_s}, .start = at(hour)};
                const DraftFacts facts(draft, {resources, hours, list, before, {}, time});
                ASSERT_EQ(facts.resourceId, u"a") << hour << " o'clock, " << wireText(state).toStdString()
                                                  << ", at " << clockText(time).toStdString();
            }
        }
    }
    // Cuts of odd lengths: the guest still pays when somebody asks for the next hour.
    for (const auto& [end, next] : {std::pair(35, 45), std::pair(50, 60), std::pair(59, 60)}) {
        const std::vector before{busy(u"a"_s, at(10), at(10, end), inService)};
        // Closing at 11:25 makes 11:00 the last start that a 25-minute service fits.
        const SlotWish wish{.day = monday, .hours = {9 * 60, 11 * 60 + 25}, .services = {service(25)}};
        for (Instant time = at(10); time <= at(10, next); time += 1min) {
            const QString all = texts(freeSlotsForDay(wish, people({u"a"_s}), before, time));
            // The letter is part of the search because a taken time is listed too, only without
            // one.
            EXPECT_TRUE(all.contains(clockText(at(10, next)) + u'a'))
                << "until 10:" << end << ", at " << clockText(time).toStdString() << ": "
                << all.toStdString();
        }
    }
    // Booked until 18:30, still at work at 18:44.
    const SlotWish quarter{.day = monday, .hours = {9 * 60, 20 * 60}, .services = {service(15)}};
    const std::vector late{busy(u"a"_s, at(17, 30), at(18, 30), inService)};
    // The first start after the booked end, here 18:30 itself, stays free until it has passed.
    // From 18:31 on, with the guest still in the chair, the next start to come has nobody and the
    // one after it is free: at 18:46 that is 19:00 and 19:15.
    const std::vector<std::pair<Instant, QString>> cases{{at(18, 29), u"18:30a 18:45a 19:00a"_s},
                                                         {at(18, 30), u"18:30a 18:45a 19:00a"_s},
                                                         {at(18, 31), u"18:45 19:00a 19:15a"_s},
                                                         {at(18, 44), u"18:45 19:00a 19:15a"_s},
                                                         {at(18, 46), u"19:00 19:15a 19:30a"_s}};
    for (const auto& [time, offered] : cases) {
        const QString all = texts(freeSlotsForDay(quarter, people({u"a"_s}), late, time));
        EXPECT_TRUE(all.startsWith(offered)) << clockText(time).toStdString() << ": " << all.toStdString();
    }
}

// Four quarter starts fall into two half hours. 09:00 is taken, so the first bucket points to
// 09:15; 09:30 and 09:45 are both taken, so the second bucket remains but holds no slot.
TEST(BookingRules, HalfHoursShowTheirFirstFreeStart) {
    const SlotWish quarter{.day = monday, .hours = {9 * 60, 10 * 60}, .services = {service(15)}};
    const auto buckets = slotBuckets(freeSlotsForDay(
        quarter, people({u"a"_s}), {busy(u"a"_s, at(9), at(9, 15)), busy(u"a"_s, at(9, 30), at(10))}, at(0)));
    ASSERT_EQ(buckets.size(), 2u);
    EXPECT_EQ(buckets[0].slot->start, at(9, 15));
    EXPECT_EQ(buckets[1], (SlotBucket{at(9, 30), {}}));
    EXPECT_EQ(buckets[0].part(), DayPart::morning);
}

/// "0/2+1": lane, lanes, and how many more it fills.
QString lanesOf(const std::vector<std::pair<int, int>>& minutes) {
    std::vector<Appointment> appointments;
    for (const auto& [from, to] : minutes)
        appointments.push_back(busy({}, at(0, from), at(0, to)));
    QStringList texts;
    for (const LanePlacement& place : layoutOverlapLanes(appointments))
        texts << u"%1/%2+%3"_s.arg(place.lane).arg(place.lanes).arg(place.span - 1);
    return texts.join(u' ');
}

TEST(BookingRules, AppointmentsAtOneTimeShareTheWidth) {
    const auto hour = [](double hours) { return int(hours * 60); };
    // The third starts when the first ends and takes over its lane, but the second still runs
    // beside it, so the group stays two lanes wide. Appointments that merely touch, as in the next
    // check, form separate groups of full width.
    EXPECT_EQ(lanesOf({{600, 660}, {630, 690}, {660, 720}}), u"0/2+0 1/2+0 0/2+0");
    EXPECT_EQ(lanesOf({{600, 630}, {630, 660}}), u"0/1+0 0/1+0");
    // The last one, 11:30 to 12:00, goes back to lane 0. The second ended at 11:00, so it also
    // spreads over lane 1, but lane 2 is occupied until 13:00 and stops it there.
    EXPECT_EQ(lanesOf({{hour(9), hour(10)}, {hour(9.5), hour(11)}, {580, hour(13)}, {hour(11.5), hour(12)}}),
              u"0/3+0 1/3+0 2/3+0 0/3+1");
}

TEST(BookingRules, TheCalendarShowsWhatStandsOutsideTheHours) {
    const DayHours open{10 * 60, 18 * 60};
    // With no hours and no appointments the range falls back to 9 to 18. Otherwise it widens to
    // whole hours: 08:30 pulls the start to 8, an end at 01:00 the next day is cut at 24, and
    // closing at 10:30 rounds up to 11.
    EXPECT_EQ(bookingHourRange({}, {}, monday), (HourRange{9, 18}));
    EXPECT_EQ(bookingHourRange(open, {busy({}, at(8, 30), at(9, 15))}, monday), (HourRange{8, 18}));
    EXPECT_EQ(bookingHourRange(open, {busy({}, at(17), at(25))}, monday), (HourRange{10, 24}));
    EXPECT_EQ(bookingHourRange({600, 630}, {}, monday), (HourRange{10, 11}));
    EXPECT_EQ(blockGeometry(monday, busy({}, at(10), at(10, 5)), {9, 18}).height, 16);
    EXPECT_EQ(slotTimeAt(monday, 9, 37), at(9, 45));
    const std::vector ofDay{busy({}, at(10), at(11)), busy({}, at(12), at(13), AppointmentState::noShow)};
    // Only the booked hour counts against the eight open ones; the no-show adds nothing. An eighth
    // is exact in binary, so plain equality works here.
    EXPECT_EQ(columnLoad(ofDay, open, monday).share(), 1 / 8.0);
}

TEST(BookingRules, WhoHasLeftShowsAsLongAsSomebodyIsBooked) {
    std::vector<BookingResource> resources = people({u"here"_s, u"left"_s});
    resources[1].active = false;
    const std::vector<Appointment> booked{busy(u"left"_s, at(10), at(11))};
    const auto shown = [&](QDate day) {
        QStringList ids;
        for (const BookingResource& each : boardFacts({.day = day}, resources, {}, booked).shown)
            ids << each.id;
        return ids.join(u' ');
    };
    EXPECT_EQ(shown(monday), u"here left");
    EXPECT_EQ(shown(monday.addDays(1)), u"here");
    // Somebody inactive gets into shown because of the appointment, but not into resources, even
    // on the same day.
    EXPECT_EQ(boardFacts({.day = monday}, resources, {}, booked).resources.size(), 1u);
}

// Tenths are rounded and a trailing zero is dropped: 45 minutes is 0.75, shown as 0.8, and 177 is
// 2.95, shown as 3. A full day stays 24 hours.
TEST(BookingRules, Durations) {
    const std::vector<std::tuple<int, QString, QString>> cases{
        {0, u"0 мин"_s, u"0"_s},         {45, u"45 мин"_s, u"0.8"_s},    {60, u"1 ц"_s, u"1"_s},
        {90, u"1 ц 30 мин"_s, u"1.5"_s}, {177, u"2 ц 57 мин"_s, u"3"_s}, {1440, u"24 ц"_s, u"24"_s}};
    for (const auto& [minutes, length, tenths] : cases) {
        EXPECT_EQ(formatDurationMinutes(minutes), length);
        EXPECT_EQ(formatHoursTenths(minutes), tenths);
    }
}

// Only one lack is reported at a time, in the order name, service, time, deposit, so each step
// fills in one thing to uncover the next.
TEST(BookingRules, ADraftSaysWhatItLacks) {
    std::vector<Product> products{service(60, 12'345)};
    products.push_back(service(0));
    products.back().id = u"endless"_s;
    products.back().active = products.front().active = true;
    const ProductList list(products);
    WeeklyHours hours;
    hours.days.fill({9 * 60, 18 * 60});
    const auto resources = people({u"a"_s, u"b"_s});
    const std::vector<Appointment> none;
    std::vector<FoundMember> found;
    Instant time = at(8);
    // Builds the facts afresh on each call from the current values of time and found, so changing
    // either one takes effect at the next check.
    const auto facts = [&](const AppointmentDraft& draft) {
        return DraftFacts(draft, {resources, hours, list, none, found, time});
    };
    AppointmentDraft draft;
    EXPECT_EQ(facts(draft).missing, u"Нэр оруулна уу");
    draft.name = u"Болд"_s;
    // What takes no time can't be booked, wherever the draft has it from.
    draft.serviceIds = {u"endless"_s};
    EXPECT_EQ(facts(draft).missing, u"Үйлчилгээ сонгоно уу");
    draft.serviceIds << u"cut"_s;
    EXPECT_EQ(facts(draft).missing, u"Цаг сонгоно уу");
    EXPECT_EQ(facts(draft).deposit, Tugriks()) << "nobody has said how it was paid";
    draft.depositMethod = DepositMethod::cash;
    // With no amount typed the deposit is a fifth of the price: 12,345 / 5 = 2,469. The service
    // without a length is still in the draft but adds nothing.
    EXPECT_EQ(facts(draft).deposit, Tugriks(2469));
    draft.start = at(10);
    EXPECT_EQ(facts(draft).missing, QString());
    EXPECT_EQ(facts(draft).resourceId, u"a");
    // A minute passes while a name is typed.
    time = at(10, 1);
    EXPECT_EQ(facts(draft).request(draft).startsAt, at(10));
    time = at(10, 15);
    EXPECT_EQ(facts(draft).missing, u"Цаг сонгоно уу");
    // The clock goes back before the deposit checks, since the passed start would otherwise be
    // reported first. A deposit equal to the whole price is still accepted.
    time = at(8);
    draft.deposit = Tugriks(50'000);
    EXPECT_EQ(facts(draft).missing, u"Урьдчилгаа үнээс их");
    draft.deposit = Tugriks(12'345);
    EXPECT_EQ(facts(draft).missing, QString());
    // The typed amount stays in the draft, yet without a method the request carries no deposit
    // method.
    draft.depositMethod.reset();
    EXPECT_FALSE(facts(draft).request(draft).depositMethod);
    // Of two with the same number somebody has to say who it is.
    found = {{.id = u"m1"_s, .name = u"Сараа"_s}};
    // A single match replaces the typed name. With two matches the typed name stands until
    // customerId picks one.
    EXPECT_EQ(facts(draft).customerName, u"Сараа");
    found.push_back({.id = u"m2"_s, .name = u"Туяа"_s});
    EXPECT_EQ(facts(draft).customerName, u"Болд");
    draft.customerId = u"m2"_s;
    EXPECT_EQ(facts(draft).request(draft).customerId, u"m2");
}

TEST(BookingRules, ThePriceByPhoneIsTheOneAtTheTill) {
    std::vector<Product> products{service(60, 20'000)};
    products.front().active = true;
    products.front().taxCategoryIds = {u"vat"_s};
    const ProductList list(products);
    AppointmentDraft draft{.name = u"Болд"_s, .serviceIds = {u"cut"_s}};
    draft.depositMethod = DepositMethod::cash;
    const PriceRules onTop{.taxMode = TaxPriceMode::added,
                           .taxes = {{.id = u"vat"_s, .code = u"VAT"_s, .rate = BasisPoints(1000)}}};
    const DraftFacts facts(draft, {{}, {}, list, {}, {}, at(8), onTop});
    // The tax of 1000 basis points, 10%, is added first: 20,000 becomes 22,000. The suggested
    // deposit is a fifth of that total, not of the untaxed price.
    EXPECT_EQ(facts.price, Tugriks(22'000));
    EXPECT_EQ(facts.deposit, Tugriks(4400));
}

TEST(BookingRules, WhoChangesTheHourMayKeepAPartOfIt) {
    std::vector<Product> products{service(60, 12'345)};
    products.front().active = true;
    const ProductList list(products);
    WeeklyHours hours;
    hours.days.fill({9 * 60, 18 * 60});
    const auto resources = people({u"a"_s});
    const std::vector<Appointment> booked{
        {.id = u"old"_s, .resourceId = u"a"_s, .startsAt = at(10), .endsAt = at(11)}};
    AppointmentDraft draft{.name = u"Болд"_s, .serviceIds = {u"cut"_s}, .start = at(10, 30)};
    const auto missing = [&] {
        return DraftFacts(draft, {resources, hours, list, booked, {}, at(8)}).missing;
    };
    EXPECT_EQ(missing(), u"Цаг сонгоно уу");
    // The new hour, 10:30 to 11:30, overlaps the old one by half an hour. Naming the old
    // appointment as the one being moved keeps it from blocking its own replacement.
    draft.moves = u"old"_s;
    EXPECT_EQ(missing(), QString());
}

TEST(BookingRules, WhoMayTakeIt) {
    auto resources = people({u"a"_s, u"b"_s, u"c"_s});
    // A list of services limits a to those in it, while the empty list of c allows any. With b
    // inactive, only c is left for a cut.
    resources[0].serviceIds = {u"other"_s};
    resources[1].active = false;
    SlotWish wish{.services = {service(30)}};
    ASSERT_EQ(bookingCandidates(wish, resources).size(), 1u);
    EXPECT_EQ(bookingCandidates(wish, resources).front().id, u"c");
    EXPECT_TRUE(serviceOfferable(service(30), wish, resources));
    EXPECT_FALSE(serviceOfferable(service(0), wish, resources));
    wish.resourceId = u"a"_s;
    // Asking for a by name returns a even though the cut isn't on its list, so serviceOfferable
    // has to be asked as well before the service is shown as possible.
    EXPECT_EQ(bookingCandidates(wish, resources).front().id, u"a");
    EXPECT_FALSE(serviceOfferable(service(30), wish, resources));
}

TEST(BookingRules, WhatTheServerLearnsComesBack) {
    BookingRequest request{.id = u"a1"_s,
                           .branchId = u"b"_s,
                           .resourceId = u"r"_s,
                           .customerName = u"Болд"_s,
                           .startsAt = at(10),
                           .services = {{u"cut"_s, 30}, {u"wash"_s, 45}},
                           .deposit = Tugriks(5000)};
    Json payload = appointmentBookPayload(request);
    // Optional fields are left out entirely when unset. The deposit is missing although an amount
    // is set, because it is only sent along with a method.
    for (const char* key : {"customer_id", "customer_phone", "note", "deposit", "staff_id"})
        EXPECT_FALSE(payload.contains(key)) << key;
    // The end isn't part of the request; it follows from the lengths of the services: 10:00 plus
    // 30 and 45 minutes.
    EXPECT_EQ(appointmentFromBookPayload(payload)->endsAt, at(11, 15));
    request.depositMethod = DepositMethod::card;
    payload = appointmentBookPayload(request);
    EXPECT_EQ(payload["deposit"]["method"], "card");
    // Building the appointment from the payload and directly from the request has to give the same
    // result, so a field added to one path must be added to the other.
    EXPECT_EQ(appointmentFromBookPayload(payload), appointmentFromRequest(request));
    // A service without a product id is skipped and the rest is kept, whereas a missing start
    // makes the whole payload unusable.
    payload["services"][0].erase("product_id");
    EXPECT_EQ(appointmentFromBookPayload(payload)->services.size(), 1u);
    payload.erase("starts_at");
    EXPECT_FALSE(appointmentFromBookPayload(payload));
}

TEST(VisitLines, WeighedGoodsCostWhatTheyWeigh) {
    const Product apples{.id = u"apples"_s, .unit = ItemUnit::kilogram};
    VisitLines lines;
    // Weighing the same goods twice adds to the existing line instead of starting a second one:
    // 300 + 200 = 500 thousandths of a kilogram.
    addToVisit(lines, apples, {}, Thousandths(300));
    addToVisit(lines, apples, {}, Thousandths(200));
    ASSERT_EQ(lines.size(), 1u);
    const auto ordered = [&] { return visitOrderOf(u"visit"_s, {{lines[0], apples}}, {}).lines.front(); };
    EXPECT_EQ(ordered().quantity, Thousandths(500));
    EXPECT_EQ(ordered().weighing, Weighing::done);
    lines[0].weight.reset();
    EXPECT_EQ(ordered().weighing, Weighing::first) << "the payment asks";
}

// The line names the resource, and the staff member to credit is looked up through it when the
// order is built. Once the resource is inactive the order names nobody, though the line itself
// hasn't changed.
TEST(VisitLines, CreditWhoStillTakesAppointments) {
    const VisitLine cut{.productId = u"cut"_s, .resourceId = u"bold"_s};
    std::vector<BookingResource> resources{{.id = u"bold"_s, .staffId = u"staff"_s}};
    const auto credited = [&] {
        return visitOrderOf(u"visit"_s, {{cut, service(30)}}, resources).lines.front().staffId;
    };
    EXPECT_EQ(credited(), u"staff");
    resources.front().active = false;
    EXPECT_EQ(credited(), std::nullopt) << "as the visit shows";
}

}  // namespace
}  // namespace zeq
