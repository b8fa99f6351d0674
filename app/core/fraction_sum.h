#pragma once

#include <QtGlobal>

namespace zeq {

/// A sum of fractions that is rounded once, at its end.
class FractionSum {
  public:
    /// Adds a × b ÷ c; nothing when c isn't above 0.
    void add(qint64 a, qint64 b, qint64 c);
    /// Halves go away from zero. Beyond 64 bits it is the last number on that side.
    qint64 rounded() const;

  private:
    __extension__ using Wide = __int128;

    Wide whole_ = 0;
    Wide rest_ = 0;
    Wide divisor_ = 1;
};

}  // namespace zeq
