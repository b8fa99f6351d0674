/*
 * Paints a plan through an offset and a scale and lets a person change both. Wheel, pinch and the
 * two zoom buttons go through zoom(), while a press that moves becomes a pan here or a drag of the
 * subclass. Each change of the view ends in moveTo(), which also refreshes the zoom label and
 * buttons. isKept_ decides whether a resize fits the plan anew or leaves the view alone. Mouse
 * positions are divided by the look's scale first, to share their unit with box() and the offset.
 */
#include "app/tables/ui/floor_viewport.h"

#include <QGestureEvent>
#include <QPainterPath>
#include <QScroller>
#include <QWheelEvent>

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/tables/ui/plan_painters.h"

namespace zeq {

namespace {

/// Units that a finger may tremble.
constexpr double steady = 8;
// One button multiplies by this and the other divides, so 1 becomes 1.25 and then 1 again while no
// limit cuts in.
constexpr double step = 1.25;

/// The finger moves something here: the page around it stays.
void holdPage(const QWidget* plan) {
    for (QWidget* above = plan->parentWidget(); above; above = above->parentWidget()) {
        // Asked first, because QScroller::scroller() would create a scroller for a widget that has
        // none.
        if (QScroller::hasScroller(above)) QScroller::scroller(above)->stop();
    }
}

}  // namespace

FloorViewport::FloorViewport(const QString& prefix, QWidget* parent)
    : PartsControl(prefix + u"-viewport"_s, parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    grabGesture(Qt::PinchGesture);
    const auto button = [&](const QString& name, KitIconName icon, const QString& tip, auto work) {
        auto* made = iconOnlyButton(prefix + name, icon, tip, KitIconButtonStyle::plain, 36);
        made->whenPressed(work);
        return made;
    };
    // Worked out at each press, since the box has no final size while the widget is being built.
    const auto middle = [this] { return box().center(); };
    smaller_ =
        button(u"-zoom-out"_s, KitIconName::minus, u"Жижигрүүлэх"_s, [=, this] { zoom(middle(), 1 / step); });
    larger_ = button(u"-zoom-in"_s, KitIconName::plus, u"Томруулах"_s, [=, this] { zoom(middle(), step); });
    auto* whole = button(u"-zoom-fit"_s, KitIconName::fitScreen, u"Бүгдийг харах"_s, [this] { fit(); });
    percent_ = new Label({}, {.size = 13, .weight = TextWeight::bold, .tabular = true},
                         {.alignment = Qt::AlignCenter});
    percent_->setObjectName(prefix + u"-zoom"_s);
    auto* surface = new Surface(&SurfaceTheme::card, 14, nullptr, {}, this);
    surface->setOutline(&SurfaceTheme::outline);
    // A press on a button that can't act would begin to move the plan.
    surface->setAttribute(Qt::WA_NoMousePropagation);
    row(surface)->insets(2).add(smaller_).add(percent_).add(larger_).add(whole);
    buttons_ = surface;
    // Comes last: it writes to the label, switches both zoom buttons and places buttons_, so all
    // of them must exist.
    showZoom();
}

// A kept view isn't moved by a new size, but the size is remembered for fit() and for the check at
// the start of a pan.
void FloorViewport::setContentSize(QSizeF size) {
    if (size == content_) return;
    content_ = size;
    if (!isKept_) moveTo(fitView(content_, box().size()));
}

// Doesn't call viewChanged_, so restoring a saved view isn't reported as a person's move.
void FloorViewport::setView(const std::optional<PlanView>& saved) {
    isKept_ = saved.has_value();
    moveTo(saved ? *saved : fitView(content_, box().size()));
}

void FloorViewport::setGrid(const Grid& grid) {
    grid_ = grid;
    update();
}

FocusMark FloorViewport::tableMark(QRectF place, bool isRound) const {
    return {onScreen(place), isRound ? 999 : 14 * view_.scale, 4};
}

QRectF FloorViewport::onScreen(QRectF place) const {
    return {view_.onScreen(place.topLeft()), place.size() * view_.scale};
}

void FloorViewport::moveTo(const PlanView& view) {
    view_ = view;
    showZoom();
    update();
}

void FloorViewport::showZoom() {
    percent_->setText(zoomPercentText(view_.scale));
    // Repeated multiplying can end a hair beside a limit. The margin of 0.001 still counts that as
    // reached, so the button doesn't stay enabled with nothing left to do.
    smaller_->setEnabled(view_.scale > PlanView::smallest + 0.001);
    larger_->setEnabled(view_.scale < PlanView::largest - 0.001);
    // The new percent text can change the width of the button bar, which hangs on the right edge.
    arrange();
}

void FloorViewport::zoom(QPointF place, double factor) {
    isKept_ = true;
    moveTo(zoomedAbout(view_, place, factor));
    if (viewChanged_) viewChanged_(view_);
}

// The fitted view counts as chosen: unlike after setView() with none, a later resize doesn't fit
// it again.
void FloorViewport::fit() {
    isKept_ = true;
    moveTo(fitView(content_, box().size()));
    if (viewChanged_) viewChanged_(view_);
}

void FloorViewport::revealPart(int index) {
    if (!isVisible()) return;
    if (const QRectF place = part(index).box; !box().contains(place)) {
        constexpr double edge = 8;
        const QRectF room = box().adjusted(edge, edge, -edge, -edge);
        // The shift along one axis. In a room from 8 to 300, a part from -20 to 60 moves by 28,
        // one from 250 to 340 by -40, and one inside by 0. A part longer than the room is aligned
        // at its beginning.
        const auto way = [](double from, double to, double first, double last) {
            return from < first || to - from > last - first ? first - from : std::min(last - to, 0.0);
        };
        const QPointF shift(way(place.left(), place.right(), room.left(), room.right()),
                            way(place.top(), place.bottom(), room.top(), room.bottom()));
        // Neither sets isKept_ nor calls viewChanged_, as no person moved the plan. The part's box
        // is asked for again below because this may have shifted it.
        moveTo({view_.offset + shift, view_.scale});
    }
    // In a low window the page around the plan scrolls, too.
    revealInScrollArea(this, part(index).box);
}

void FloorViewport::focusInEvent(QFocusEvent* event) {
    PartsControl::focusInEvent(event);
    // Focus from a click is left out: the plan would move away under the pointer.
    const bool isByKey = event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
    if (isByKey && currentPart() >= 0) revealPart(currentPart());
}

void FloorViewport::paint(Canvas& canvas, QRectF box) {
    QPainter& painter = canvas.painter;
    painter.save();
    QPainterPath frame;
    frame.addRoundedRect(box, 18, 18);
    painter.setClipPath(frame);
    const SurfaceTheme& theme = canvas.surface();
    painter.fillRect(box, theme.panel);
    const FloorGridPainter grid{.ground = theme.panel,
                                .line = theme.outline,
                                .spacing = grid_.step,
                                .strength = grid_.strength,
                                .majorStep = grid_.major};
    // The grid gets the view as a transform while the painter is still unscaled. If the painter
    // were moved before this, the view would apply twice. With offset (30, 10) and scale 2, the
    // plan's (5, 5) lands on (40, 20).
    grid.paint(painter, box,
               QTransform::fromTranslate(view_.offset.x(), view_.offset.y()).scale(view_.scale, view_.scale));
    painter.translate(view_.offset);
    painter.scale(view_.scale, view_.scale);
    // A copy, so the limited text size holds for the plan alone.
    Look look = canvas.look;
    look.textScale = planTextScale();
    Canvas plan(painter, look);
    paintPlan(plan);
    painter.restore();
    // Drawn after restore(), so the outline keeps its width at any zoom and isn't cut by the clip.
    canvas.ring(box, 18, theme.outline, 1);
}

void FloorViewport::arrange() {
    const Look& look = this->look();
    buttons_->resize(buttons_->sizeHint());
    buttons_->move(width() - buttons_->width() - look.px(8), height() - buttons_->height() - look.px(8));
}

void FloorViewport::resizeEvent(QResizeEvent* event) {
    PartsControl::resizeEvent(event);
    // moveTo() reaches arrange() through showZoom(), so the buttons are placed on both paths.
    if (isKept_)
        arrange();
    else
        moveTo(fitView(content_, box().size()));
}

bool FloorViewport::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) arrange();
    if (event->type() != QEvent::Gesture) return PartsControl::event(event);
    auto* pinch = static_cast<QPinchGesture*>(static_cast<QGestureEvent*>(event)->gesture(Qt::PinchGesture));
    if (!pinch) return false;
    forgetPress();
    gesture_ = Gesture::none;
    // The factor is the change since the last pinch event, not since the start, so it can be
    // multiplied onto the current scale each time.
    zoom(QPointF(mapFromGlobal(pinch->centerPoint().toPoint())) / look().scale, pinch->scaleFactor());
    return true;
}

void FloorViewport::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return event->ignore();
    PartsControl::mousePressEvent(event);
    gesture_ = Gesture::pressed;
    pressedAt_ = lastAt_ = event->position() / look().scale;
}

void FloorViewport::mouseMoveEvent(QMouseEvent* event) {
    const QPointF at = event->position() / look().scale;
    if (gesture_ == Gesture::none) return PartsControl::mouseMoveEvent(event);
    if (gesture_ == Gesture::pressed) {
        // The two axes are added: 5 and 2 make 7 and still count as a press, 5 and 3 make 8 and
        // begin a move.
        if ((at - pressedAt_).manhattanLength() < steady) return;
        forgetPress();
        // Asks about the place of the press, not the present one, so that the thing first touched
        // is the one dragged.
        gesture_ = beginDrag(view_.onPlan(pressedAt_)) ? Gesture::drags : Gesture::pans;
        // A plan that is already seen whole has little to pan, so the page around it may go on
        // scrolling.
        const bool isWhole = view_.scale <= fitView(content_, box().size()).scale + 0.001;
        if (gesture_ == Gesture::drags || !isWhole) holdPage(this);
    }
    // At the first move lastAt_ is still the place of the press, so the way spent on the threshold
    // isn't lost.
    const QPointF way = at - std::exchange(lastAt_, at);
    // The subclass gets plan units: 30 at scale 1.5 are 20. The offset below is not in plan units
    // and takes the way undivided.
    if (gesture_ == Gesture::drags) return drag(way / view_.scale);
    isKept_ = true;
    moveTo({view_.offset + way, view_.scale});
}

void FloorViewport::mouseReleaseEvent(QMouseEvent* event) {
    // Reset before any callback runs. A press that never moved goes on to PartsControl.
    const Gesture gesture = std::exchange(gesture_, Gesture::none);
    if (gesture == Gesture::drags) return endDrag();
    if (gesture == Gesture::pans && viewChanged_) return viewChanged_(view_);
    PartsControl::mouseReleaseEvent(event);
}

void FloorViewport::wheelEvent(QWheelEvent* event) {
    if (!wheelZooms_ && !(event->modifiers() & Qt::ControlModifier)) return event->ignore();
    // A usual wheel notch of 120 gives about 1.2, and -120 its inverse, so a notch back undoes a
    // notch forth. Small touchpad steps give factors close to 1.
    zoom(event->position() / look().scale, std::pow(1.0015, event->angleDelta().y()));
}

}  // namespace zeq
