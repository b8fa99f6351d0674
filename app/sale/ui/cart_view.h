#pragma once

#include "app/sale/ui/cart_actions.h"

namespace zeq {

/// A part of the order's panel.
class CartView : public QWidget {
    Q_OBJECT
  public:
    virtual void showFacts(const CartFacts& facts) = 0;
};

}  // namespace zeq
