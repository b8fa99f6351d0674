/*
 * Draws shapes, soft shadows and texts for a card in units, with scale_ pixels to each unit.
 * Shapes go to the painter as they are, while shadows and texts are worked out in screen pixels
 * and put back at unit places, which needs a painter that is itself scaled by scale_. round and
 * stroke set both pen and brush and leave them set.
 */
#include "launcher/card/card_canvas.h"

#include <QFontMetricsF>
#include <QPainterPath>
#include <algorithm>
#include <cmath>

#include "app/core/literals.h"

namespace zeq::cardwin {

namespace {

/// From a point to the edge of a rounded box; negative inside.
qreal roundDist(QPointF point, const QRectF& box, qreal radius) {
    const qreal r = std::min({radius, box.width() / 2, box.height() / 2});
    const qreal x = std::abs(point.x() - box.center().x()) - box.width() / 2 + r;
    const qreal y = std::abs(point.y() - box.center().y()) - box.height() / 2 + r;
    // In a box of 100 × 40 with radius 10 the centre has x = -40 and y = -10, so the result is 0 -
    // 10 - 10 = -20: the nearest edge is 20 away.
    return std::hypot(std::max(x, 0.0), std::max(y, 0.0)) + std::min(std::max(x, y), 0.0) - r;
}

}  // namespace

void Canvas::round(const QRectF& box, qreal radius, const QBrush& fill) {
    const qreal r = std::min({radius, box.width() / 2, box.height() / 2});
    painter_.setPen(Qt::NoPen);
    painter_.setBrush(fill);
    painter_.drawRoundedRect(box, r, r);
}

void Canvas::shadow(const QColor& colour, QRectF box, qreal radius, qreal down, qreal blur, qreal strength) {
    box.translate(0, down);
    // The shadow ends half a blur outside the box; one unit more is left to spare.
    const qreal margin = 1 + blur / 2;
    const QRectF reach = box.adjusted(-margin, -margin, margin, margin);
    const QRect pixels = QRectF(reach.topLeft() * scale_, reach.size() * scale_).toAlignedRect();
    QImage image(pixels.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const QPointF centre = (QPointF(pixels.topLeft()) + QPointF(x + 0.5, y + 0.5)) / scale_;
            // Half at the edge, 1 from half a blur inside, 0 from half a blur outside; `blur` must
            // be above 0.
            const qreal s = std::clamp(0.5 - roundDist(centre, box, radius) / blur, 0.0, 1.0);
            // Smoothed at both ends: s = 0.25 becomes about 0.156.
            const int alpha = qRound(255 * strength * s * s * (3 - 2 * s));
            line[x] = qPremultiply(qRgba(colour.red(), colour.green(), colour.blue(), alpha));
        }
    }
    painter_.drawImage(QRectF(QPointF(pixels.topLeft()) / scale_, QSizeF(pixels.size()) / scale_), image);
}

void Canvas::stroke(const QPolygonF& points, const QColor& colour, qreal width) {
    painter_.setBrush(Qt::NoBrush);
    painter_.setPen(QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    // A polyline needs two points; a single one becomes a round dot as wide as the pen.
    if (points.size() == 1) {
        painter_.drawPoint(points.first());
    } else {
        painter_.drawPolyline(points);
    }
}

void Canvas::fill(const QPainterPath& path, const QColor& colour) {
    painter_.fillPath(path, colour);
}

QFont Canvas::screenFont(Font font) const {
    QFont result;
    result.setFamilies({u"Segoe UI"_s, u"Manrope"_s});
    result.setPixelSize(qRound(font.size * scale_));
    result.setWeight(QFont::Weight(font.weight));
    return result;
}

void Canvas::text(const QRectF& box, const QString& text, Font font, const QColor& colour,
                  Qt::Alignment align) {
    const QFont set = screenFont(font);
    const QRectF pixels(box.topLeft() * scale_, box.size() * scale_);
    painter_.save();
    // Undoes the painter's scale, as the font already has its size in pixels.
    painter_.scale(1 / scale_, 1 / scale_);
    painter_.setFont(set);
    painter_.setPen(colour);
    painter_.drawText(pixels, int(align | Qt::AlignVCenter) | Qt::TextSingleLine,
                      QFontMetricsF(set).elidedText(text, Qt::ElideRight, pixels.width()));
    painter_.restore();
}

qreal Canvas::measure(const QString& text, Font font) const {
    return QFontMetricsF(screenFont(font)).horizontalAdvance(text) / scale_;
}

}  // namespace zeq::cardwin
