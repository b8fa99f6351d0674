/*
 * Turns values into arcs and strokes them over a full track. donutArcs shares one turn among the
 * positive values and cuts it off at the progress; paint changes the radians into Qt's degrees.
 * Values of 0 or less get no arc but still count as places, so the colours after them don't shift.
 */
#include "app/reports/ui/charts/donut_ring.h"

#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <numbers>

namespace zeq {

namespace {

constexpr double turn = 2 * std::numbers::pi;
constexpr double least = 0.001;

}  // namespace

std::vector<DonutArc> donutArcs(const std::vector<double>& values, double radius, double progress) {
    double total = 0;
    int drawn = 0;
    for (const double value : values) {
        if (value <= 0) continue;
        total += value;
        ++drawn;
    }
    const double gap = drawn < 2 ? 0 : 2 / radius;
    std::vector<DonutArc> arcs;
    double from = 0;
    for (size_t i = 0; i < values.size(); ++i) {
        if (values[i] <= 0) continue;
        const double whole = values[i] / total * turn;
        const double uncovered = std::clamp(progress * turn - from, 0.0, whole);
        if (uncovered > 0) {
            // An arc still being uncovered loses only the half gap at its start. With 1 and 3 at
            // half progress, the second has 90 of its 270 degrees, less that half gap.
            const double sweep = uncovered >= whole ? whole - gap : uncovered - gap / 2;
            arcs.push_back({static_cast<int>(i), from + gap / 2, std::max(sweep, least)});
        }
        from += whole;
    }
    return arcs;
}

void DonutRingPainter::paint(QPainter& painter, QRectF box) const {
    // The pen is centred on the circle, so a box of 160 and a width of 22 give a diameter of 138.
    const double side = std::min(box.width(), box.height()) - width;
    const QRectF circle(box.center() - QPointF(side, side) / 2, QSizeF(side, side));
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(track, width, Qt::SolidLine, Qt::FlatCap));
    painter.drawEllipse(circle);
    for (const DonutArc& arc : donutArcs(values, side / 2, progress)) {
        const QColor colour = colours[static_cast<size_t>(arc.place) % colours.size()];
        painter.setPen(QPen(colour, width, Qt::SolidLine, Qt::FlatCap));
        if (arc.sweep > turn - least) {
            painter.drawEllipse(circle);
            continue;
        }
        // Qt counts degrees against the clock, from three o'clock.
        const double start = 90 - arc.from * 360 / turn;
        QPainterPath path;
        // Without this, arcTo would draw a line from the path's origin to the arc.
        path.arcMoveTo(circle, start);
        path.arcTo(circle, start, -arc.sweep * 360 / turn);
        painter.drawPath(path);
    }
    painter.restore();
}

}  // namespace zeq
