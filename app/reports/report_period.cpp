/*
 * Names the preset periods and turns a choice into first and last day, both included; a preset
 * takes precedence over a chosen range.
 */
#include "app/reports/report_period.h"

namespace zeq {

template <>
std::span<const Name<ReportPeriod>> namesOf<ReportPeriod>() {
    static constexpr Name<ReportPeriod> names[] = {{ReportPeriod::today, u"today", u"Өнөөдөр"},
                                                   {ReportPeriod::yesterday, u"yesterday", u"Өчигдөр"},
                                                   {ReportPeriod::last7Days, u"last7Days", u"7 хоног"},
                                                   {ReportPeriod::last30Days, u"last30Days", u"30 хоног"}};
    return names;
}

DateRange ReportPeriodChoice::days(QDate today) const {
    if (!preset) return range;
    switch (*preset) {
        case ReportPeriod::yesterday:
            return {today.addDays(-1), today.addDays(-1)};
        // Today counts as one of the seven, hence 6 days back: on the 10th this is the 4th to the
        // 10th. The 30 days below work alike.
        case ReportPeriod::last7Days:
            return {today.addDays(-6), today};
        case ReportPeriod::last30Days:
            return {today.addDays(-29), today};
        case ReportPeriod::today:
            break;
    }
    return {today, today};
}

}  // namespace zeq
