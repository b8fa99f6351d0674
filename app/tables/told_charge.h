#pragma once

#include "app/core/clock.h"
#include "app/sale/pricing.h"

namespace zeq {

/// The order with what its guests were promised at another till, which stands in their sum alone; as it was,
/// where nothing explains the sum.
SaleOrder chargedAs(const SaleOrder& known, Instant openedAt, Tugriks total, const PriceRules& rules);

}  // namespace zeq
