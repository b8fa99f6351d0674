#pragma once

#include "app/kit/layout/unit_layout.h"

namespace zeq {

/// Buttons that share the whole width as their words need it, so that all have letters of one size. Where
/// these would be smaller than plain ones, the buttons take two rows.
class ButtonRow : public UnitLayout {
    Q_OBJECT
  public:
    explicit ButtonRow(double gap = 8, QWidget* parent = nullptr);

    ButtonRow& add(QWidget* button);
    Qt::Orientations expandingDirections() const override { return Qt::Horizontal; }
    QSize sizeHint() const override;

  protected:
    int place(const QRect& box, bool moves) const override;

  private:
    double gap_;
};

}  // namespace zeq
