/*
 * Turns moments and opening hours into the geometry of a day's calendar and back: minutes since
 * the start of the day become offsets at `hourHeight` units an hour, and a height becomes a
 * quarter of an hour. The hour range is worked out first, and its first hour is the origin that
 * blocks and slot times have to share. Overlapping appointments are sorted by start and gathered
 * in groups, so that lanes are counted for each chain of overlaps and not for the whole day.
 */
#include "app/bookings/grid_layout.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int wholeDay = 24 * 60;

// Past midnight an appointment counts up to the edge of the day only: 23:00 to 01:00 is 1380 to
// 1440 here, and 0 to 60 on the next day.
int clampedMinutes(QDate day, Instant moment) {
    return std::clamp(minutesIntoDay(day, moment), 0, wholeDay);
}

/// Appointments that overlap in a chain.
class LaneGroup {
  public:
    bool ends(Instant start) const { return !placed_.empty() && start >= end_; }

    void add(Appointment appointment) {
        // Only the last end in each lane is compared, which suffices because appointments are
        // added in order of their start. A lane that ends just when this one starts is free.
        const auto free =
            std::ranges::find_if(laneEnds_, [&](Instant laneEnd) { return laneEnd <= appointment.startsAt; });
        // The index is taken before `push_back`, which makes the iterator invalid.
        const int lane = int(free - laneEnds_.begin());
        if (free == laneEnds_.end())
            laneEnds_.push_back(appointment.endsAt);
        else
            *free = appointment.endsAt;
        // After `close` the old end is still here, so the first appointment of a group replaces
        // it. Later ones can't shorten it: a long appointment may outlast them.
        end_ = placed_.empty() ? appointment.endsAt : std::max(end_, appointment.endsAt);
        placed_.push_back({std::move(appointment), lane});
    }

    void close(std::vector<LanePlacement>& all) {
        const int lanes = int(laneEnds_.size());
        for (LanePlacement& placement : placed_) {
            placement.lanes = lanes;
            // It needs the whole group placed. With 9–12, 9–10, 9–10 and 10:30–11 the lanes are 0,
            // 1, 2 and 1; the last one finds lane 2 free beside it and spans 2 of the 3.
            while (placement.lane + placement.span < lanes &&
                   isFree(placement, placement.lane + placement.span))
                ++placement.span;
        }
        std::ranges::move(placed_, std::back_inserter(all));
        placed_.clear();
        laneEnds_.clear();
    }

  private:
    bool isFree(const LanePlacement& placement, int lane) const {
        const Appointment& own = placement.appointment;
        return std::ranges::none_of(placed_, [&](const LanePlacement& other) {
            return other.lane == lane && other.appointment.overlaps(own.startsAt, own.endsAt);
        });
    }

    std::vector<LanePlacement> placed_;
    std::vector<Instant> laneEnds_;
    Instant end_;
};

}  // namespace

int minutesIntoDay(QDate day, Instant moment) {
    return int((moment - startOfDay(day)) / 1min);
}

double gridOffset(QDate day, Instant moment, int firstHour) {
    return (minutesIntoDay(day, moment) - firstHour * 60) / 60.0 * hourHeight;
}

HourRange bookingHourRange(const DayHours& hours, const std::vector<Appointment>& ofDay, QDate day) {
    // A closed day starts with the bounds reversed, so that the first appointment sets both. If
    // there is none they stay reversed, and the default range is returned.
    int earliest = hours.isOpen() ? *hours.opens : wholeDay;
    int latest = hours.isOpen() ? *hours.closes : 0;
    for (const Appointment& appointment : ofDay) {
        earliest = std::min(earliest, clampedMinutes(day, appointment.startsAt));
        latest = std::max(latest, clampedMinutes(day, appointment.endsAt));
    }
    if (earliest >= latest) return {};
    const int first = earliest / 60;
    // The start is rounded down and the end up to whole hours: 9:30 to 18:10 becomes 9 to 19.
    return {first, std::clamp((latest + 59) / 60, first + 1, 24)};
}

HourRange weekHourRange(const WeeklyHours& hours, const std::vector<Appointment>& appointments,
                        const std::vector<QDate>& days) {
    std::optional<HourRange> whole;
    for (const QDate day : days) {
        const auto ofDay = bookingsOnDay(appointments, day);
        // A closed day without appointments would bring the default 9 to 18 along and widen a week
        // that is open from 10 to 16.
        if (ofDay.empty() && !hours.forDay(day).isOpen()) continue;
        const HourRange range = bookingHourRange(hours.forDay(day), ofDay, day);
        if (!whole) whole = range;
        whole = HourRange{std::min(whole->first, range.first), std::max(whole->last, range.last)};
    }
    return whole.value_or(HourRange());
}

BlockSpan blockGeometry(QDate day, const Appointment& appointment, HourRange range) {
    const auto place = [&](Instant moment) {
        return std::clamp(gridOffset(day, moment, range.first), 0.0, range.height());
    };
    const double top = place(appointment.startsAt);
    // Two units stay free above and below: with a range from 9, an hour at 10:00 lies at 50 and is
    // 44 high. A quarter of an hour would be 8 high and gets the least height, 16.
    return {top + 2, std::max(place(appointment.endsAt) - top - 4, 16.0)};
}

Instant slotTimeAt(QDate day, int firstHour, double height) {
    // Rounded down to the quarter: height 100 in a calendar from 9 is minute 665, which gives
    // 11:00.
    const int minutes = int(height / hourHeight * 60) + firstHour * 60;
    return startOfDay(day) + std::chrono::minutes(minutes - minutes % 15);
}

double ColumnLoad::share() const {
    // A closed day has no minutes to divide by, and one booked beyond its hours counts as full.
    return open < 1 ? 0 : std::clamp(double(booked) / open, 0.0, 1.0);
}

ColumnLoad columnLoad(const std::vector<Appointment>& ofColumn, const DayHours& hours, QDate day) {
    ColumnLoad load{.open = hours.isOpen() ? *hours.closes - *hours.opens : 0};
    for (const Appointment& appointment : ofColumn) {
        // This goes by the order of the enum: whatever stands from `noShow` on takes no time.
        // Appointments that overlap are each counted in full.
        if (appointment.state >= AppointmentState::noShow) continue;
        load.booked +=
            std::max(clampedMinutes(day, appointment.endsAt) - clampedMinutes(day, appointment.startsAt), 0);
    }
    return load;
}

QString columnInitials(const BookingResource& resource) {
    const QString name = resource.name.trimmed();
    if (name.isEmpty()) return u"?"_s;
    qsizetype digits = name.size();
    while (digits > 0 && name[digits - 1].isDigit())
        --digits;
    if (resource.kind == ResourceKind::room && digits < name.size()) return name.mid(digits);
    // A character outside the basic plane takes two units, and half of it would be unreadable.
    return name.left(name[0].isHighSurrogate() ? 2 : 1).toUpper();
}

std::vector<LanePlacement> layoutOverlapLanes(std::vector<Appointment> ofDay) {
    // Stable, so that appointments with the same start keep their given order, and with it their
    // lanes.
    std::ranges::stable_sort(ofDay, {}, &Appointment::startsAt);
    std::vector<LanePlacement> all;
    LaneGroup group;
    for (Appointment& appointment : ofDay) {
        if (group.ends(appointment.startsAt)) group.close(all);
        group.add(std::move(appointment));
    }
    // No later start is left to end the last group.
    group.close(all);
    return all;
}

}  // namespace zeq
