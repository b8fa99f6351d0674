/*
 * Writes days and moments as people here read them; an invalid day gives an empty text.
 */
#include "app/core/day_text.h"

#include "app/core/text.h"

namespace zeq {

QString weekdayText(QDate day) {
    static constexpr const char16_t* names[] = {u"Даваа",  u"Мягмар", u"Лхагва", u"Пүрэв",
                                                u"Баасан", u"Бямба",  u"Ням"};
    // dayOfWeek() is 1 for Monday to 7 for Sunday, but 0 for an invalid day, which would reach
    // before the table.
    return day.isValid() ? QString::fromUtf16(names[day.dayOfWeek() - 1]) : QString();
}

QString shortWeekdayText(QDate day) {
    return weekdayText(day).left(2);
}

QString dayWithWeekday(QDate day) {
    return day.isValid() ? formatSlashDate(day) + u" · "_s + weekdayText(day) : QString();
}

QString weekdayMonthDay(QDate day) {
    return day.isValid() ? weekdayText(day) + day.toString(u", MM/dd"_s) : QString();
}

QString formatSlashDate(QDate day) {
    return day.toString(u"yyyy/MM/dd"_s);
}

QString formatSlashDateTime(Instant moment) {
    // The day is Ulaanbaatar's, so 17:00 UTC already has the next date.
    return formatSlashDate(businessDay(moment)) + u' ' + clockText(moment);
}

}  // namespace zeq
