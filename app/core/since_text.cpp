/*
 * Chooses the ending by the last number that is read aloud, and puts it behind a date or a time.
 */
#include "app/core/since_text.h"

#include "app/core/day_text.h"
#include "app/core/literals.h"
#include "app/core/text.h"

namespace zeq {

QString sinceEnding(int number) {
    static const QString ofDigits[] = {u"ээс"_s, u"ээс"_s,  u"оос"_s,  u"аас"_s, u"өөс"_s,
                                       u"аас"_s, u"гаас"_s, u"гоос"_s, u"аас"_s, u"өөс"_s};
    static const QString ofTens[] = {{}, u"аас"_s, u"иос"_s, u"аас"_s, u"өөс"_s, u"иас"_s};
    // 25 ends as 5 does, and 20 as the tens do. 0 goes with the digits.
    return u'-' + (number > 0 && number % 10 == 0 ? ofTens[number / 10] : ofDigits[number % 10]);
}

QString sinceDay(QDate day) {
    return formatSlashDate(day) + sinceEnding(day.day());
}

QString sinceClock(Instant moment) {
    const int minute = minuteOfDay(moment);
    // At 09:00 the hour is read last, so 9 decides; at 09:05 it is 5.
    return clockText(moment) + sinceEnding(minute % 60 == 0 ? minute / 60 : minute % 60);
}

}  // namespace zeq
