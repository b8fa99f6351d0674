#pragma once

#include "app/core/clock.h"

namespace zeq {

/// How long something takes, also when the PC's clock is set meanwhile: the difference of two times of day
/// may then be a year.
class Stopwatch {
  public:
    Stopwatch();
    milliseconds time() const;

  private:
    milliseconds begun_;
};

}  // namespace zeq
