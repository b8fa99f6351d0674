#pragma once

#include "app/checkout/ui/order_review.h"
#include "app/sale/ui/cart_view.h"

namespace zeq {

class Box;
class KitIconButton;
class TotalsLine;

/// Between the lines and what can be done with them: discounts, what the kitchen says, and the member's debt.
/// They come and go: nothing that is pressed blindly may stand below them in a column that they share.
class CartTotals : public CartView {
    Q_OBJECT
  public:
    /// `isWhole`: the taxes, too, and also where nothing was taken off.
    CartTotals(CartActions& actions, bool isWhole);
    void showFacts(const CartFacts& facts) override;

  private:
    std::vector<TotalText> totalsOf(const CartFacts& facts) const;
    void showTotals(const std::vector<TotalText>& totals);
    void showProblems(const CartFacts& facts);

    CartActions& actions_;
    const bool isWhole_;
    Box* totals_;
    std::map<QString, TotalsLine*> lines_;
    /// Of this table; null: there is none.
    QWidget* problems_ = nullptr;
    QString problemsOf_;
    KitIconButton* repay_;
};

}  // namespace zeq
