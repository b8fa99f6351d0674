#pragma once

#include <QDate>
#include <array>
#include <optional>

#include "app/core/error.h"
#include "app/database/database.h"
#include "app/server/module_api.h"

namespace zeq {

/// When a branch takes appointments on one weekday, in minutes since midnight; 1440 ends the day. A closed
/// day has neither.
struct DayHours {
    std::optional<int> opens;
    std::optional<int> closes;
    bool operator==(const DayHours&) const = default;

    bool isOpen() const { return opens && closes; }
};

/// Monday first.
struct WeeklyHours {
    std::array<DayHours, 7> days;
    bool operator==(const WeeklyHours&) const = default;

    const DayHours& forDay(QDate day) const { return days[size_t(day.dayOfWeek() - 1)]; }
    bool isClosed() const;
};

/// "9:05" and "24:00"; none for anything else.
std::optional<int> parseClockMinutes(const QString& text);
QString formatClockMinutes(int minutes);
/// Whether the day is closed, or opens before it closes.
bool isValidOpeningSpan(const DayHours& day);

/// A day that nobody has set is closed.
WeeklyHours readBookingHours(Database& database, const QString& branchId);
/// How the hours become the body of their write.
void tellBookingHours(Database& database, const ModuleApiClient& api);
/// Replaces the branch's hours, at once on this till and on the server with the operation queued in the same
/// commit. Nothing has changed after a refusal.
std::optional<Refusal> saveBookingHours(Database& database, const ModuleApiClient& api,
                                        const QString& branchId, const WeeklyHours& hours);

}  // namespace zeq
