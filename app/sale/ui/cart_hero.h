#pragma once

#include "app/sale/ui/cart_view.h"

namespace zeq {

class KitListHero;
class PanelPrimaryAction;

enum class CartHeroKind {
    opener,  // a tap beside the button opens the whole order
    large,
    low  // the lines above need the room, and the taxes stand there
};

/// What there is to pay, and the button for it.
class CartHero : public CartView {
    Q_OBJECT
  public:
    CartHero(CartActions& actions, CartHeroKind kind);
    void showFacts(const CartFacts& facts) override;

  private:
    /// What the lines say of themselves, where they stand in a window of their own.
    QString unseenStatus(const CartFacts& facts) const;

    const Observable<QString>* payText_;
    const std::function<QString(const Product&)> lineStatus_;
    const std::function<QString(const SaleOrder&)> orderStatus_;
    const CartHeroKind kind_;
    KitListHero* hero_;
    PanelPrimaryAction* pay_;
};

}  // namespace zeq
