#pragma once

#include <QCoreApplication>
#include <QTimer>

#include "app/core/task.h"

namespace zeq {

/// Long work of the window's thread, cut by time: `while (doSome()) co_await slices.next();`
class Slices {
  public:
    /// The window has waited long enough.
    bool isOver() const { return std::chrono::steady_clock::now() - start_ >= length; }
    /// Lets everything else have its turn when a slice is over.
    Task<> next() {
        if (!isOver()) co_return;
        // Work goes on while a test has stopped the clock of `pause`.
        const Pending<Done> turn;
        QTimer::singleShot(0, QCoreApplication::instance(), [turn] { turn.give({}); });
        co_await turn;
        start_ = std::chrono::steady_clock::now();
    }

  private:
    /// A third of a frame: what the work sets off needs its time, too.
    static constexpr auto length = 5ms;

    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace zeq
