/*
 * Builds gallery pages for calendars, date fields and the two date pickers, with dates set in
 * March 2026. A widget reports a choice through its callback, and the working examples write it
 * back with a setter, so the callback closes the loop between input and display. The picker pages
 * hand a coroutine to opener; it awaits the picker and drops the answer.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/month_calendar.h"

namespace zeq::gallery {

namespace {

// Stands in for the current date, so what the calendars show as today does not move with the
// clock.
const QDate day(2026, 3, 17);

KitCalendar* calendar(bool compact) {
    auto* calendar = new KitCalendar(compact);
    calendar->setToday(day);
    // The choice shows because the handler stores it; the lambda captures the pointer by value,
    // since the local variable is gone by the time it runs.
    calendar->whenChosen([calendar](QDate chosen) { calendar->setChosen(chosen); });
    return calendar;
}

QWidget* calendars() {
    auto* range = calendar(false);
    range->setChosen(DateRange{QDate(2026, 3, 9), QDate(2026, 3, 20)});
    auto* bounded = calendar(false);
    bounded->setBounds({.first = QDate(2026, 3, 5), .last = QDate(2026, 3, 26)});
    bounded->setChosen(QDate(2026, 3, 12));
    auto* small = calendar(true);
    // The 17th is both marked and today, and the 21st both marked and chosen, so the overlapping
    // states can be seen.
    small->setMarked({QDate(2026, 3, 4), QDate(2026, 3, 17), QDate(2026, 3, 21), QDate(2026, 3, 24)});
    small->setChosen(QDate(2026, 3, 21));
    return sheet({{u"A range, bounds, marked days"_s, line({range, bounded, small}, 32)}});
}

QWidget* dateFields() {
    auto* empty = new DateField(u"rule-starts"_s, u"Эхлэх өдөр"_s);
    empty->whenChanged([empty](QDate chosen) { empty->setValue(chosen); });
    empty->addClear(u"rule-starts-clear"_s, u"Арилгах"_s, [empty] { empty->setValue({}); });
    auto* full = new DateField(u"rule-ends"_s, u"Дуусах өдөр"_s);
    full->setValue(day);
    full->whenChanged([full](QDate chosen) { full->setValue(chosen); });
    full->addClear(u"rule-ends-clear"_s, u"Арилгах"_s, [full] { full->setValue({}); });
    auto* wrong = new DateField(u"wrong"_s, u"Дуусах өдөр"_s);
    wrong->setValue(day);
    // Ignores the pick, so the handler changes neither the value nor the error.
    wrong->whenChanged([](QDate) {});
    wrong->setError(u"Дуусах өдөр эхлэх өдрөөс өмнө байж болохгүй."_s);
    auto* off = new DateField(u"off"_s, u"Хүлээн авсан өдөр"_s);
    off->setValue(day);
    auto* range = new DateRangeField(u"report-range"_s, u"Эхлэх, дуусах өдрөө сонгоно уу"_s);
    range->setRange({QDate(2026, 3, 1), day});
    range->whenChanged([range](DateRange chosen) { range->setRange(chosen); });
    auto* one = new DateRangeField(u"stock-moves-days"_s, u"Хугацаа"_s);
    // Both ends on the same date: a range of one day.
    one->setRange({day, day});
    one->whenChanged([](DateRange) {});
    return sheet({{u"Days"_s, line({empty, full, wrong, off})}, {u"Ranges"_s, line({range, one})}});
}

Task<> openDay(QWidget* from) {
    const DatePrompt prompt{.title = u"Огноо"_s, .today = day};
    co_await pickDate(from, day, prompt);
}

Task<> openRange(QWidget* from) {
    const DatePrompt prompt{.title = u"Хугацаа"_s, .today = day};
    // Both ends count, so going back 6 days from 17 March gives 11 to 17 March, seven days.
    const DateRange initial{day.addDays(-6), day};
    co_await showDateRangePicker(from, initial, prompt);
}

const Page all{"calendars", calendars};
const Page fields{"date-fields", dateFields};
const Page pick{"date-picker", [] { return opener(u"Огноо"_s, openDay); }};
const Page range{"date-range-picker", [] { return opener(u"Хугацаа"_s, openRange); }};

}  // namespace

}  // namespace zeq::gallery
