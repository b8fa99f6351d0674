#pragma once

#include <QDate>
#include <QString>

namespace zeq {

/// "-аас", "-ээс", "-оос": the ending that means "since", as the number before it is read aloud. Up to 59.
QString sinceEnding(int number);
/// "2026/12/05-аас"
QString sinceDay(QDate day);

}  // namespace zeq
