/*
 * Draws the kit's basic shapes in units and computes the boxes and gradients that go with them.
 * Filled boxes and rings first go to paintRoundBox, which gets the density in device pixels; if it
 * returns false, QPainter draws the shape instead. Wells and hairlines are built from these two.
 */
#include "app/kit/look/canvas.h"

#include "app/kit/look/round_box.h"

namespace zeq {

// Device pixels per unit: a scale of 0.8 on a screen with ratio 2 gives 1.6.
static double densityOf(const Canvas& canvas) {
    return canvas.look.scale * canvas.painter.device()->devicePixelRatio();
}

void Canvas::fill(QRectF box, double radius, const QBrush& brush) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(brush);
    // Gradients skip this way, since only a single colour is passed on.
    if (brush.style() == Qt::SolidPattern &&
        paintRoundBox(painter, densityOf(*this), box, radius, brush.color()))
        return;
    const double round = std::min({radius, box.width() / 2, box.height() / 2});
    painter.drawRoundedRect(box, round, round);
}

void Canvas::well(QRectF box, double radius, double opacity) {
    fill(box, radius, withOpacity(surface().well, opacity));
    hairline(box, radius, withOpacity(look.theme->wellLine, opacity));
}

void Canvas::hairline(QRectF box, double radius, QColor colour) {
    // One window pixel in units: at a scale of 0.8 it is 1.25.
    if (colour.isValid()) ring(box, radius, colour, 1 / look.scale);
}

void Canvas::ring(QRectF box, double radius, QColor colour, double width) {
    painter.setPen(QPen(colour, width));
    painter.setBrush(Qt::NoBrush);
    if (paintRoundBox(painter, densityOf(*this), box, radius, colour, width)) return;
    // A pen paints half its width to either side of the line, so line and radius move inwards by
    // half. A ring of width 2 and radius 14 runs 1 inside the edge with radius 13.
    const QRectF line = box.adjusted(width / 2, width / 2, -width / 2, -width / 2);
    const double round = std::max(0.0, std::min({radius, box.width() / 2, box.height() / 2}) - width / 2);
    painter.drawRoundedRect(line, round, round);
}

QRectF between(QRectF from, QRectF to, double share) {
    const auto part = [share](double a, double b) { return a + (b - a) * share; };
    return {part(from.x(), to.x()), part(from.y(), to.y()), part(from.width(), to.width()),
            part(from.height(), to.height())};
}

QLinearGradient diagonalAccentGradient(const SurfaceTheme& theme, QRectF box) {
    QLinearGradient gradient(box.topLeft(), box.bottomRight());
    gradient.setColorAt(0, theme.accentBright);
    gradient.setColorAt(1, theme.accentDeep);
    return gradient;
}

QLinearGradient selectedRowGradient(const AppTheme& theme, QRectF box) {
    QLinearGradient gradient(box.topLeft(), box.bottomLeft());
    gradient.setColorAt(0, theme.accentGround);
    gradient.setColorAt(1, theme.surface.accentDeep);
    return gradient;
}

}  // namespace zeq
