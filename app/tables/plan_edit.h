#pragma once

#include <QRectF>
#include <vector>

namespace zeq {

// How tables are moved about on their plan, in its units.

constexpr double planStep = 20;

/// Stays on the plan.
QRectF movedTable(QRectF place, QPointF way);
/// By its lower right corner. A round table stays round.
QRectF resizedTable(QRectF place, QPointF way, bool isRound);
/// To the nearest crossing of the grid.
QRectF snappedPlace(QRectF place);
/// The same, but in line with a table that stands beside the grid.
QRectF alignedPlace(QRectF place, const std::vector<QRectF>& others);
QRectF snappedSize(QRectF place, bool isRound);

}  // namespace zeq
