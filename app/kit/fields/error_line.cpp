/*
 * Measures and paints an error with its glyph, for controls that draw one themselves and for the
 * standalone line; both share one style and one indent, so the measured height suits what is
 * painted.
 */
#include "app/kit/fields/error_line.h"

#include "app/kit/layout/box.h"
#include "app/kit/marks/status_glyph.h"

namespace zeq {

static constexpr double textStart = 22;

TextStyle errorTextStyle(const Look& look) {
    // The solid red is too dark to read on dark ground.
    return {13,
            TextWeight::bold,
            look.theme->dark ? look.surface().dangerTone.ink : look.surface().dangerSolid,
            1.35,
            0,
            true};
}

double errorLineHeight(const Look& look, const QString& error, double width) {
    // Wraps beside the glyph: a width of 200 leaves 178. The limit of three lines must match the
    // one in painting.
    return std::max(18.0, textHeight(error, errorTextStyle(look), width - textStart, 3, look.textScale));
}

void paintErrorLine(Canvas& canvas, QRectF box, const QString& error) {
    const double line = canvas.height(errorTextStyle(canvas.look));
    // Centred on the first line only, however many follow.
    paintStatusGlyph(canvas, StatusGlyphKind::problem, {box.left(), box.top() + (line - 16) / 2, 16, 16});
    canvas.text(box.adjusted(textStart, 0, 0, 0), error, errorTextStyle(canvas.look),
                {.alignment = Qt::AlignTop, .lines = 3});
}

InlineErrorText::InlineErrorText(const QString& text, const QString& key, QWidget* parent)
    : Control(key, parent) {
    setText(text);
    // An empty text equals the initial one, so `change` asked for no sizes.
    sizeChanged();
}

void InlineErrorText::setText(const QString& text) {
    setShown(this, !text.isEmpty());
    if (change(text_, text)) setAccessibleName(text);
}

QSizeF InlineErrorText::wishedSize() const {
    const double width = textWidth(text_, errorTextStyle(look()), look().textScale) + textStart + 1;
    // The height belongs to the capped width: a text wishing for 500 wraps within 420.
    return {std::min(width, 420.0), errorLineHeight(look(), text_, std::min(width, 420.0))};
}

}  // namespace zeq
