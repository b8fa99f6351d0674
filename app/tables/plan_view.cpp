/*
 * Chooses scale and offset for looking at a plan, without keeping either.
 */
#include "app/tables/plan_view.h"

#include <algorithm>

namespace zeq {

PlanView fitView(QSizeF content, QSizeF room) {
    if (content.isEmpty() || room.isEmpty()) return {};
    const double scale = std::min(room.width() / content.width(), room.height() / content.height());
    return {{}, std::clamp(scale, PlanView::smallest, 1.0)};
}

PlanView zoomedAbout(const PlanView& view, QPointF place, double factor) {
    const double scale = std::clamp(view.scale * factor, PlanView::smallest, PlanView::largest);
    // Uses the clamped scale, so the view doesn't drift at the limits. From scale 1 to 2 about
    // 100, an offset of 0 becomes -100.
    return {place - (place - view.offset) * (scale / view.scale), scale};
}

QString zoomPercentText(double scale) {
    return QString::number(qRound(scale * 100)) + u'%';
}

}  // namespace zeq
