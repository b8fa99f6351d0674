#pragma once

#include "app/sale/ui/cart_actions.h"

namespace zeq {

class KitIconButton;

enum class LineToolsPlace {
    onLine,
    besidePad,   // which has the digits
    belowLines,  // they say which line they mean
};

/// What can be done about one line besides its price: its quantity by a pad of digits, a note, taking it out.
class LineTools : public QWidget {
    Q_OBJECT
  public:
    LineTools(CartActions& actions, LineToolsPlace place);
    /// Null: no line is chosen.
    void showLine(const OrderLine* line, const CartFacts& facts);

  private:
    KitIconButton* button(const QString& key, KitIconName icon, const QString& label,
                          Task<> (CartActions::*action)(QString));

    CartActions& actions_;
    const LineToolsPlace place_;
    QString productId_;
    /// Null: a pad stands beside it.
    KitIconButton* keys_ = nullptr;
    KitIconButton* note_;
    KitIconButton* remove_;
};

}  // namespace zeq
