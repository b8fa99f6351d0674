#include "app/sale/scale_weight.h"

#include "app/sale/order_edits.h"

namespace zeq {

namespace {

// Less is a breath of wind.
constexpr Thousandths lightest{5};

}  // namespace

void ScaleWeight::read(SaleOrder& order, Thousandths kilograms, bool steady) {
    if (!steady) applied_ = false;
    if (!steady || applied_ || kilograms < lightest || kilograms > heaviestWeight) return;
    applied_ = applyWeightToOrder(order, kilograms);
}

}  // namespace zeq
