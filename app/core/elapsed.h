#pragma once

#include "app/core/clock.h"

namespace zeq {

/// Whether so much time has gone by since then. What lies ahead was noted before the PC's clock was set back:
/// nobody waits for it.
inline bool hasPassed(milliseconds time, Instant since) {
    const Instant moment = now();
    return moment < since || moment - since >= time;
}

}  // namespace zeq
