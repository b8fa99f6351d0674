#pragma once

#include "app/codes/codes.h"
#include "app/kit/control.h"

namespace zeq {

/// A QR code whose modules are whole pixels.
class QrCodeBox : public Control {
    Q_OBJECT
  public:
    QrCodeBox(const QString& key, double side, QWidget* parent = nullptr);
    /// A text too long for any code shows an empty box.
    void setText(const QString& text);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;

  private:
    double side_;
    std::optional<QrModules> modules_;
};

}  // namespace zeq
