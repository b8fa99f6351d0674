/*
 * Keeps an exact sum as a whole part and a rest over a common divisor, brought up to date by each
 * addition and rounded only when asked.
 */
#include "app/core/fraction_sum.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace zeq {

void FractionSum::add(qint64 a, qint64 b, qint64 c) {
    if (c <= 0) return;
    const Wide product = Wide(a) * b;
    whole_ += product / c;
    // Many unlike divisors would outgrow 128 bits: from 2^100 on the smallest digits go.
    while (divisor_ >= Wide(1) << 100) {
        divisor_ /= 2;
        rest_ /= 2;
    }
    // Euclid's algorithm: for 4 and 6 it ends at 2, so the new divisor is 12.
    Wide common = divisor_, other = c;
    while (other != 0)
        common = std::exchange(other, common % other);
    rest_ = rest_ * (c / common) + product % c * (divisor_ / common);
    divisor_ *= c / common;
    whole_ += rest_ / divisor_;
    rest_ %= divisor_;
}

qint64 FractionSum::rounded() const {
    Wide whole = whole_, rest = rest_;
    // The parts may differ in sign. 1 and -1/2 make 0.5, which must round to 1: it is turned into
    // 0 and 1/2 first, or the rest would pull it down to 0.
    if (whole > 0 && rest < 0) {
        --whole;
        rest += divisor_;
    } else if (whole < 0 && rest > 0) {
        ++whole;
        rest -= divisor_;
    }
    if (2 * rest >= divisor_) ++whole;
    if (2 * rest <= -divisor_) --whole;
    return qint64(
        std::clamp<Wide>(whole, std::numeric_limits<qint64>::min(), std::numeric_limits<qint64>::max()));
}

}  // namespace zeq
