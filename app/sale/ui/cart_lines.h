#pragma once

#include "app/sale/scale.h"
#include "app/sale/ui/cart_line_tile.h"
#include "app/sale/ui/cart_view.h"

namespace zeq {

class ScrollBox;

class Box;

/// The order's lines. The chosen one is kept in sight.
class CartLines : public CartView {
    Q_OBJECT
  public:
    CartLines(const Host& host, CartActions& actions, CartLineKind kind);
    void showFacts(const CartFacts& facts) override;

  private:
    struct Line {
        /// Unfolds around the tile.
        QWidget* frame;
        CartLineTile* tile;
    };
    Line makeLine(const SaleLineTotals& line);
    void dropOthers(const SaleTotals& totals);
    void reveal();
    void followScale(const CartFacts& facts);
    std::optional<ScaleReading> weight() const;

    const Host& host_;
    CartActions& actions_;
    CartLineKind kind_;
    Box* rows_;
    ScrollBox* scroll_;
    QWidget* empty_;
    std::map<QString, Line> lines_;
    QString selected_;
    /// Only while a line waits for its weight.
    std::optional<Watch> scale_;
};

}  // namespace zeq
