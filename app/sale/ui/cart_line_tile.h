#pragma once

#include "app/kit/rows/row_tile.h"
#include "app/printing/scale_frames.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

class KitIconButton;
class KitStepper;
class NumberField;

/// How a line's quantity is changed, and what else can be done about it.
enum class CartLineKind {
    bare,     // the digits stand elsewhere
    buttons,  // note, quantity and removal unfold below the chosen line
    typed     // the same, and the quantity is typed in the line
};

/// One line of the order: a tap opens what can be done about it, the quantity is changed in place.
class CartLineTile : public RowTile {
    Q_OBJECT
  public:
    CartLineTile(const SaleLineTotals& line, CartActions& actions, CartLineKind kind);

    void showLine(const SaleLineTotals& line, const CartFacts& facts,
                  const std::optional<ScaleReading>& scale);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void addField(const QString& key, ItemUnit unit);
    void showTyped(Thousandths quantity);
    QWidget* makeButtons(ItemUnit unit);
    void run(Task<> (CartActions::*action)(QString));
    void showQuantity(const OrderLine& line, const CartFacts& facts);

    CartActions& actions_;
    QString productId_;
    /// Of what is counted; null for what is weighed.
    KitStepper* stepper_ = nullptr;
    KitIconButton* weight_ = nullptr;
    /// In place of both.
    NumberField* field_ = nullptr;
    KitIconButton* less_ = nullptr;
    KitIconButton* more_ = nullptr;
    KitIconButton* remove_ = nullptr;
    std::optional<Thousandths> shown_;
};

/// What a line that waits for the scale says.
QString weighingText(const std::optional<ScaleReading>& scale);
/// "+2 илгээгээгүй": how much of the line the kitchen hasn't got; empty: nothing.
QString unsentText(const OrderLine& line, const CartFacts& facts);

}  // namespace zeq
