#pragma once

#include <QDate>
#include <QString>

#include "app/core/clock.h"

namespace zeq {

/// "-аас", "-ээс", "-оос": the ending that means "since", as the number before it is read aloud. Up to 59.
QString sinceEnding(int number);
/// "2026/12/05-аас"
QString sinceDay(QDate day);
/// "09:05-аас"
QString sinceClock(Instant moment);

}  // namespace zeq
