#pragma once

#include <QPointF>
#include <QSizeF>
#include <QString>

namespace zeq {

/// How a floor plan is looked at: where its origin lies on the screen, and how large it is drawn.
struct PlanView {
    static constexpr double smallest = 0.5, largest = 2;

    QPointF offset;
    double scale = 1;
    bool operator==(const PlanView&) const = default;

    QPointF onScreen(QPointF place) const { return offset + scale * place; }
    QPointF onPlan(QPointF place) const { return (place - offset) / scale; }
};

/// The whole plan from its top left corner, as far as that can be read; never enlarged.
PlanView fitView(QSizeF content, QSizeF room);
/// What lies at the place stays there.
PlanView zoomedAbout(const PlanView& view, QPointF place, double factor);
/// "80%"
QString zoomPercentText(double scale);

}  // namespace zeq
