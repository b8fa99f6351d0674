#pragma once

#include <QDate>
#include <QString>

namespace zeq {

/// "2026/12/31 · Пүрэв"
QString dayWithWeekday(QDate day);

}  // namespace zeq
