#pragma once

#include <QColor>
#include <QRectF>
#include <vector>

class QPainter;

namespace zeq {

/// A piece of a ring, in radians clockwise from the top.
struct DonutArc {
    int place = 0;
    double from = 0;
    double sweep = 0;
};
/// The pieces of the positive values, a gap of 2 between them, as far as `progress` has uncovered them.
std::vector<DonutArc> donutArcs(const std::vector<double>& values, double radius, double progress);

/// A ring of values in turning colours.
struct DonutRingPainter {
    std::vector<double> values;
    std::vector<QColor> colours;
    QColor track;
    double width = 22;
    double progress = 1;

    void paint(QPainter& painter, QRectF box) const;
};

}  // namespace zeq
