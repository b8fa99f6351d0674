#pragma once

#include "app/core/elapsed.h"
#include "app/core/task.h"

namespace zeq {

/// Long work of the window's thread, cut by time: `while (doSome()) co_await slices.next();`
class Slices {
  public:
    /// A third of a frame: what the work sets off needs its time, too.
    explicit Slices(milliseconds length = 5ms) : length_(length) {}

    /// The window has waited long enough. It never has while a test has stopped the clock.
    bool isOver() const { return hasPassed(length_, start_); }
    /// Lets everything else have its turn when a slice is over.
    Task<> next() {
        if (!isOver()) co_return;
        // What others do in their turn, the next slice mustn't prolong: keys that were pressed meanwhile come
        // before it.
        for (int turns = 0; turns < mostTurns; ++turns) {
            const Instant turn = now();
            co_await pause(0ms);
            if (!hasPassed(1ms, turn)) break;
        }
        start_ = now();
    }

  private:
    static constexpr int mostTurns = 4;

    milliseconds length_;
    Instant start_ = now();
};

}  // namespace zeq
