/*
 * Wraps a paint function in a control of fixed size, so that a picture can stand in a layout.
 */
#include "app/kit/marks/drawing.h"

namespace zeq {

Drawing::Drawing(QSizeF size, Paint paint, QWidget* parent)
    : Control({}, parent), size_(size), paint_(std::move(paint)) {
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void Drawing::paint(Canvas& canvas, QRectF box) {
    // Set before the function runs, so that what it paints fades as a whole.
    if (!isEnabled()) canvas.painter.setOpacity(0.6);
    paint_(canvas, box);
}

Drawing* plainIcon(KitIconName icon, double size, ThemeColour colour) {
    // The colour is looked up at each paint, so the icon follows a changed theme. The drawing has
    // no parent yet: whoever takes it must give it one.
    return new Drawing({size, size}, [icon, colour = std::move(colour)](Canvas& canvas, QRectF box) {
        canvas.icon(box, icon, colour.in(*canvas.look.theme));
    });
}

}  // namespace zeq
