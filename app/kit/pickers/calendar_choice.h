#pragma once

#include <vector>

#include "app/core/date_range.h"

namespace zeq {

/// What is chosen in a calendar panel: a day, or a range in two taps.
struct CalendarChoice {
    bool isRange = false;
    DayBounds bounds = {};
    QDate start;
    /// None: the range waits for its second tap.
    std::optional<QDate> end = {};

    void tap(QDate day);
    /// A range that waits is one day.
    DateRange range() const { return {start, end.value_or(start)}; }
    /// False: an end is a day that can't be tapped, such as the one that the panel opened on.
    bool isAllowed() const { return bounds.allow(start) && bounds.allow(range().end); }
    QString caption() const;
};

struct QuickRange {
    QString text;
    DateRange range;
};
/// "Өнөөдөр" and the like, those that lie within the bounds.
std::vector<QuickRange> quickDateRanges(QDate today, const CalendarChoice& choice);

}  // namespace zeq
