#pragma once

#include <QDate>
#include <QString>

namespace zeq {

// Days as people read them; stored ones are written by `dayText`.

/// "2026/12/31"
QString slashDayText(QDate day);
/// "2026/12/31 · Пүрэв"
QString dayWithWeekday(QDate day);

}  // namespace zeq
