/*
 * Shows a text that can differ for a while from the one it is measured by. Sizes and the
 * accessible name come from `text_`, while `paint` draws `drawn_`; that way a running figure does
 * not push its neighbours about.
 */
#include "app/kit/marks/label.h"

namespace zeq {

Label::Label(const QString& text, TextRole role, TextPlace place, QWidget* parent)
    : Control({}, parent), text_(text), drawn_(text), role_(std::move(role)), place_(place) {
    setAccessibleName(text);
    sizeChanged();
}

void Label::setText(const QString& text) {
    // Comes first and regardless of `text_`: after `drawInstead`, setting the same text again must
    // still bring it back on screen.
    drawInstead(text);
    if (change(text_, text)) setAccessibleName(text);
}

void Label::drawInstead(const QString& text) {
    if (std::exchange(drawn_, text) != text) update();
}

void Label::setRole(TextRole role) {
    role_ = std::move(role);
    sizeChanged();
    update();
}

void Label::setPlace(TextPlace place) {
    place_ = place;
    sizeChanged();
    update();
}

void Label::paint(Canvas& canvas, QRectF box) {
    canvas.text(box, drawn_, style(), place_);
}

// As wide as the widest of the lines that the text itself breaks into.
QSizeF Label::wishedSize() const {
    const TextStyle style = this->style();
    const double scale = look().textScale;
    double width = 0;
    const auto lines = text_.split(u'\n');
    for (const QString& line : lines)
        width = std::max(width, textWidth(line, style, scale));
    return {width, place_.lines == 1 ? lineHeight(style, scale)
                                     : textHeight(text_, style, width, place_.lines, scale)};
}

QSizeF Label::leastSize() const {
    const QSizeF wish = wishedSize();
    // Only a single line that may overflow insists on its full width; others can go down to 24, or
    // to their own width if that is less.
    const bool givesWay = place_.lines != 1 || place_.fit != TextFit::overflow;
    return {givesWay ? std::min(wish.width(), 24.0) : wish.width(), lineHeight(style(), look().textScale)};
}

std::optional<double> Label::heightAt(double width) const {
    // One line is as high at any width.
    if (place_.lines == 1) return std::nullopt;
    return textHeight(text_, style(), width, place_.lines, look().textScale);
}

}  // namespace zeq
