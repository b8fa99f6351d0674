#pragma once

#include "app/sale/order.h"

namespace zeq {

/// Hands what the scale says to the line that waits for its weight: each steady weight once, until the scale
/// has moved again.
class ScaleWeight {
  public:
    void read(SaleOrder& order, Thousandths kilograms, bool steady);

  private:
    bool applied_ = false;
};

}  // namespace zeq
