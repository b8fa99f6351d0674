/*
 * Paints rounded areas in colours of the theme, with the shadows of what stands on them. Colours
 * and the shadow are kept as references into the theme and looked up at each use, so that they
 * follow the theme of the moment. The setters store a value and announce the change; paint() then
 * mixes hover and pressure in, but only for a surface with work.
 */
#include "app/kit/layout/surface.h"

#include <QPaintEvent>

#include "app/kit/motion/motion_effect.h"

namespace zeq {

Surface::Surface(ThemeColour colour, double radius, Shadows SurfaceTheme::*shadow, const QString& key,
                 QWidget* parent)
    : Control(key, parent), colour_(std::move(colour)), radius_(radius), shadow_(shadow) {
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
}

void Surface::setColour(ThemeColour colour) {
    colour_ = std::move(colour);
    update();
}

void Surface::setRadius(double radius) {
    radius_ = radius;
    stateChanged();
}

void Surface::setShadow(Shadows SurfaceTheme::*shadow) {
    shadow_ = shadow;
    stateChanged();
}

void Surface::setOutline(ThemeColour colour, double width) {
    outline_ = std::move(colour);
    outlineWidth_ = width;
    update();
}

const Shadows* Surface::shadows() const {
    return shadow_ ? &(look().surface().*shadow_) : nullptr;
}

void Surface::pressureChanged() {
    // A full press shrinks it to 0.96, half a press to 0.98.
    motionOf(this).set({.scale = 1 - pressure() * 0.04});
}

void Surface::paint(Canvas& canvas, QRectF box) {
    QColor colour = colour_.in(*canvas.look.theme);
    if (hasWork()) {
        colour = mixed(colour, canvas.surface().accentWash, hover());
        colour = mixed(colour, canvas.surface().accentTint, pressure());
    }
    if (colour.isValid() && colour.alpha() > 0) canvas.fill(box, radius_, colour);
    if (const QColor outline = outline_.in(*canvas.look.theme); outline.isValid()) {
        canvas.ring(box, radius_, outline, outlineWidth_);
    }
}

bool Surface::isOpaque() const {
    const QColor colour = colour_.in(*look().theme);
    return colour.isValid() && colour.alpha() == 255;
}

QRegion Surface::opaquePart() const {
    // With work the colour shifts under hover and pressure, which isOpaque() leaves out, so no
    // part is promised as covered.
    if (hasWork() || !isOpaque()) return {};
    // All but the corners and a soft edge.
    const int round = look().px(radius()) + 1;
    // Two rectangles form a cross that spares the corners: 200 by 100 pixels with a radius of 22
    // give 198 by 54 and 154 by 98.
    return QRegion(rect().adjusted(1, round, -1, -round)) + rect().adjusted(round, 1, -round, -1);
}

void Surface::paintEvent(QPaintEvent* event) {
    // What opaque widgets cover needs no painting. The shadows come after the surface's own fill,
    // or that would hide them, and the second painter may open only once Control::paintEvent() has
    // closed its own.
    const QRegion seen = event->region() - coveredPart(this, event->region());
    if (seen.isEmpty()) return;
    Control::paintEvent(event);
    QPainter painter(this);
    paintShadowsBelow(this, painter, seen);
}

Surface* divider() {
    auto* line = new Surface(&SurfaceTheme::outline, 0);
    line->setFixedHeight(1);
    return line;
}

KitCard::KitCard(KitCardSize size, const QString& key, QWidget* parent)
    : Surface(&SurfaceTheme::card, 22,
              size == KitCardSize::large   ? &SurfaceTheme::shadowRaised
              : size == KitCardSize::small ? &SurfaceTheme::shadowCard
                                           : nullptr,
              key, parent) {}

}  // namespace zeq
