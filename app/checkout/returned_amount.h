#pragma once

#include "app/sale/pricing.h"

namespace zeq {

/// What earlier returns took of a sold line.
struct ReturnedPart {
    Thousandths quantity;
    Tugriks amount;
};

/// What the buyer gets back for so much of a sold line. The last part of a line gets all that is left of its
/// money, however the earlier ones were rounded.
Tugriks returnLineAmount(const SaleLineTotals& sold, const ReturnedPart& earlier, Thousandths quantity);

}  // namespace zeq
