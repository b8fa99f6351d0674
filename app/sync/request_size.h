#pragma once

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/server/api_failure.h"

namespace zeq {

/// How many records one request carries. A slow line takes fewer in the time that a request has: asking for
/// as many again and again would never end.
class RequestSize {
  public:
    explicit RequestSize(int most) : most_(most), size_(most) {}

    int operator*() const { return size_; }
    void begin() { begunAt_ = now(); }
    void went() {
        const int more = !hasPassed(quick, begunAt_)    ? size_
                         : !hasPassed(inTime, begunAt_) ? size_ / 8 + 1
                                                        : 0;
        size_ = std::min(size_ + more, most_);
    }
    void failed(const ApiFailure& failure, int size) {
        if (failure.code == QStringLiteral("timeout")) size_ = std::max(size / 2, 1);
    }
    /// Whether fewer may come through at once.
    bool isWorthATry(const ApiFailure& failure) const {
        return failure.code == QStringLiteral("timeout") && size_ > small;
    }

  private:
    /// Twice as many are in time then, too.
    static constexpr auto quick = 5s;
    /// So are some more: a server that thinks for long before each answer is asked less often.
    static constexpr auto inTime = 10s;
    /// Where not even these come, the line is dead.
    static constexpr int small = 50;

    int most_, size_;
    Instant begunAt_;
};

}  // namespace zeq
