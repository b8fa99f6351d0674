/*
 * Works out where a table lands and how large it gets when it is dragged. Each function takes the
 * rectangle by value and gives back a changed one, so nothing is shared between calls.
 */
#include "app/tables/plan_edit.h"

#include <algorithm>
#include <cmath>

namespace zeq {

namespace {

constexpr double farthest = 8000, smallest = 80, largest = 1600;

// Halfway goes away from zero: 50 becomes 60.
double toGrid(double value) {
    return std::round(value / planStep) * planStep;
}

// The top left corner stays. Both sides are clamped before the longer one is chosen, so a round
// table keeps within the limits, too.
QRectF withSize(QRectF place, double width, double height, bool isRound) {
    width = std::clamp(width, smallest, largest);
    height = std::clamp(height, smallest, largest);
    if (isRound) width = height = std::max(width, height);
    return {place.topLeft(), QSizeF(width, height)};
}

}  // namespace

QRectF movedTable(QRectF place, QPointF way) {
    place.moveTo(std::clamp(place.x() + way.x(), 0.0, farthest),
                 std::clamp(place.y() + way.y(), 0.0, farthest));
    return place;
}

QRectF resizedTable(QRectF place, QPointF way, bool isRound) {
    return withSize(place, place.width() + way.x(), place.height() + way.y(), isRound);
}

QRectF snappedPlace(QRectF place) {
    place.moveTo(toGrid(place.x()), toGrid(place.y()));
    return place;
}

QRectF alignedPlace(QRectF place, const std::vector<QRectF>& others) {
    QPointF to = snappedPlace(place).topLeft();
    for (const QRectF& other : others) {
        // Measured from the place before snapping, each axis for itself: at 41, a neighbour at 47
        // wins over the grid's 40. Of several near ones the last counts.
        if (std::abs(other.x() - place.x()) < planStep / 2) to.setX(other.x());
        if (std::abs(other.y() - place.y()) < planStep / 2) to.setY(other.y());
    }
    place.moveTo(to);
    return place;
}

QRectF snappedSize(QRectF place, bool isRound) {
    return withSize(place, toGrid(place.width()), toGrid(place.height()), isRound);
}

}  // namespace zeq
