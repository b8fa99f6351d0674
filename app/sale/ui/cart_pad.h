#pragma once

#include "app/kit/fields/number_pad.h"
#include "app/sale/ui/cart_view.h"

namespace zeq {

class Keypad;
class Label;
class LineTools;

/// The chosen line with digits for its quantity, where the lines themselves stand elsewhere.
class CartPad : public CartView {
    Q_OBJECT
  public:
    explicit CartPad(CartActions& actions);
    void showFacts(const CartFacts& facts) override;

  private:
    void arrange();
    void follow(const OrderLine* line);
    void edit(const std::function<void()>& change);

    CartActions& actions_;
    /// Empty: no line is chosen.
    QString productId_;
    /// The line's quantity: typed here, or old.
    NumberEntry entry_;
    /// When a key was pressed last, and what the line had after it.
    Instant typedAt_;
    QString stood_;
    QWidget* top_;
    Label* name_;
    Label* quantity_;
    Keypad* keys_;
    LineTools* tools_;
};

}  // namespace zeq
