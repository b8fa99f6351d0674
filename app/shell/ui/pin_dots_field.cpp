/*
 * Paints a four-digit entry as dots in a frame, with the label above them and room for two lines
 * of error below. A new error restarts a short glide, and `paint` turns its value into a sideways
 * swing of the dots. Size, ground and shadow all rest on `frameHeight`, so the frame stays the
 * same with or without an error.
 */
#include "app/shell/ui/pin_dots_field.h"

#include "app/kit/fields/error_line.h"
#include "app/kit/fields/field_ground.h"
#include "app/kit/marks/status_glyph.h"

namespace zeq {

namespace {

constexpr double side = 16;

TextStyle labelStyle(const Look& look, bool enabled) {
    return {11,  TextWeight::bold, enabled ? look.colours().accentText : look.surface().inkMuted, 1.3, 0,
            true};
}

}  // namespace

// The glide begins at its end value 1, where the swing is 0: the dots stand still until the first
// error.
PinDotsField::PinDotsField(const QString& key, const QString& label, QWidget* parent)
    : CodeEntry(key, label, 4, parent), shake_([this] { update(); }, 1) {}

// Only the ASCII digits pass; `QChar::isDigit` would let in those of other scripts. Anything else
// gives a null character.
QChar PinDotsField::taken(const QString&, QChar typed) const {
    return typed >= u'0' && typed <= u'9' ? typed : QChar();
}

// Back to 0 first: a glide that already stands at 1 would have no way left to go.
void PinDotsField::errorCame() {
    shake_.set(0);
    shake_.to(1, {280, curves::linear, Heeds::nothing});
}

// 64 at least, and more once the label's line is higher than 16: a line of 30 gives 78.
double PinDotsField::frameHeight() const {
    return std::max(64.0, lineHeight(labelStyle(look(), true), look().textScale) + 48);
}

QSizeF PinDotsField::wishedSize() const {
    // The error's place is kept, so that a form doesn't jump.
    return {320, frameHeight() + 10 + 2 * lineHeight(errorTextStyle(look()), look().textScale)};
}

QRectF PinDotsField::surfaceBox() const {
    return {0, 0, box().width(), frameHeight()};
}

const Shadows* PinDotsField::shadows() const {
    return isEnabled() ? &look().surface().shadowCard : nullptr;
}

void PinDotsField::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF frame = surfaceBox();
    const bool wrong = isEnabled() && !error().isEmpty();
    paintFieldGround(canvas, frame, radius(), isEnabled() ? theme.card : theme.well);
    const TextStyle label = labelStyle(canvas.look, isEnabled());
    canvas.text({side, 8, frame.width() - 2 * side, canvas.height(label)}, this->label(), label);

    const double way = shake_.value();
    // The sign turns with each sixth of the way while the reach shrinks: 7 to the right at 0, 5.25
    // to the left at a quarter, nothing at 1.
    const double swing = (1 - way) * 7 * (qFloor(6 * way) % 2 ? -1 : 1);
    // Normally 6 below the frame's middle. Under a tall label the dots move down, so that 7 stay
    // free between the label and their upper edge.
    const double dots = std::max(frame.center().y() + 6, 8 + canvas.height(label) + 14);
    for (int i = 0; i < length(); ++i) {
        // `filled` may lie between two digits: 2.5 gives two full dots, one half mixed and one
        // empty.
        const double fill = std::clamp(filled() - i, 0.0, 1.0);
        // Four dots stand at -45, -15, 15 and 45 from the middle, before the swing.
        const double middle = frame.center().x() + swing + (i - (length() - 1) / 2.0) * 30;
        const QRectF dot(middle - 7, dots - 7, 14, 14);
        canvas.fill(dot, 7, mixed(theme.outline, wrong ? theme.dangerSolid : theme.accent, fill));
    }
    if (wrong) {
        paintStatusGlyph(canvas, StatusGlyphKind::problem,
                         {frame.right() - side - 20, frame.center().y() - 10, 20, 20});
    }
    // The text stays under a disabled field, though the glyph and the danger colour don't: during
    // a lock `PinPanel` disables the field and still has to say why.
    if (error().isEmpty()) return;
    canvas.text({side, frame.bottom() + 6, box.width() - 2 * side, box.bottom() - frame.bottom() - 6},
                error(), errorTextStyle(canvas.look), {.alignment = Qt::AlignTop, .lines = 2});
}

}  // namespace zeq
