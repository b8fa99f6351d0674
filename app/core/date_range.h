#pragma once

#include <QDate>
#include <QString>
#include <optional>
#include <utility>

#include "app/core/clock.h"
#include "app/core/day_text.h"

namespace zeq {

/// Days from the first to the last, both counted. The end is never before the start.
struct DateRange {
    QDate start;
    QDate end;
    bool operator==(const DateRange&) const = default;
};

/// From the first day's beginning up to, and without, the last one's end. None: of all days.
std::pair<Instant, Instant> momentsOf(const std::optional<DateRange>& days);

/// Which days may be chosen; none: without an end on that side.
struct DayBounds {
    std::optional<QDate> first = {};
    std::optional<QDate> last = {};

    bool allow(QDate day) const { return (!first || day >= *first) && (!last || day <= *last); }
    /// Whether the calendar may turn one month back (-1) or on (1) to this one.
    bool allowTurn(QDate month, int step) const;
    bool operator==(const DayBounds&) const = default;
};

QDate firstOfMonth(QDate day);

/// "2026/12/01 – 2026/12/31", or the day when it is one.
QString formatDateRange(const DateRange& range);

}  // namespace zeq
