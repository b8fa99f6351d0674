/*
 * Builds the short Mongolian lines about appointments and guests that the till shows, from the
 * arguments alone and without any state. Days go through businessDay and clock times through
 * clockText, so these lines agree on how a moment is written. A refusal pairs its text with a
 * control's key, or with an empty one where no control can help.
 */
#include "app/bookings/booking_texts.h"

#include "app/core/dots.h"
#include "app/core/text.h"

namespace zeq {

namespace {

QString monthDay(Instant moment) {
    return businessDay(moment).toString(u"MM/dd"_s);
}

}  // namespace

// Zero counts as less than an hour and gives "0 мин", never an empty text.
QString formatDurationMinutes(int minutes) {
    const QString hours = u"%1 ц"_s.arg(minutes / 60), rest = u"%1 мин"_s.arg(minutes % 60);
    if (minutes < 60) return rest;
    return minutes % 60 == 0 ? hours : hours + u' ' + rest;
}

QString formatHoursTenths(int minutes) {
    // A tenth of an hour is six minutes. Adding 3 rounds to the nearest tenth: 50 gives 53 / 6 =
    // 8, then 800 thousandths, so 0.8.
    return formatThousandths(Thousandths((minutes + 3) / 6 * 100));
}

QString timeSpanText(const Appointment& appointment) {
    return clockText(appointment.startsAt) + u'–' + clockText(appointment.endsAt);
}

QString hourText(Instant startsAt) {
    return monthDay(startsAt) + u' ' + clockText(startsAt);
}

Refusal timeRefusal(const QString& reasonCode) {
    if (reasonCode == u"booking.slot_taken") return {u"Энэ цаг аль хэдийн захиалагдсан"_s, u"booking-time"_s};
    if (reasonCode == u"booking.closed") return {u"Энэ цагт ажиллахгүй"_s, u"booking-time"_s};
    return {u"Захиалга хадгалагдсангүй"_s, {}};
}

Refusal settledMeanwhile() {
    return {u"Энэ захиалгыг аль хэдийн шийдсэн байна."_s, {}};
}

QString depositText(const Appointment& appointment) {
    if (appointment.deposit <= Tugriks()) return u"Аваагүй"_s;
    return withDots({formatMoney(appointment.deposit),
                     appointment.depositMethod ? labelOf(*appointment.depositMethod) : QString()});
}

QString customerMatchLine(const FoundMember& member) {
    // Without a visit count the phone number stands alone; a count of zero still gives the full
    // line.
    if (!member.visits) return member.phone;
    QString last;
    if (member.lastVisit)
        last = (u"сүүлд %1 "_s.arg(monthDay(member.lastVisit->startsAt)) + member.lastVisit->resourceName)
                   .trimmed();
    return withDots({u"%1 удаа ирсэн"_s.arg(*member.visits), last, u"ирээгүй %1"_s.arg(member.noShows)});
}

QString visitHistoryLine(const MemberVisit& visit) {
    return withDots({monthDay(visit.startsAt), visit.services.join(u" + "_s), visit.resourceName});
}

}  // namespace zeq
