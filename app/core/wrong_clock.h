#pragma once

#include "app/core/clock.h"

namespace zeq {

/// Sets the clock wrong (tests, and the past of a till that is only tried): `now()` is so much ahead from
/// here on, and waits go on as they are.
/// Gives how far it was ahead before.
milliseconds setClockWrong(milliseconds ahead);

/// The same for a clock that stands still (`ManualClock`), by so much more.
void turnClock(milliseconds by);

}  // namespace zeq
