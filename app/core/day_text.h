#pragma once

#include <QDate>
#include <QString>

namespace zeq {

/// "Пүрэв"
QString weekdayText(QDate day);
/// "2026/12/31 · Пүрэв"
QString dayWithWeekday(QDate day);

}  // namespace zeq
