#pragma once

#include "app/kit/control.h"

namespace zeq {

/// Rows without content and a sheen that crosses them, while a list loads. It fills its place.
class SkeletonList : public Control {
    Q_OBJECT
  public:
    explicit SkeletonList(const QString& key = {}, QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::ProgressBar; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;

  private:
    Loop sheen_;
};

}  // namespace zeq
