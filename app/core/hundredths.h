#pragma once

#include "app/core/values.h"

namespace zeq {

/// Sums of reports and papers have them, as taxes do.
constexpr Hundredths hundredths(Tugriks amount) {
    return Hundredths(amount.value * 100);
}

}  // namespace zeq
