#pragma once

#include "app/kit/buttons/stepper.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

/// One kind of banknote in the drawer: how many, and what they make.
class CashCountRow : public Control {
    Q_OBJECT
  public:
    /// The keys of the total and the stepper are the row's with "-total" and "-count".
    CashCountRow(const QString& key, const QString& note, ColourKey colour, QWidget* parent = nullptr);
    void set(int count, const QString& total, KitStepper::Steps steps);
    /// Its count is being typed.
    void setHighlighted(bool highlighted);

    QString accessibleValue() const override { return total_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    double radius() const override { return 18; }
    const Shadows* shadows() const override;
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    bool isCompact() const { return look().layout() == ScreenLayout::tall; }
    double side() const { return isCompact() ? 8 : 12; }
    QSizeF badge() const { return isCompact() ? QSizeF(82, 32) : QSizeF(108, 38); }
    double totalWidth() const { return isCompact() ? 92 : 130; }
    void arrange();

    QString note_;
    QString total_;
    ColourKey colour_;
    int count_ = 0;
    KitStepper* stepper_;
    Glide highlight_;
};

}  // namespace zeq
