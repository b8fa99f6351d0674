/*
 * Paints short texts on round grounds: badges, status pills and chips that can be removed.
 * `pillColours` turns a tone and a kind into ground, text colour, shadow and weight, and both
 * `Pill` and `paintBadge` draw from it, so a badge that a row paints looks like the widget.
 * Measuring and painting use the same side margins, dot room and button strip; a number changed in
 * one place must change in the other, or texts shrink or run into the button.
 */
#include "app/kit/marks/pill.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

TextStyle textStyle(const PillColours& colours) {
    return {13, colours.weight, colours.text, 1.2};
}

TextStyle chipStyle(QColor colour) {
    return {14, TextWeight::bold, colour, 1.3};
}

// With a text line of 16 a badge is 24 high, while a status pill stays at 36 and grows only once
// its line is higher than 24.
double pillHeight(const Look& look, PillLook kind) {
    const double text = lineHeight(textStyle({}), look.textScale);
    return kind == PillLook::badge ? text + 8 : std::max(36.0, text + 12);
}

}  // namespace

// The shadow points into the given theme, so the result must not outlive it. Care and problem look
// the same on both kinds; none and plain share the colours after the switch.
PillColours pillColours(const AppTheme& look, Tone tone, PillLook kind) {
    const SurfaceTheme& theme = look.surface;
    const bool badge = kind == PillLook::badge;
    switch (tone) {
        case Tone::good:
            if (badge) return {theme.toneGreen.background, theme.toneGreen.foreground};
            return {theme.card, theme.ink, &theme.shadowCard, TextWeight::bold};
        case Tone::care:
            return {theme.warningSolid, theme.onWarning, &theme.glowWarning};
        case Tone::problem:
            return {theme.dangerSolid, theme.onDanger, &theme.glowDanger};
        case Tone::news:
            if (badge) return {theme.accentTint, look.colours.accentText};
            return {look.accentGround, theme.onAccent, &theme.shadowAccent};
        case Tone::plain:
        case Tone::none:
            break;
    }
    if (badge) return {theme.well, theme.inkMuted};
    return {theme.card, theme.inkMuted, &theme.shadowCard, TextWeight::bold};
}

QSizeF badgeSize(const Look& look, const QString& text) {
    // Measured with the default weight, which holds because no badge case in `pillColours` sets
    // another one. The 20 is the 10 on each side that `paintBadge` leaves free; rounding up keeps
    // the text from shrinking for a fraction.
    return {std::ceil(textWidth(text, textStyle({}), look.textScale)) + 20,
            pillHeight(look, PillLook::badge)};
}

void paintBadge(Canvas& canvas, QRectF box, const QString& text, Tone tone) {
    const PillColours colours = pillColours(*canvas.look.theme, tone);
    // A row's badge has no control of its own to provide the shadow, as `Pill::shadows` does, so
    // it is painted here, under the ground.
    if (colours.shadow) canvas.shadow(box, 999, *colours.shadow);
    canvas.fill(box, 999, colours.ground);
    canvas.text(box.adjusted(10, 0, -10, 0), text, textStyle(colours), {.fit = TextFit::shrink});
}

Pill::Pill(PillLook look, const QString& text, Tone tone, const QString& key, QWidget* parent)
    : Control(key, parent), look_(look), text_(text), tone_(tone) {
    setAccessibleName(text);
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
}

void Pill::setText(const QString& text, Tone tone) {
    if (change(text_, text)) setAccessibleName(text);
    if (change(tone_, tone)) stateChanged();
}

const Shadows* Pill::shadows() const {
    return pillColours(*look().theme, tone_, look_).shadow;
}

QSizeF Pill::wishedSize() const {
    // The same sides as in `paint`. A good status pill with a text 50.2 wide wishes for 51 + 28 +
    // 16 = 95, the 16 being room for its dot.
    const double side = look_ == PillLook::badge ? 10 : 14;
    const TextStyle style = textStyle(pillColours(*look().theme, tone_, look_));
    return {std::ceil(textWidth(text_, style, look().textScale)) + 2 * side + dotRoom(),
            pillHeight(look(), look_)};
}

QSizeF Pill::leastSize() const {
    // Below its wish the text shrinks; a pill that wishes for less than 44 keeps its own width.
    return {std::min(wishedSize().width(), 44.0), pillHeight(look(), look_)};
}

void Pill::paint(Canvas& canvas, QRectF box) {
    const PillColours colours = pillColours(*canvas.look.theme, tone_, look_);
    canvas.fill(box, 999, colours.ground);
    // The hover tint lies over the ground but under dot and text, and takes the text's colour, so
    // it shows on light and dark grounds alike.
    if (hover() > 0) canvas.fill(box, 999, withOpacity(colours.text, 0.08 * hover()));
    const double side = look_ == PillLook::badge ? 10 : 14;
    if (dotRoom() > 0) {
        // The dot takes 8 of the 16 that `dotRoom` gives; the other 8 part it from the text.
        canvas.fill({box.left() + side, box.center().y() - 4, 8, 8}, 4, canvas.surface().successSolid);
    }
    canvas.text(box.adjusted(side + dotRoom(), 0, -side, 0), text_, textStyle(colours),
                {.fit = TextFit::shrink});
}

RemovableChip::RemovableChip(const QString& key, const QString& text, const QString& remove, Work removed,
                             QWidget* parent)
    : PartsControl(key, parent), text_(text), remove_(remove) {
    setAccessibleName(text);
    // The work belongs to the chip as a whole: `pressPart` also ends in `press`, so the button and
    // the chip do the same.
    whenPressed(std::move(removed));
    // Tab reaches the chip, but a click does not move the focus to it.
    setFocusPolicy(Qt::TabFocus);
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
}

void RemovableChip::setText(const QString& text) {
    if (change(text_, text)) setAccessibleName(text);
}

void RemovableChip::setMark(RowMark mark) {
    // A mark shifts the start of the text and can raise the height, so the size is asked for
    // again.
    mark_ = std::move(mark);
    sizeChanged();
    update();
}

void RemovableChip::setColour(std::optional<ColourKey> colour) {
    colour_ = colour;
    stateChanged();
}

const Shadows* RemovableChip::shadows() const {
    // Only the plain card has a shadow; a coloured chip lies flat.
    return colour_ ? nullptr : &look().surface().shadowCard;
}

Part RemovableChip::part(int) const {
    const QRectF box = this->box();
    // The button is 34 wide and ends 2 before the right edge, which fills the strip of 36 that
    // `wishedSize` adds and `paint` keeps free of text.
    return {.key = objectName() + u"-remove"_s,
            .name = remove_,
            .box = {box.right() - 36, box.center().y() - 18, 34, 36},
            .enabled = canAct()};
}

std::optional<FocusMark> RemovableChip::partMark(int) const {
    return FocusMark{{part(0).box.center() - QPointF(15, 15), QSizeF(30, 30)}, 15};
}

QSizeF RemovableChip::wishedSize() const {
    const TextStyle style = chipStyle({});
    // With a mark of 32 the text starts at 4 + 32 + 8 = 44 and the chip is at least 40 high, which
    // leaves 4 above and below the mark.
    return {textStart() + std::ceil(textWidth(text_, style, look().textScale)) + 36,
            std::max({36.0, mark_.isEmpty() ? 0 : mark_.sizeIn(look()) + 8,
                      lineHeight(style, look().textScale) + 12})};
}

void RemovableChip::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    // Without a colour this stays empty, and ground, text and cross each fall back to the card's
    // own colours.
    const auto tone = colour_ ? std::optional(paletteColorFor(theme, *colour_)) : std::nullopt;
    canvas.fill(box, 999, tone ? tone->background : theme.card);
    if (!mark_.isEmpty()) mark_.paint(canvas, box.adjusted(4, 0, 0, 0));
    canvas.text(box.adjusted(textStart(), 0, -36, 0), text_, chipStyle(tone ? tone->foreground : theme.ink));
    const QRectF button = part(0).box;
    // Hover disc and cross share the button's middle, as does the focus mark from `partMark`.
    const QPointF middle = button.center();
    const QColor colour = tone ? tone->foreground : theme.inkMuted;
    if (hoveredPart() == 0)
        canvas.fill({middle - QPointF(13, 13), QSizeF(26, 26)}, 13, withOpacity(colour, 0.14));
    canvas.icon({middle - QPointF(6, 6), QSizeF(12, 12)}, KitIconName::close, colour);
}

}  // namespace zeq
