/*
 * Turns ranges of days into moments and text, and limits how far a calendar turns.
 */
#include "app/core/date_range.h"

#include "app/core/literals.h"

namespace zeq {

std::pair<Instant, Instant> momentsOf(const std::optional<DateRange>& days) {
    if (!days) return {Instant(), startOfDay(QDate(9999, 1, 1))};
    // The next day's beginning is the end, so the last day counts in full.
    return {startOfDay(days->start), startOfDay(days->end.addDays(1))};
}

bool DayBounds::allowTurn(QDate month, int step) const {
    // Months are compared by their first days: with 15 December as the first day, December itself
    // can still be reached.
    if (step < 0 && first) return month >= firstOfMonth(*first);
    if (step > 0 && last) return month <= firstOfMonth(*last);
    return true;
}

QDate firstOfMonth(QDate day) {
    return {day.year(), day.month(), 1};
}

QString formatDateRange(const DateRange& range) {
    const QString start = formatSlashDate(range.start);
    return range.start == range.end ? start : start + u" – "_s + formatSlashDate(range.end);
}

}  // namespace zeq
