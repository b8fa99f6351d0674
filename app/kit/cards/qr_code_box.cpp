/*
 * Shows a text as a QR code, or a white box when there is none. The modules are worked out once in
 * setText(), and painting only fits them into the box in device pixels.
 */
#include "app/kit/cards/qr_code_box.h"

#include "app/core/literals.h"

namespace zeq {

QrCodeBox::QrCodeBox(const QString& key, double side, QWidget* parent) : Control(key, parent), side_(side) {
    setAccessibleName(u"QR"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void QrCodeBox::setText(const QString& text) {
    modules_ = text.isEmpty() ? std::nullopt : qrModules(text);
    updateGeometry();
    update();
}

// Half a code is none.
QSizeF QrCodeBox::wishedSize() const {
    // At least one unit for each module and the quiet zone, even if `side_` is smaller.
    const double side = std::max<double>(side_, modules_ ? modules_->size + 2 * qrQuietZone : 0);
    return {side, side};
}

void QrCodeBox::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, 0, Qt::white);
    if (!modules_) return;
    const double scale = canvas.look.scale;
    const int pixels = qRound(box.width() * scale);
    // Rounded down to whole pixels: 200 pixels for 33 modules give cells of 6, and the 2 left over
    // are halved into a corner of 1.
    const int cell = std::max(1, pixels / (modules_->size + 2 * qrQuietZone));
    const int corner = (pixels - cell * (modules_->size + 2 * qrQuietZone)) / 2;
    // Undoes the look's scale, because `corner` and `cell` count pixels.
    canvas.painter.scale(1 / scale, 1 / scale);
    paintQr(canvas.painter, QPointF(corner, corner), *modules_, cell);
}

}  // namespace zeq
