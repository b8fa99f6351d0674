#pragma once

#include "app/kit/pill.h"
#include "app/kit/stepper.h"

namespace zeq {

/// A line of an order's totals; a discount's can be taken away.
class TotalsLine : public PartsControl {
    Q_OBJECT
  public:
    explicit TotalsLine(const QString& key, QWidget* parent = nullptr);
    void set(const QString& label, const QString& value);
    void setRemove(const QString& key, const QString& tip, Work removed);

    int partCount() const override { return hasWork() ? 1 : 0; }
    Part part(int index) const override;
    void pressPart(int) override { press(); }
    QString accessibleValue() const override { return value_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {120, wishedSize().height()}; }

  private:
    double labelWidth() const;

    QString label_;
    QString value_;
    QString removeKey_;
    QString removeTip_;
};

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

/// Something that can be edited in place, with a button behind it that takes it away.
QWidget* removableRow(QWidget* content, const QString& removeKey, const QString& tip, Work removed);

}  // namespace zeq
