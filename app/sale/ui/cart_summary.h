#pragma once

#include "app/checkout/ui/order_review.h"
#include "app/sale/ui/cart_view.h"

namespace zeq {

class Box;
class CartHero;
class KitIconButton;
class LineTools;
class TotalsLine;

/// Below the lines: discounts, what the kitchen says, and what can be done with the order as a whole.
class CartSummary : public CartView {
    Q_OBJECT
  public:
    /// `hasTools`: what can be done about the chosen line stands here, too, below the whole sum.
    CartSummary(CartActions& actions, bool hasTools);
    void showFacts(const CartFacts& facts) override;

  private:
    std::vector<TotalText> totalsOf(const CartFacts& facts) const;
    void showTotals(const std::vector<TotalText>& totals);
    void showProblems(const CartFacts& facts);
    void showChosen(const CartFacts& facts);
    void showButtons(const CartFacts& facts);

    CartActions& actions_;
    Box* totals_;
    std::map<QString, TotalsLine*> lines_;
    Box* problems_;
    QString problemsOf_;
    /// What else the screen offers for the chosen line.
    Box* chosen_;
    QString chosenId_;
    /// Null: they stand with the line.
    LineTools* tools_;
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
