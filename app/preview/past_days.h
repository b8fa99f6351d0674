#pragma once

#include <random>

#include "app/core/clock.h"

namespace zeq {

/// Sets the till's clock back while it lives.
class InThePast {
  public:
    InThePast();
    ~InThePast();
    InThePast(const InThePast&) = delete;

    void goTo(Instant moment) const;
    /// When somebody began to look back.
    Instant present() const { return present_; }

  private:
    const Instant present_;
    const milliseconds ahead_;
};

/// The same each time: what somebody was shown yesterday is there today.
class Chance {
  public:
    /// From 0 up to, and without, the limit.
    int below(int limit) { return int(numbers_() % std::minstd_rand::result_type(limit)); }
    bool percent(int share) { return below(100) < share; }

  private:
    std::minstd_rand numbers_{20260501};
};

}  // namespace zeq
