#pragma once

#include "app/core/elapsed.h"
#include "app/core/task.h"

namespace zeq {

/// Long work of the window's thread, cut by time: `while (doSome()) co_await slices.next();`
class Slices {
  public:
    /// The window has waited long enough. It never has while a test has stopped the clock.
    bool isOver() const { return hasPassed(length, start_); }
    /// Lets everything else have its turn when a slice is over.
    Task<> next() {
        if (!isOver()) co_return;
        co_await pause(0ms);
        start_ = now();
    }

  private:
    /// A third of a frame: what the work sets off needs its time, too.
    static constexpr auto length = 5ms;

    Instant start_ = now();
};

}  // namespace zeq
