#include "app/core/day_text.h"

#include "app/core/text.h"

namespace zeq {

QString weekdayText(QDate day) {
    static constexpr const char16_t* names[] = {u"Даваа",  u"Мягмар", u"Лхагва", u"Пүрэв",
                                                u"Баасан", u"Бямба",  u"Ням"};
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
    return formatSlashDate(businessDay(moment)) + u' ' + clockText(moment);
}

/// The ending follows the last number as it is spoken.
static QString since(const QString& text, int number) {
    constexpr const char16_t* ones[]{u"",    u"ээс", u"оос", u"аас", u"өөс",
                                     u"аас", u"аас", u"оос", u"аас", u"өөс"};
    constexpr const char16_t* tens[]{u"аас", u"аас", u"оос", u"аас", u"өөс", u"аас"};
    const char16_t* ending = number % 10 ? ones[number % 10] : tens[number / 10];
    return text + u'-' + QString::fromUtf16(ending) + u" хойш"_s;
}

QString sinceDay(QDate day) {
    return since(formatSlashDate(day), day.day());
}

QString sinceClock(Instant moment) {
    const QString text = clockText(moment);
    return since(text, text.right(2).toInt());
}

}  // namespace zeq
