/*
 * Does the till's integer arithmetic for money and quantities in 128 bits and narrows only the
 * result, so that an overflow comes out as none instead of a wrong figure. Prices, shares and unit
 * conversions all go through one multiply-and-divide, which also does their rounding.
 */
#include "app/core/values.h"

#include <limits>

namespace zeq {

namespace {

__extension__ using Wide = __int128;

std::optional<qint64> narrow(Wide value) {
    if (value > std::numeric_limits<qint64>::max() || value < std::numeric_limits<qint64>::min()) return {};
    return static_cast<qint64>(value);
}

}  // namespace

std::optional<qint64> multiplyDivide(qint64 a, qint64 b, qint64 c, Rounding rounding) {
    if (c == 0) return {};
    Wide product = Wide(a) * b;
    Wide divisor = c;
    // With a positive divisor the sign of the rest is that of the exact result, which both
    // roundings below rely on.
    if (divisor < 0) {
        product = -product;
        divisor = -divisor;
    }
    Wide quotient = product / divisor;
    const Wide rest = product % divisor;
    // −7 ÷ 2 gives quotient −3 and rest −1; twice 1 reaches 2, so the result is −4.
    if (rounding == Rounding::halfAwayFromZero && 2 * (rest < 0 ? -rest : rest) >= divisor) {
        quotient += product < 0 ? -1 : 1;
    } else if (rounding == Rounding::floor && rest < 0) {
        --quotient;
    }
    return narrow(quotient);
}

std::optional<qint64> checkedAdd(qint64 a, qint64 b) {
    return narrow(Wide(a) + b);
}

std::optional<Tugriks> priceOf(Tugriks price, Thousandths quantity) {
    const auto result = multiplyDivide(price.value, quantity.value, 1000);
    return result ? std::optional(Tugriks(*result)) : std::nullopt;
}

std::optional<Tugriks> shareOf(Tugriks amount, BasisPoints rate) {
    const auto result = multiplyDivide(amount.value, rate.value, 10'000);
    return result ? std::optional(Tugriks(*result)) : std::nullopt;
}

Thousandths toThousandths(Millionths quantity) {
    // Never none: the divisor isn't 0, and a thousandth of a 64-bit value fits in 64 bits.
    return Thousandths(*multiplyDivide(quantity.value, 1, 1000, Rounding::floor));
}

std::optional<Millionths> toMillionths(Thousandths quantity) {
    const auto result = multiplyDivide(quantity.value, 1000, 1);
    return result ? std::optional(Millionths(*result)) : std::nullopt;
}

}  // namespace zeq
