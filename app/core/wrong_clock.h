#pragma once

#include "app/core/clock.h"

namespace zeq {

/// Sets the clock wrong (tests): `now()` is so much ahead from here on, and waits go on as they are.
void setClockWrong(milliseconds ahead);

}  // namespace zeq
