#pragma once

#include <QString>

#include "app/bookings/appointment.h"
#include "app/core/error.h"
#include "app/members/member_lookup.h"

namespace zeq {

/// "1 ц 30 мин", "45 мин", "24 ц"
QString formatDurationMinutes(int minutes);
/// Hours with one decimal where they need one: "1.5", "3"
QString formatHoursTenths(int minutes);
/// "10:00–11:30"
QString timeSpanText(const Appointment& appointment);
/// "03/14 10:00"
QString hourText(Instant startsAt);
/// Why nobody comes at that time. Its field is "booking-time" when another time is needed.
Refusal timeRefusal(const QString& reasonCode);
/// Somebody else was faster, here or at another till.
Refusal settledMeanwhile();
/// "20 000 ₮ · Карт"
QString depositText(const Appointment& appointment);
/// "3 удаа ирсэн · сүүлд 03/14 Сараа · ирээгүй 1"
QString customerMatchLine(const FoundMember& member);
/// "03/14 · Үс засах + Будах · Сараа"
QString visitHistoryLine(const MemberVisit& visit);

}  // namespace zeq
