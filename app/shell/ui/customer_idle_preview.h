#pragma once

#include "app/kit/control.h"

namespace zeq {

/// What the customer's screen shows between two sales, small, for its settings.
class CustomerIdlePreview : public Control {
    Q_OBJECT
  public:
    explicit CustomerIdlePreview(QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {320, 180}; }
    QSizeF leastSize() const override { return {120, 80}; }
};

}  // namespace zeq
