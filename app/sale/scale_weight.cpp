#include "app/sale/scale_weight.h"

#include "app/sale/order_edits.h"

namespace zeq {

namespace {

// Less is a breath of wind, more is beyond what a counter scale bears.
constexpr Thousandths lightest{5};
constexpr Thousandths heaviest{30'000};

}  // namespace

void ScaleWeight::read(SaleOrder& order, Thousandths kilograms, bool steady) {
    if (!steady) applied_ = false;
    if (!steady || applied_ || kilograms < lightest || kilograms > heaviest) return;
    applied_ = applyWeightToOrder(order, kilograms);
}

}  // namespace zeq
