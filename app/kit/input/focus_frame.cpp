/*
 * Draws a ring around the control that has the focus. Before each paint of the window, and after a
 * change of focus, the frame works out the ring in the stage's pixels, takes its place in the
 * stacking order and repaints if the ring has changed. Without a visible control of this stage, or
 * without a mark from it, the frame hides.
 */
#include "app/kit/input/focus_frame.h"

#include <QApplication>
#include <QPainter>

#include "app/kit/control.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

/// Of the line, in units.
constexpr double thickness = 2;

/// The focus itself, or the field around an input that has it.
const Control* controlInFocus() {
    const QWidget* focus = QApplication::focusWidget();
    for (const QWidget* at = focus; at; at = at->parentWidget()) {
        const auto* control = qobject_cast<const Control*>(at);
        // The nearest control decides alone: where the focus lies deeper in it and isn't its
        // proxy, no frame is shown, not even around a control further up.
        if (control) return at == focus || at->focusProxy() == focus ? control : nullptr;
    }
    return nullptr;
}

}  // namespace

FocusFrame::FocusFrame(Stage& stage) : QWidget(&stage), stage_(stage) {
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
    stage.window()->installEventFilter(this);
    // A window's first paint asks nobody.
    connect(qApp, &QApplication::focusChanged, this, &FocusFrame::follow, Qt::QueuedConnection);
}

bool FocusFrame::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::UpdateRequest) follow();
    return false;
}

void FocusFrame::follow() {
    const Control* control = controlInFocus();
    const bool isHere = control && control->isVisible() && stage_.isAncestorOf(control);
    const auto line = isHere ? lineAround(*control) : std::nullopt;
    if (!line) return hide();
    standOn(control);
    setGeometry(line->box.toAlignedRect());
    if (std::exchange(line_, *line) != *line) update();
    show();
}

std::optional<FocusFrame::Line> FocusFrame::lineAround(const Control& control) const {
    const std::optional<FocusMark> mark = control.focusMark();
    if (!mark) return std::nullopt;
    const double unit = control.look().scale;
    QRectF box(mark->box.topLeft() * unit, mark->box.size() * unit);
    double scale = 1, opacity = 1;
    for (const QWidget* at = &control; at != &stage_; at = at->parentWidget()) {
        // What has scrolled away is left out: the frame closes around the rest.
        box &= at->rect();
        // An effect works in its widget's own coordinates, so it must be applied before the step
        // into the parent's. Scales and opacities multiply on the way: 0.5 inside 0.5 gives 0.25.
        if (const auto* effect = dynamic_cast<const MotionEffect*>(at->graphicsEffect())) {
            box = effect->placeOf(at->rect()).mapRect(box);
            scale *= effect->change().scale;
            opacity *= effect->change().opacity;
        }
        box.translate(at->pos());
    }
    if (box.width() < 1 || box.height() < 1) return std::nullopt;
    const double gap = mark->gap * unit * scale;
    // Capped at half the shorter side before the gap is added: with a box of 40 by 20, a radius of
    // 16 and a gap of 3, it is 10 + 3 = 13.
    const double radius = std::min({mark->radius * unit * scale, box.width() / 2, box.height() / 2}) + gap;
    box = box.adjusted(-gap, -gap, gap, gap) & QRectF(stage_.rect());
    const QColor colour = mark->colour.isValid() ? mark->colour : control.look().surface().accent;
    const QRectF above(mark->above.topLeft() * unit, mark->above.size() * unit);
    const QRegion covered = coveredPart(&control, control.rect()) + above.toAlignedRect();
    const QPoint corner = control.mapTo(&stage_, QPoint());
    return Line{box, radius, thickness * unit, withOpacity(colour, opacity), covered.translated(corner)};
}

// Above all that stands where the control stands, and below what opens or is said above that.
void FocusFrame::standOn(const QWidget* control) {
    // Relies on follow() having checked that the stage is an ancestor; otherwise the climb would
    // run past the top into null.
    while (control->parentWidget() != &stage_)
        control = control->parentWidget();
    const QObjectList& all = stage_.children();
    // Later children lie higher, so the first widget found here is the one right above the
    // control; if that is the frame itself, nothing needs to move.
    for (qsizetype i = all.indexOf(control) + 1; i < all.size(); ++i) {
        auto* above = qobject_cast<QWidget*>(all[i]);
        if (above == this) return;
        if (above && !above->isWindow()) return stackUnder(above);
    }
    raise();
}

void FocusFrame::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setClipRegion(QRegion(rect()) - line_.covered.translated(-pos()));
    Canvas(painter, stage_.look())
        .ring(line_.box.translated(-pos()), line_.radius, line_.colour, line_.width);
}

}  // namespace zeq
