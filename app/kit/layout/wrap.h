#pragma once

#include "app/kit/layout/unit_layout.h"

namespace zeq {

/// Members side by side that go on below when their row is full; those that expand take the rest of it. The
/// gap is units, in both directions.
class Wrap : public UnitLayout {
    Q_OBJECT
  public:
    explicit Wrap(double gap = 8, Qt::Alignment alignment = Qt::AlignLeft, QWidget* parent = nullptr);

    Wrap& add(QWidget* widget);
    Qt::Orientations expandingDirections() const override { return {}; }
    QSize sizeHint() const override;

  protected:
    int place(const QRect& box, bool moves) const override;

  private:
    int gap() const;

    double gap_;
    Qt::Alignment alignment_;
};

}  // namespace zeq
