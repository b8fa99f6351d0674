#pragma once

#include "app/kit/control.h"
#include "app/kit/look/theme_role.h"

namespace zeq {

/// A picture of a fixed size that does nothing: taps go through it.
class Drawing : public Control {
    Q_OBJECT
  public:
    using Paint = std::function<void(Canvas& canvas, QRectF box)>;
    Drawing(QSizeF size, Paint paint, QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return size_; }

  private:
    QSizeF size_;
    Paint paint_;
};

/// An icon alone.
Drawing* plainIcon(KitIconName icon, double size, ThemeColour colour);

}  // namespace zeq
