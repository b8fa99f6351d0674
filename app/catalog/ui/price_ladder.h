/*
 * Declares the control that shows how a till price is made up, and the function that works out its
 * lines. Callers pass the result of priceSteps() to setSteps(); the control does no sums itself.
 */
#pragma once

#include <QString>
#include <vector>

#include "app/catalog/ui/item_figures.h"
#include "app/kit/control.h"

namespace zeq {

/// How a price comes about, step by step: "+ Ашиг 37.5 %  300 ₮", "= Кассын үнэ  1 100 ₮".
class PriceLadder : public Control {
    Q_OBJECT
  public:
    struct Step {
        // Tells lines apart, such as "item-ladder-tax-" with the tax's id; it isn't painted.
        QString key;
        /// "+", "=" or nothing.
        QString sign;
        QString label;
        QString amount;
        // Painted heavier and in full ink.
        bool isResult = false;
        bool operator==(const Step&) const = default;
    };
    explicit PriceLadder(const QString& key);
    void setSteps(std::vector<Step> steps);
    const std::vector<Step>& steps() const { return steps_; }

    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }
    QString accessibleValue() const override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;

  private:
    // Used for the wished height and for painting alike, so the lines fill the box at any text
    // scale.
    double stepHeight() const { return 28 * look().textScale; }
    std::vector<Step> steps_;
};

std::vector<PriceLadder::Step> priceSteps(const ItemFigures& figures, const ItemTaxes& taxes);

/// Screens show taxes in whole tugriks.
QString taxAmountText(Hundredths amount);

}  // namespace zeq
