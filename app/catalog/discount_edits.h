#pragma once

#include <optional>

#include "app/catalog/discount.h"
#include "app/core/error.h"

namespace zeq {

/// The rule as it is stored, without blanks and repeats, or the first thing that is wrong with it.
std::optional<Refusal> tidyDiscountRule(DiscountRule& rule);

}  // namespace zeq
