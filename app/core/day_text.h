#pragma once

#include <QDate>
#include <QString>

namespace zeq {

/// "Пүрэв"
QString weekdayName(QDate day);
/// "Пү"
QString shortWeekdayName(QDate day);

/// "2026/12/31 · Пүрэв"
QString dayWithWeekday(QDate day);
/// "Пүрэв, 12/31"
QString weekdayMonthDay(QDate day);

}  // namespace zeq
