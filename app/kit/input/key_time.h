#pragma once

#include <QKeyEvent>

#include "app/core/clock.h"

namespace zeq {

/// When the key was pressed, by a clock of the system's own. A busy window hears of keys late and of all at
/// once.
milliseconds keyTime(const QKeyEvent& press);

}  // namespace zeq
