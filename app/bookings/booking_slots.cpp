/*
 * Finds the times of a day at which the wished services can begin, and who could take them.
 * bookingCandidates narrows the resources, freeSlotsForDay steps through the opening hours and
 * asks isFree about each candidate, and slotBuckets folds the result into half hours. Starts that
 * are taken stay in the result with an empty resourceId, so the steps after it can tell them from
 * times that aren't offered at all.
 */
#include "app/bookings/booking_slots.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int slotStep = 15;
constexpr auto quarter = 15min;

bool isFree(const QString& resourceId, Instant from, Instant to, const std::vector<Appointment>& appointments,
            Instant now) {
    // With a service booked until 10:00 and still going on at 10:05, a start at 10:15 is blocked,
    // as 10:15 is before 10:20, while 10:30 stays free.
    return std::ranges::none_of(appointments, [&](const Appointment& other) {
        // The hour that follows is free until it begins. From the next quarter on, whoever is still at work
        // takes longer than was booked.
        const bool isOverTime = other.state == AppointmentState::inService &&
                                other.endsAt + quarter <= from && from < now + quarter;
        return other.resourceId == resourceId && takesTime(other.state) &&
               (other.overlaps(from, to) || isOverTime);
    });
}

}  // namespace

template <>
std::span<const Name<DayPart>> namesOf<DayPart>() {
    static constexpr Name<DayPart> names[] = {{DayPart::morning, u"morning", u"Өглөө"},
                                              {DayPart::midday, u"midday", u"Өдөр"},
                                              {DayPart::evening, u"evening", u"Орой"}};
    return names;
}

int SlotWish::minutes() const {
    int sum = 0;
    for (const Product& service : services)
        sum += int(service.durationMinutes.value_or(0));
    return sum;
}

std::vector<BookingResource> bookingCandidates(const SlotWish& wish,
                                               const std::vector<BookingResource>& resources) {
    std::vector<BookingResource> able;
    for (const BookingResource& resource : resources) {
        if (!resource.active) continue;
        // A resource asked for by id is returned alone, without checking its services. If it is
        // inactive it is passed over and the others are offered.
        if (resource.id == wish.resourceId) return {resource};
        const bool doesAll = std::ranges::all_of(
            wish.services, [&](const Product& service) { return resource.doesService(service.id); });
        if (doesAll) able.push_back(resource);
    }
    return able;
}

bool serviceOfferable(const Product& service, const SlotWish& wish,
                      const std::vector<BookingResource>& resources) {
    if (!service.durationMinutes || *service.durationMinutes <= 0) return false;
    SlotWish alone = wish;
    alone.services = {service};
    // Asks about the service again because a resource chosen by id comes back unchecked.
    return std::ranges::any_of(bookingCandidates(alone, resources), [&](const BookingResource& resource) {
        return resource.doesService(service.id);
    });
}

std::vector<BookingSlot> freeSlotsForDay(const SlotWish& wish, const std::vector<BookingResource>& candidates,
                                         const std::vector<Appointment>& appointments, Instant now) {
    const int length = wish.minutes();
    if (!wish.hours.isOpen() || length <= 0 || candidates.empty()) return {};
    std::vector<BookingSlot> offered;
    // The last start must still end by closing time: open from 10:00 to 12:00, 90 minutes can
    // begin at 10:00, 10:15 or 10:30.
    for (int minute = *wish.hours.opens; minute + length <= *wish.hours.closes; minute += slotStep) {
        const Instant start = startOfDay(wish.day) + std::chrono::minutes(minute);
        if (start < now) continue;
        const Instant end = start + std::chrono::minutes(length);
        // The first free candidate gets the slot, so the order of candidates decides.
        const auto free = std::ranges::find_if(candidates, [&](const BookingResource& candidate) {
            return isFree(candidate.id, start, end, appointments, now);
        });
        offered.push_back({start, free == candidates.end() ? QString() : free->id});
    }
    return offered;
}

DayPart SlotBucket::part() const {
    const int hour = minuteOfDay(halfHour) / 60;
    return hour < 12 ? DayPart::morning : hour < 17 ? DayPart::midday : DayPart::evening;
}

Instant halfHourFloor(Instant moment) {
    // 10:47 becomes 10:30. It counts from the epoch, which fits local clocks whose offset is a
    // multiple of half an hour.
    return std::chrono::floor<std::chrono::duration<qint64, std::ratio<1800>>>(moment);
}

std::vector<SlotBucket> slotBuckets(const std::vector<BookingSlot>& offered) {
    std::vector<SlotBucket> buckets;
    for (const BookingSlot& slot : offered) {
        const Instant halfHour = halfHourFloor(slot.start);
        // Compares with the last bucket only, so the slots must come in ascending order, as
        // freeSlotsForDay gives them.
        if (buckets.empty() || buckets.back().halfHour != halfHour) buckets.push_back({halfHour, {}});
        // The first free slot stands for the half hour: with 10:00 taken and 10:15 free it is
        // 10:15. With both taken the bucket remains without a slot.
        if (!buckets.back().slot && !slot.resourceId.isEmpty()) buckets.back().slot = slot;
    }
    return buckets;
}

}  // namespace zeq
