#pragma once

#include "app/kit/rows/row_tile.h"
#include "app/sale/scale_frames.h"
#include "app/sale/ui/cart_actions.h"

namespace zeq {

class KitIconButton;
class KitStepper;
class LineTools;
class NumberField;

/// How a line's quantity is changed, and where the rest is that can be done about it.
enum class CartLineKind {
    bare,     // beside the lines, with digits
    buttons,  // it unfolds below the chosen line
    typed     // below all lines; the quantity is typed in the line
};

/// One line of the order: a tap chooses it, the quantity is changed in place.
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
    void takeTyped(const QString& text);
    /// Why the typed quantity isn't taken, else what the line waits for.
    QString status() const;
    void unfold();
    void run(Task<> (CartActions::*action)(QString));
    void more();
    void less();
    void chooseForStep();
    void showQuantity(const OrderLine& line, const CartFacts& facts);

    CartActions& actions_;
    const QString productId_;
    const bool isWeighed_;
    /// Of what is counted; null for what is weighed.
    KitStepper* stepper_ = nullptr;
    KitIconButton* weight_ = nullptr;
    /// In place of both.
    NumberField* field_ = nullptr;
    KitIconButton* less_ = nullptr;
    KitIconButton* more_ = nullptr;
    /// What it waits for.
    QString status_;
    /// Null: they stand elsewhere.
    LineTools* tools_ = nullptr;
    bool unfolds_ = false;
    std::optional<Thousandths> shown_;
    bool isLast_ = false;
};

/// What a line that waits for the scale says.
QString weighingText(const std::optional<ScaleReading>& scale);
/// "+2 илгээгээгүй": how much of the line the kitchen hasn't got; empty: nothing.
QString unsentText(const OrderLine& line, const CartFacts& facts);

}  // namespace zeq
