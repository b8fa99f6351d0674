/*
 * Reads, checks and saves the weekly hours of a branch, and converts between clock texts and
 * minutes. A save checks all seven days before it builds anything, then hands the request and a
 * callback that stores the rows to the api together. The body of the request has the same form
 * whether it comes from the hours being saved or is read again from the stored rows.
 */
#include "app/bookings/opening_hours.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"

namespace zeq {

namespace {

constexpr int wholeDay = 24 * 60;

template <class To, class From>
std::optional<To> converted(const std::optional<From>& value) {
    return value ? std::optional(To(*value)) : std::nullopt;
}

// Closed days are listed, too, since the write replaces the whole week.
Json bodyOf(const WeeklyHours& hours) {
    Json days = Json::array();
    for (size_t weekday = 0; weekday < hours.days.size(); ++weekday) {
        const DayHours& day = hours.days[weekday];
        days.push_back({{"weekday", weekday}, {"opens_minute", day.opens}, {"closes_minute", day.closes}});
    }
    return {{"days", std::move(days)}};
}

}  // namespace

void tellBookingHours(Database& database, const ModuleApiClient& api) {
    // The lambda keeps a reference, so the database has to outlive its use by the api. The body is
    // read from the rows when it is asked for.
    api.bodies().tell(u"/booking/hours/*"_s, [&database](const QString& branchId) {
        return std::optional(RecordBody{bodyOf(readBookingHours(database, branchId))});
    });
}

bool WeeklyHours::isClosed() const {
    return std::ranges::none_of(days, &DayHours::isOpen);
}

std::optional<int> parseClockMinutes(const QString& text) {
    static const QRegularExpression form(u"([0-9]{1,2}):([0-9]{2})"_s);
    const QString time = text.trimmed();
    // Taken first, because the check for hours below 24 would turn it down.
    if (time == u"24:00"_s) return wholeDay;
    if (!matchesWhole(form, time)) return {};
    const int hours = time.section(u':', 0, 0).toInt(), minutes = time.section(u':', 1).toInt();
    return hours < 24 && minutes < 60 ? std::optional(hours * 60 + minutes) : std::nullopt;
}

QString formatClockMinutes(int minutes) {
    // 545 becomes "09:05" and 1440 "24:00", both of which `parseClockMinutes` reads back.
    return u"%1:%2"_s.arg(minutes / 60, 2, 10, QChar(u'0')).arg(minutes % 60, 2, 10, QChar(u'0'));
}

bool isValidOpeningSpan(const DayHours& day) {
    if (!day.opens && !day.closes) return true;
    // A day with only one of the two times fails at `isOpen`. Hours that run past midnight can't
    // be expressed, as the end has to be the greater number.
    return day.isOpen() && *day.opens >= 0 && *day.closes <= wholeDay && *day.opens < *day.closes;
}

WeeklyHours readBookingHours(Database& database, const QString& branchId) {
    WeeklyHours hours;
    // The first of two rows for one day counts.
    for (const auto& row :
         database.all<MirrorBranchHoursRow>("WHERE branch_id = ? ORDER BY rowid DESC", branchId)) {
        // Any other number would index outside the array.
        if (row.weekday < 0 || row.weekday > 6) continue;
        hours.days[size_t(row.weekday)] = {converted<int>(row.opensMinute), converted<int>(row.closesMinute)};
    }
    return hours;
}

std::optional<Refusal> saveBookingHours(Database& database, const ModuleApiClient& api,
                                        const QString& branchId, const WeeklyHours& hours) {
    if (branchId.isEmpty()) return Refusal{notSavedText, {}};
    for (size_t i = 0; i < hours.days.size(); ++i) {
        // The index names the field at fault: Wednesday gives "hours-opens-2".
        if (!isValidOpeningSpan(hours.days[i])) return Refusal{u"Цаг буруу"_s, u"hours-opens-%1"_s.arg(i)};
    }
    // In ascending order `find` meets the row that `readBookingHours` lets win. In another order a
    // save could change a row that reading then overrides.
    const auto stored = database.all<MirrorBranchHoursRow>("WHERE branch_id = ? ORDER BY rowid", branchId);
    std::vector<MirrorBranchHoursRow> rows;
    std::vector<TouchedRecord> touched;
    for (int weekday = 0; weekday < 7; ++weekday) {
        const auto known = std::ranges::find(stored, weekday, &MirrorBranchHoursRow::weekday);
        MirrorBranchHoursRow row{
            .id = newUuidV7(), .branchId = branchId, .weekday = weekday, .serverUpdatedAt = now()};
        // A stored row keeps its id and version; the new id is for a day that had none.
        if (known != stored.end()) row = *known;
        const DayHours& day = hours.days[size_t(weekday)];
        row.opensMinute = converted<qint64>(day.opens);
        row.closesMinute = converted<qint64>(day.closes);
        ++row.version;
        // The id is copied before the row is moved away below.
        touched.push_back({u"branch_hours"_s, row.id});
        rows.push_back(std::move(row));
    }
    // The callback refers to `rows`, which ends with this function, so it has to run before
    // `write` returns.
    api.write({.method = u"PUT"_s,
               .path = u"/booking/hours/"_s + pathSegment(branchId),
               .body = bodyOf(hours),
               .touched = std::move(touched),
               .group = u"branch_hours:"_s + branchId},
              [&] {
                  for (const MirrorBranchHoursRow& row : rows)
                      database.put(row);
              });
    return {};
}

}  // namespace zeq
