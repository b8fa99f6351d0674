#include "app/kit/motion/still.h"

#include <QPaintEngine>
#include <QPainter>

namespace zeq {

void Still::next(bool isMoving) {
    isMoving_ = isMoving;
    if (!isMoving) picture_ = {};
    // Qt leaves out what lies below a widget that paints every pixel.
    above_->setAttribute(Qt::WA_OpaquePaintEvent, !picture_.isNull());
}

void Still::paint(QPainter& painter, const QRegion& region) {
    if (!picture_.isNull()) return painter.drawImage(corner_, picture_);
    const QPaintDevice* device = painter.paintEngine()->paintDevice();
    const QRect all = above_->rect();
    if (!isMoving_ || device->devType() != QInternal::Image || !(QRegion(all) - region).isEmpty()) return;
    const QRect place = painter.deviceTransform().mapRect(QRectF(all)).toAlignedRect();
    // Widgets may begin between two of the screen's pixels.
    corner_ = painter.deviceTransform().inverted().map(QPointF(place.topLeft()));
    picture_ = static_cast<const QImage*>(device)->copy(place);
}

}  // namespace zeq
