/*
 * Paints what stands in for content that isn't there: a list of empty rows with a sheen passing
 * over them, a round mark for a state, and three dots that light up in turn. The mark and the dots
 * run their motion through ping(), once when first shown and again when it is called. Their
 * animated values run from 0 to 1, and painting derives everything from the value of the moment.
 */
#include "app/kit/loading_marks.h"

#include "app/core/literals.h"
#include "app/kit/entrance.h"

namespace zeq {

namespace {

constexpr double rowHeight = 62;

struct MarkColours {
    QColor ground, icon;
    const Shadows* shadow;
};

// The shadow points into the theme, so the result must not outlive it. The kind that breaks out of
// the switch gets the accent colours below.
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

void paintSkeletonRow(Canvas& canvas, QRectF row, int index) {
    const SurfaceTheme& theme = canvas.surface();
    const bool narrow = row.width() < 600;
    canvas.fill(row, 14, withOpacity(theme.card, index % 2 ? 0.55 : 1));
    const double middle = row.center().y();
    const double right = row.right() - 16;
    canvas.fill({row.left() + 16, middle - 16, 32, 32}, 16, theme.well);
    // The operators work from left to right, so the bars grow by 0, 32, 64, 16 and 48 for the
    // first five rows and then repeat, like texts of different lengths.
    canvas.fill({row.left() + 60, middle - 6, (narrow ? 90.0 : 160.0) + 37 * index % 5 * 16, 12}, 6,
                theme.well);
    canvas.fill({right - 48, middle - 6, 48, 12}, 6, theme.well);
    if (!narrow) canvas.fill({right - 48 - 64 - 90, middle - 6, 90, 12}, 6, theme.well);
}

}  // namespace

SkeletonList::SkeletonList(const QString& key, QWidget* parent)
    : Control(key, parent), sheen_(this, 1400, Heeds::disabledAnimations) {
    // The rows are only painted, so this name is all that a screen reader can tell of them.
    setAccessibleName(u"Уншиж байна"_s);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

QSizeF SkeletonList::wishedSize() const {
    return {320, 6 * rowHeight};
}

QSizeF SkeletonList::leastSize() const {
    return {160, rowHeight};
}

void SkeletonList::paint(Canvas& canvas, QRectF box) {
    // A last row that would show its edge only is left out.
    const int rows = qCeil((box.height() - 12) / rowHeight);
    // A further row starts only when more than 12 units of it show: a height of 384 gives 6 rows,
    // 385 gives 7.
    for (int i = 0; i < rows; ++i)
        paintSkeletonRow(canvas, {0, i * rowHeight, box.width(), rowHeight - 6}, i);
    if (!sheen_.isRunning()) return;
    // Over the rows only: where nothing stands, nothing shines.
    const double middle = (4 * sheen_.value() - 2) * box.width() / 2 + box.center().x();
    // In a box 800 wide the middle runs from -400 to 1200 and the band reaches 200 to either side.
    // It is thus out of sight at both ends, and starting over shows no jump.
    QLinearGradient band(middle - box.width() / 4, 0, middle + box.width() / 4, 0);
    const QColor light = canvas.surface().card;
    band.setColorAt(0, withOpacity(light, 0));
    band.setColorAt(0.5, withOpacity(light, 0.75));
    band.setColorAt(1, withOpacity(light, 0));
    for (int i = 0; i < rows; ++i)
        canvas.fill({0, i * rowHeight, box.width(), rowHeight - 6}, 14, band);
}

StatusMark::StatusMark(StatusMarkKind kind, KitIconName icon, const QString& key, QWidget* parent)
    : Control(key, parent), kind_(kind), icon_(icon), halo_([this] { update(); }, 1) {
    // The halo starts at 1, where paint() leaves it out, so nothing of it shows before the first
    // ping.
    whenFirstShown(this, [this] { ping(); });
}

void StatusMark::ping() {
    if (kind_ != StatusMarkKind::wait) return halo_.set(1);
    // Back to the start first: from 1 to 1 there would be no way to go.
    halo_.set(0);
    halo_.to(1, {1600, curves::linear, Heeds::disabledAnimations});
}

double StatusMark::side() const {
    return look().layout() == ScreenLayout::tall ? 136 : 104;
}

QSizeF StatusMark::wishedSize() const {
    // Room for the halo at its widest, 1.38 times the disc: about 143.5 for a side of 104. Change
    // it together with the 0.38 in paint().
    return QSizeF(1.38, 1.38) * side();
}

QRectF StatusMark::surfaceBox() const {
    return {box().center() - QPointF(side(), side()) / 2, QSizeF(side(), side())};
}

const Shadows* StatusMark::shadows() const {
    return coloursOf(look().surface(), kind_).shadow;
}

void StatusMark::paint(Canvas& canvas, QRectF box) {
    const MarkColours colours = coloursOf(canvas.surface(), kind_);
    const double way = halo_.value();
    if (way < 1) {
        // The halo starts as large as the disc, which hides it, and fades as it grows, so it has
        // vanished when it reaches its full size.
        const double radius = side() / 2 * (1 + 0.38 * way);
        canvas.fill({box.center() - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)}, radius,
                    withOpacity(canvas.surface().accentTint, 0.6 * (1 - way)));
    }
    canvas.fill(surfaceBox(), 999, colours.ground);
    const double icon = 0.46 * side();
    canvas.icon({box.center() - QPointF(icon, icon) / 2, QSizeF(icon, icon)}, icon_, colours.icon);
}

StepDots::StepDots(QWidget* parent) : Control({}, parent), way_([this] { update(); }) {
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    whenFirstShown(this, [this] { ping(); });
}

void StepDots::ping() {
    if (animationsDisabled()) return;
    way_.set(0);
    way_.to(1, {1600, curves::linear, Heeds::disabledAnimations});
}

void StepDots::paint(Canvas& canvas, QRectF) {
    // Each dot is lit for a third of the way. At the end the value 1 gives 3, which is held at 2,
    // so the last dot stays lit.
    const int lit = std::clamp(qFloor(3 * way_.value()), 0, 2);
    for (int i = 0; i < 3; ++i)
        canvas.fill({4 + i * 10.0, 0, 6, 6}, 3,
                    i == lit ? canvas.surface().accent : canvas.surface().accentTint);
}

}  // namespace zeq
