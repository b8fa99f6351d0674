/*
 * Works out, without painting, which column labels fit and where stacked values begin and end. The
 * step comes first; labelled then drops due labels too near the peak's or the last one shown,
 * measuring with the same textLeft that places them. Segments are worked out apart from this, as
 * heights above the foot.
 */
#include "app/reports/ui/charts/column_axis.h"

#include <algorithm>
#include <cmath>

namespace zeq {

namespace {

constexpr double betweenLabels = 8;
constexpr double betweenSegments = 2;

}  // namespace

int ColumnAxis::step() const {
    // An eighth of the columns, rounded up: 30 columns give a step of 4, so 8 labels.
    const int few = std::max(1, (columns + 7) / 8);
    if (widest <= slot()) return few;
    // The first label is pushed inwards, towards the second.
    const double apart = std::max(widest + betweenLabels, 1.5 * widest + betweenLabels / 2 - slot() / 2);
    // Slots of 10 and a widest label of 40 need 59 from label to label, so a step of 6.
    return std::max(few, static_cast<int>(std::ceil(apart / slot())));
}

double ColumnAxis::textLeft(int column, double textWidth) const {
    const double centred = (column + 0.5) * slot() - textWidth / 2;
    return std::clamp(centred, 0.0, std::max(0.0, width - textWidth));
}

std::vector<int> ColumnAxis::labelled(const std::vector<double>& labelWidths) const {
    const auto widthOf = [&](int column) { return labelWidths[static_cast<size_t>(column)]; };
    // The last label and the highest column's stand where the step doesn't keep them apart.
    const auto touches = [&](int one, int other) {
        const double left = textLeft(one, widthOf(one));
        const double otherLeft = textLeft(other, widthOf(other));
        return left < otherLeft + widthOf(other) + betweenLabels / 2 &&
               otherLeft < left + widthOf(one) + betweenLabels / 2;
    };
    const int step = this->step();
    std::vector<int> shown;
    for (int i = 0; i < columns; ++i) {
        // With a step of 4 and the peak at 13, columns 12 and 16 lose their labels.
        const bool isDue = i % step == 0 && std::abs(i - peak) >= step && !touches(i, peak);
        if (i == peak || (isDue && (shown.empty() || !touches(i, shown.back())))) shown.push_back(i);
    }
    return shown;
}

std::vector<ColumnSegment> columnSegments(const std::vector<qint64>& values, qint64 most, double height) {
    std::vector<ColumnSegment> segments;
    if (most <= 0 || height <= 0) return segments;
    double foot = 0;
    for (size_t i = 0; i < values.size(); ++i) {
        const double share = static_cast<double>(values[i]) / static_cast<double>(most) * height;
        if (share <= 0) continue;
        segments.push_back({static_cast<int>(i), foot, foot + share});
        foot += share;
    }
    for (size_t i = 0; i < segments.size(); ++i) {
        ColumnSegment& segment = segments[i];
        if (i + 1 < segments.size()) segment.to -= betweenSegments;
        segment.to = std::max(segment.to, segment.from + 1);
        // A negative value makes its column lower than what is drawn of it.
        segment.to = std::min(segment.to, std::max(height, 1.0));
    }
    // Of 110, 10 and -20, with most and height both 100, the first piece is cut to 100; the second
    // would start at 110, so it goes.
    std::erase_if(segments, [](const ColumnSegment& segment) { return segment.to <= segment.from; });
    return segments;
}

}  // namespace zeq
