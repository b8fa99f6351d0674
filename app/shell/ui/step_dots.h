#pragma once

#include "app/kit/control.h"

namespace zeq {

/// Three dots lit one after another at each check.
class StepDots : public Control {
    Q_OBJECT
  public:
    explicit StepDots(QWidget* parent = nullptr);
    void ping();
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {30, 6}; }

  private:
    Glide way_;
};

}  // namespace zeq
