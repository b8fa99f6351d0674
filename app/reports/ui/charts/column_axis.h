#pragma once

#include <QtGlobal>
#include <vector>

namespace zeq {

/// Where a column chart's columns and their texts stand. Labels that would touch are left out, and the
/// highest column keeps its own.
struct ColumnAxis {
    int columns = 0;
    int peak = 0;
    double width = 0;
    /// The widest axis label.
    double widest = 0;

    double slot() const { return width / columns; }
    int step() const;
    /// The left edge of a text: centred on its column, yet inside the chart.
    double textLeft(int column, double textWidth) const;
    /// The columns whose labels show, from left to right.
    std::vector<int> labelled(const std::vector<double>& labelWidths) const;
};

/// A drawn piece of a column, measured up from its foot.
struct ColumnSegment {
    int series = 0;
    double from = 0;
    double to = 0;
};
/// From the foot up; `most` is the total of the chart's highest column, which is `height` high.
std::vector<ColumnSegment> columnSegments(const std::vector<qint64>& values, qint64 most, double height);

}  // namespace zeq
