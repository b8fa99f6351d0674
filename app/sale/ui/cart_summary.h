#pragma once

#include "app/sale/ui/cart_view.h"

namespace zeq {

class Box;
class CartHero;
class KitIconButton;
class TotalsLine;

/// Below the lines: discounts, what the kitchen says, and what can be done with the order as a whole.
class CartSummary : public CartView {
    Q_OBJECT
  public:
    explicit CartSummary(CartActions& actions);
    void showFacts(const CartFacts& facts) override;

  private:
    struct Total {
        QString key;
        QString label;
        QString value;
    };
    static std::vector<Total> totalsOf(const CartFacts& facts);
    void showTotals(const std::vector<Total>& totals);
    void showProblems(const CartFacts& facts);
    void showButtons(const CartFacts& facts);

    CartActions& actions_;
    Box* totals_;
    std::map<QString, TotalsLine*> lines_;
    Box* problems_;
    QString problemsOf_;
    KitIconButton* repay_;
    KitIconButton* discount_;
    KitIconButton* held_;
    KitIconButton* hold_;
    KitIconButton* receipts_;
    KitIconButton* kitchen_;
    KitIconButton* clear_;
    CartHero* hero_;
};

}  // namespace zeq
