/*
 * Paints the floor's grid and the outlined shapes that stand for tables, unsent lines and legend
 * swatches. Both painters are plain values that keep nothing between calls, and both save and
 * restore the QPainter, so its pen and hints come back unchanged.
 */
#include "app/tables/ui/plan_painters.h"

#include <QPainter>
#include <QPainterPath>
#include <cmath>

#include "app/kit/control.h"

namespace zeq {

namespace {

/// One pixel wide and sharp at any scale.
void useHairline(QPainter& painter, QColor colour) {
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(QPen(colour, 0));
}

// Slanted bands, as wide as the gaps between them. For a box 20 by 10 with stripes of 6, the first
// band spans -4 to 2 at the top and 6 to 12 at the bottom; leaning left swaps the two. Bands reach
// past the box, and the caller cuts them to its shape.
QPainterPath stripes(const DashedOutlineStyle& style, QRectF box) {
    const double wide = style.stripeWidth;
    const double lean = style.leansLeft ? box.height() : 0;
    QPainterPath path;
    for (double at = wide; at < box.width() + box.height() + 2 * wide; at += 2 * wide) {
        const double top = at - box.height() + lean;
        const double bottom = at - lean;
        path.addPolygon(
            QPolygonF({{top, 0}, {top + wide, 0}, {bottom + wide, box.height()}, {bottom, box.height()}})
                .translated(box.topLeft()));
        path.closeSubpath();
    }
    return path;
}

}  // namespace

void FloorGridPainter::paint(QPainter& painter, QRectF box, const QTransform& plan) const {
    // Lengths of the transformed axes, so a rotated plan keeps its true zoom. Spacing 20 at zoom 2
    // gives a step of 40.
    const double scale = std::max(std::hypot(plan.m11(), plan.m12()), std::hypot(plan.m21(), plan.m22()));
    const double step = spacing * scale;
    // Also when the plan's transform is broken.
    if (!(step >= 4)) return;
    const QColor minor = mixed(ground, line, strength);
    const QColor major = mixed(ground, line, std::min(2.2 * strength, 1.0));
    painter.save();
    const auto draw = [&](double shift, double length, auto lineAt) {
        // Starts at the first line inside the box: a shift of -50 with step 20 gives i = 3, drawn
        // at 10. As i counts from the plan's origin, the stronger lines move along with the plan.
        // Testing majorStep first avoids a division by zero.
        for (qint64 i = qCeil(-shift / step); static_cast<double>(i) * step + shift <= length; ++i) {
            useHairline(painter, majorStep >= 1 && i % majorStep == 0 ? major : minor);
            painter.drawLine(lineAt(static_cast<double>(i) * step + shift));
        }
    };
    draw(plan.dx(), box.width(),
         [&](double x) { return QLineF(box.left() + x, box.top(), box.left() + x, box.bottom()); });
    draw(plan.dy(), box.height(),
         [&](double y) { return QLineF(box.left(), box.top() + y, box.right(), box.top() + y); });
    painter.restore();
}

void DashedOutlinePainter::paint(QPainter& painter, QRectF box) const {
    const auto shape = [&](double inset) {
        const QRectF inside = box.adjusted(inset, inset, -inset, -inset);
        // The corner shrinks with the inset, 14 to 13 at an inset of 1, and never exceeds half the
        // shorter side.
        const double corner = std::clamp(radius - inset, 0.0, std::min(inside.width(), inside.height()) / 2);
        QPainterPath path;
        round ? path.addEllipse(inside) : path.addRoundedRect(inside, corner, corner);
        return path;
    };
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    // Cut paths have smooth edges, Qt's clipping hasn't.
    const QPainterPath whole = shape(0);
    painter.fillPath(whole, style.fill);
    if (style.stripe) painter.fillPath(whole.intersected(stripes(style, box)), *style.stripe);
    if (style.bottomBar) {
        QPainterPath bar;
        // Spans the lowest barHeight of the box; a box 60 high with a bar of 5 starts it at 55.
        // The intersection then follows the rounded corners.
        bar.addRect(box.adjusted(0, box.height() - barHeight, 0, 0));
        painter.fillPath(whole.intersected(bar), *style.bottomBar);
    }
    QPen pen(style.border, borderWidth, Qt::SolidLine, Qt::FlatCap);
    // 6 on, 4 off; Qt counts in widths of the pen.
    if (style.dashed) pen.setDashPattern({6 / borderWidth, 4 / borderWidth});
    // A stroke lies half on each side of its path, so insetting by half its width keeps the border
    // within the box.
    painter.strokePath(shape(borderWidth / 2), pen);
    painter.restore();
}

}  // namespace zeq
