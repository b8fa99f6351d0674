#pragma once

#include "app/sale/ui/cart_view.h"

namespace zeq {

class KitIconButton;
class Label;
class Pill;
class RemovableChip;

/// How long the order is, whose purchase it is, and the table that it belongs to.
class CartHead : public CartView {
    Q_OBJECT
  public:
    explicit CartHead(CartActions& actions);
    void showFacts(const CartFacts& facts) override;

  private:
    QWidget* makeTableBar(CartActions& actions);

    QWidget* tableBar_;
    Label* table_;
    KitIconButton* leave_;
    KitIconButton* move_;
    Pill* count_;
    KitIconButton* pickMember_;
    RemovableChip* member_;
};

}  // namespace zeq
