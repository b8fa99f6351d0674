/*
 * Declares a row with at most one pressable part, which exists only while there is work to run;
 * pressing it goes through press() to that work.
 */
#pragma once

#include "app/kit/painted_parts.h"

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
    // The width may go down to 120, as paint() shrinks both texts to their room; the height keeps
    // its wish.
    QSizeF leastSize() const override { return {120, wishedSize().height()}; }

  private:
    double labelWidth() const;

    QString label_;
    QString value_;
    QString removeKey_;
    QString removeTip_;
};

}  // namespace zeq
