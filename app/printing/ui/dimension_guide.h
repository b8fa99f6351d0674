#pragma once

#include "app/kit/control.h"

namespace zeq {

/// A dimension line beside a paper's preview, as long as it is told.
class DimensionGuide : public Control {
    Q_OBJECT
  public:
    DimensionGuide(const QString& key, Qt::Orientation direction, double length, const QString& caption,
                   QWidget* parent = nullptr);
    void set(double length, const QString& caption);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;

  private:
    Qt::Orientation direction_;
    double length_;
    QString caption_;
};

}  // namespace zeq
