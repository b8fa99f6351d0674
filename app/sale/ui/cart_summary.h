#pragma once

#include "app/sale/ui/cart_view.h"

namespace zeq {

class CartHero;
class KitIconButton;
class LineTools;

/// Below the lines: what can be done with the order as a whole, and what there is to pay.
class CartSummary : public CartView {
    Q_OBJECT
  public:
    /// `hasTools`: what can be done about the chosen line stands here, too.
    CartSummary(CartActions& actions, bool hasTools);
    void showFacts(const CartFacts& facts) override;

  private:
    void showButtons(const CartFacts& facts);
    bool hasReceipts(const CartFacts& facts) const;
    void arrange();

    CartActions& actions_;
    /// Null: they stand with the line.
    LineTools* tools_;
    KitIconButton* discount_;
    KitIconButton* held_;
    KitIconButton* hold_;
    KitIconButton* receipts_;
    KitIconButton* kitchen_;
    KitIconButton* clear_;
    CartHero* hero_;
    /// Orders that were put aside: while another one stands here only where there is room.
    bool offersHeld_ = false, namesHeld_ = false;
};

}  // namespace zeq
