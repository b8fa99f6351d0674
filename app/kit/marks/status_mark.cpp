/*
 * Shows a large round badge with an icon and, while waiting, a halo that spreads from it. `halo_`
 * runs from 0, where the halo starts, to 1, where it is gone; `ping` restarts it and `paint`
 * derives radius and opacity from it. The widget is larger than its badge, so that the halo has
 * room.
 */
#include "app/kit/marks/status_mark.h"

#include "app/kit/motion/entrance.h"

namespace zeq {

namespace {

struct MarkColours {
    QColor ground, icon;
    const Shadows* shadow;
};

// The shadow points into the theme passed in. Care takes the colours after the switch.
MarkColours coloursOf(const SurfaceTheme& theme, StatusMarkKind kind) {
    switch (kind) {
        case StatusMarkKind::ok:
            return {theme.toneGreen.background, theme.toneGreen.foreground, &theme.shadowCard};
        case StatusMarkKind::problem:
            return {theme.dangerSolid, theme.onDanger, &theme.glowDanger};
        case StatusMarkKind::wait:
            return {theme.warningSolid, theme.onWarning, &theme.glowWarning};
        case StatusMarkKind::care:
            break;
    }
    return {theme.accentTint, theme.accent, &theme.shadowCard};
}

}  // namespace

// The halo starts at 1, so none is painted before the first `ping`, which comes when the mark is
// first shown.
StatusMark::StatusMark(StatusMarkKind kind, KitIconName icon, const QString& key, QWidget* parent)
    : Control(key, parent), kind_(kind), icon_(icon), halo_([this] { update(); }, 1) {
    whenFirstShown(this, [this] { ping(); });
    // Its size depends on the window's shape.
    whenReshaped(this, [this] { sizeChanged(); });
}

void StatusMark::ping() {
    if (kind_ != StatusMarkKind::wait) return halo_.set(1);
    // The way back to 0 is a jump; without it a halo that has ended would already be at its goal.
    halo_.set(0);
    halo_.to(1, {1600, curves::linear, Heeds::disabledAnimations});
}

double StatusMark::side() const {
    return look().layout() == ScreenLayout::tall ? 136 : 104;
}

QSizeF StatusMark::wishedSize() const {
    // The halo's greatest width: 1 + 0.38 times the badge, so 187.68 for a side of 136.
    return QSizeF(1.38, 1.38) * side();
}

QRectF StatusMark::surfaceBox() const {
    // The badge alone, without the room around it for the halo.
    return {box().center() - QPointF(side(), side()) / 2, QSizeF(side(), side())};
}

const Shadows* StatusMark::shadows() const {
    return coloursOf(look().surface(), kind_).shadow;
}

void StatusMark::paint(Canvas& canvas, QRectF box) {
    const MarkColours colours = coloursOf(canvas.surface(), kind_);
    const double way = halo_.value();
    if (way < 1) {
        // Half way, a badge of 136 has a halo with a radius of 80.92 and an opacity of 0.3. It is
        // painted first, so the badge covers its middle.
        const double radius = side() / 2 * (1 + 0.38 * way);
        canvas.fill({box.center() - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)}, radius,
                    withOpacity(canvas.surface().accentTint, 0.6 * (1 - way)));
    }
    canvas.fill(surfaceBox(), 999, colours.ground);
    const double icon = 0.46 * side();
    canvas.icon({box.center() - QPointF(icon, icon) / 2, QSizeF(icon, icon)}, icon_, colours.icon);
}

}  // namespace zeq
