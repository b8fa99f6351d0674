#pragma once

#include "app/sale/ui/cart_actions.h"

namespace zeq {

class KitIconButton;

/// What can be done about one line besides its price: its quantity by a pad of digits, a note, taking it out.
class LineTools : public QWidget {
    Q_OBJECT
  public:
    /// `hasKeys`: no digits stand beside it.
    LineTools(CartActions& actions, double height, bool hasKeys);
    /// Null: no line is chosen.
    void showLine(const OrderLine* line, const CartFacts& facts);

  private:
    KitIconButton* button(const QString& key, KitIconName icon, const QString& label,
                          Task<> (CartActions::*action)(QString));

    CartActions& actions_;
    const double height_;
    QString productId_;
    /// Null: it has none.
    KitIconButton* keys_ = nullptr;
    KitIconButton* note_;
    KitIconButton* remove_;
};

}  // namespace zeq
