#pragma once

#include <QDate>
#include <QString>

#include "app/core/clock.h"

namespace zeq {

/// "Пүрэв"
QString weekdayText(QDate day);
/// "Пү"
QString shortWeekdayText(QDate day);
/// "2026/12/31 · Пүрэв"
QString dayWithWeekday(QDate day);
/// "Пүрэв, 12/31"
QString weekdayMonthDay(QDate day);
/// "2026/12/31"
QString formatSlashDate(QDate day);
/// "2026/12/31 09:05" in Ulaanbaatar.
QString formatSlashDateTime(Instant moment);

}  // namespace zeq
