/*
 * Turns taps on days into a day or a range, writes the choice as text, and offers ready-made
 * ranges around today that the bounds permit.
 */
#include "app/kit/pickers/calendar_choice.h"

#include "app/core/literals.h"

namespace zeq {

void CalendarChoice::tap(QDate day) {
    if (!isRange) {
        start = day;
        end = day;
    } else if (end) {
        // A complete range starts anew. Tapping 10, then 5, then 12 gives 10 and waiting, 5 to 10,
        // then 12 and waiting.
        start = day;
        end.reset();
    } else if (day < start) {
        end = start;
        start = day;
    } else {
        end = day;
    }
}

QString CalendarChoice::caption() const {
    if (!isRange) return formatSlashDate(start);
    return formatSlashDate(start) + u" – "_s + (end ? formatSlashDate(*end) : u"…"_s);
}

std::vector<QuickRange> quickDateRanges(QDate today, const CalendarChoice& choice) {
    const QDate first = firstOfMonth(today);
    const QDate yesterday = today.addDays(-1);
    std::vector<QuickRange> ranges{{u"Өнөөдөр"_s, {today, today}}};
    if (choice.isRange) {
        // Both ends count, so six days back makes seven.
        ranges.push_back({u"7 хоног"_s, {today.addDays(-6), today}});
        ranges.push_back({u"Энэ сар"_s, {first, today}});
    } else {
        ranges.push_back({u"Өчигдөр"_s, {yesterday, yesterday}});
        ranges.push_back({u"Сарын 1"_s, {first, first}});
    }
    // One end outside the bounds is enough to drop a range; the list may end up empty.
    std::erase_if(ranges, [&](const QuickRange& quick) {
        return !choice.bounds.allow(quick.range.start) || !choice.bounds.allow(quick.range.end);
    });
    return ranges;
}

}  // namespace zeq
