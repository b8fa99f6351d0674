#pragma once

#include <optional>

#include "app/core/date_range.h"
#include "app/core/names.h"

namespace zeq {

enum class ReportPeriod { today, yesterday, last7Days, last30Days };
template <>
std::span<const Name<ReportPeriod>> namesOf<ReportPeriod>();

/// The days that a report tells of: a period that moves on with the calendar, or days that somebody chose.
struct ReportPeriodChoice {
    std::optional<ReportPeriod> preset = ReportPeriod::today;
    DateRange range = {};

    DateRange days(QDate today) const;
    bool operator==(const ReportPeriodChoice&) const = default;
};

}  // namespace zeq
