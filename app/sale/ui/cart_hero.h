#pragma once

#include "app/sale/ui/cart_view.h"

namespace zeq {

class KitListHero;
class PanelPrimaryAction;

/// What there is to pay, and the button for it.
class CartHero : public CartView {
    Q_OBJECT
  public:
    /// `opens`: a tap beside the button opens the whole order.
    CartHero(CartActions& actions, bool opens);
    void showFacts(const CartFacts& facts) override;

  private:
    const Observable<QString>* payText_;
    bool opens_;
    KitListHero* hero_;
    PanelPrimaryAction* pay_;
};

}  // namespace zeq
