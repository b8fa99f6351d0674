/*
 * Paints the switch, the check box and the radio mark straight onto a canvas. They hold no state:
 * the caller passes `on`, and values between 0 and 1 give the steps of an animation.
 */
#include "app/kit/marks/choice_marks.h"

#include "app/kit/brand/brand_marks.h"

namespace zeq {

namespace {

// The outline colour turns into the accent as `on` grows; a disabled mark is then mixed towards
// the well.
QColor ground(const Canvas& canvas, double on, bool enabled) {
    const SurfaceTheme& theme = canvas.surface();
    const QColor colour = mixed(canvas.colours().fieldOutline, canvas.look.theme->accentGround, on);
    return enabled ? colour : mixed(colour, theme.well, 0.6);
}

}  // namespace

void paintSwitch(Canvas& canvas, QRectF box, double on, bool enabled) {
    const SurfaceTheme& theme = canvas.surface();
    const QColor off = canvas.look.theme->dark ? theme.outline : theme.accentLine;
    const QColor track = mixed(off, canvas.look.theme->accentGround, on);
    canvas.fill(box, 999, enabled ? track : mixed(track, theme.well, 0.55));
    const double knob = box.height() - 6;
    // The knob keeps 3 from the edges: in a box of 46 by 28 it is 22 wide and its left side
    // travels 18, from 3 to 21.
    const QRectF circle(box.left() + 3 + on * (box.width() - knob - 6), box.top() + 3, knob, knob);
    if (enabled) canvas.shadow(circle, 999, theme.shadowCard);
    canvas.fill(circle, 999, withOpacity(QColor(Qt::white), enabled ? 1 : 0.7));
}

void paintCheckBox(Canvas& canvas, QRectF box, double on, bool enabled) {
    const QColor colour = ground(canvas, on, enabled);
    // Part way, the fading ring's place is taken by a fill that gains opacity; at 1 the fill alone
    // is left.
    if (on < 1) canvas.ring(box, 7, colour, 2);
    if (on > 0) canvas.fill(box, 7, withOpacity(colour, on));
    paintStrokeCheck(canvas.painter, box.adjusted(1, 1, -1, -1), on, Qt::white);
}

void paintRadioMark(Canvas& canvas, QRectF box, double on, bool enabled) {
    const QColor colour = ground(canvas, on, enabled);
    canvas.ring(box, 999, colour, 2);
    // The dot grows from the middle to half the width: 11 in a box of 22.
    const double size = box.width() * 0.5 * on;
    if (on > 0) canvas.fill({box.center() - QPointF(size, size) / 2, QSizeF(size, size)}, 999, colour);
}

}  // namespace zeq
