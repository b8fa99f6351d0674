#pragma once

#include <optional>

#include "app/catalog/discount.h"

namespace zeq {

enum class DiscountProblem { requiredName, invalidValue, requiredTargets, invalidPeriod };

/// The rule as it is stored, without blanks and repeats, or the first thing that is wrong with it.
std::optional<DiscountProblem> tidyDiscountRule(DiscountRule& rule);

}  // namespace zeq
