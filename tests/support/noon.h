#pragma once

#include "app/core/wrong_clock.h"

namespace zeq {

/// It is always a Tuesday's noon: what a test finds depends neither on a Sunday's hours nor on midnight.
/// Stands before whatever reads the clock.
struct Noon {
    Noon() {
        const QDate tuesday = today().addDays((9 - today().dayOfWeek()) % 7);
        setClockWrong(startOfDay(tuesday) + 12h - now());
    }
    ~Noon() { setClockWrong({}); }
};

}  // namespace zeq
