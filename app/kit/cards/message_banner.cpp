/*
 * Lays out and paints a message with a mark on the left and an optional button on the right. The
 * tone chooses colours, shadow and mark, and for alerts also a heavier, smaller text and tighter
 * edges. Measuring and painting share textStart(), textRoom() and actionSize(), so the height
 * asked for matches the wrapping that is painted. The button is part 0 of the control, and its box
 * comes from part() for painting too.
 */
#include "app/kit/cards/message_banner.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/status_glyph.h"

namespace zeq {

// Has no colour of its own: paint() adds it, as it depends on the tone and on whether the button
// is enabled.
static const TextStyle actionStyle{14, TextWeight::heavy, {}, 1.3};

KitMessageBanner::KitMessageBanner(const QString& key, const QString& text, Tone tone, QWidget* parent)
    : PartsControl(key, parent), tone_(tone) {
    setFocusPolicy(Qt::NoFocus);
    setText(text, tone);
}

// An empty text hides the whole banner, its action included.
void KitMessageBanner::setText(const QString& text, Tone tone) {
    setShown(this, !text.isEmpty());
    if (change(text_, text)) setAccessibleName(text);
    if (change(tone_, tone)) stateChanged();
}

// An empty label takes the button away: there is then no part, and the text gets its room. The
// label's width changes how the text wraps, hence the new size.
void KitMessageBanner::setAction(const QString& key, const QString& label, Work work) {
    actionKey_ = key;
    action_ = label;
    whenPressed(std::move(work));
    sizeChanged();
}

TextStyle KitMessageBanner::textStyle() const {
    const SurfaceTheme& theme = look().surface();
    const QColor colour = tone_ == Tone::problem ? theme.onDanger
                          : tone_ == Tone::care  ? theme.onWarning
                                                 : theme.ink;
    return {isAlert() ? 14 : 15, isAlert() ? TextWeight::heavy : TextWeight::bold, colour, 1.35};
}

const Shadows* KitMessageBanner::shadows() const {
    const SurfaceTheme& theme = look().surface();
    return tone_ == Tone::problem ? &theme.glowDanger
           : tone_ == Tone::care  ? &theme.glowWarning
                                  : &theme.shadowRaised;
}

QSizeF KitMessageBanner::actionSize() const {
    // A default QSizeF is -1 by -1. heightOf() makes 11 of that height, which is below its minimum
    // and changes nothing.
    if (action_.isEmpty()) return {};
    const double scale = look().textScale;
    return {std::ceil(textWidth(action_, actionStyle, scale)) + 29,
            std::max(36.0, lineHeight(actionStyle, scale) + 12)};
}

// An alert 400 wide without a button leaves 400 - 42 - 14 = 344 for the text; a button 100 wide
// takes 110 more and leaves 234. The button ends 8 from the edge, so 16 stay free between the two.
double KitMessageBanner::textRoom(double width) const {
    const double action = action_.isEmpty() ? 0 : actionSize().width() + 10;
    return std::max(40.0, width - textStart() - action - 14);
}

double KitMessageBanner::heightOf(double width) const {
    const double text = textHeight(text_, textStyle(), textRoom(width), lines(), look().textScale);
    const double edge = isAlert() ? 11 : 10;
    // The text with its edges, the least height of the tone and the button with 6 above and below:
    // the highest of them counts.
    return std::max({text + 2 * edge, isAlert() ? 40.0 : 52.0, actionSize().height() + 12});
}

QSizeF KitMessageBanner::wishedSize() const {
    // The reverse of textRoom(): the same margins are added to the text's width, so at this width
    // the text has room for one line. Change both together. Above 720 it wraps.
    const double width = textStart() + std::ceil(textWidth(text_, textStyle(), look().textScale)) + 1 + 14 +
                         (action_.isEmpty() ? 0 : actionSize().width() + 10);
    return {std::min(width, 720.0), heightOf(std::min(width, 720.0))};
}

Part KitMessageBanner::part(int) const {
    const QSizeF size = actionSize();
    const QRectF box = this->box();
    return {.key = actionKey_,
            .name = action_,
            .box = {QPointF(box.right() - 8 - size.width(), box.center().y() - size.height() / 2), size},
            .enabled = canAct()};
}

void KitMessageBanner::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QColor ground = tone_ == Tone::problem ? theme.dangerSolid
                          : tone_ == Tone::care  ? theme.warningSolid
                                                 : theme.card;
    canvas.fill(box, radius(), ground);
    if (isAlert()) {
        canvas.icon({box.left() + 14, box.center().y() - 9, 18, 18}, KitIconName::alert, textStyle().colour);
    } else {
        paintStatusGlyph(canvas, tone_ == Tone::good ? StatusGlyphKind::ok : StatusGlyphKind::info,
                         {box.left() + 10, box.center().y() - 16, 32, 32});
    }
    canvas.text({textStart(), 0, textRoom(box.width()), box.height()}, text_, textStyle(),
                {.lines = lines()});
    if (action_.isEmpty()) return;
    const Part part = this->part(0);
    canvas.fill(part.box, 14, isAlert() ? theme.card : theme.accentTint);
    // Laid over the button's ground as a thin tint, so the same colour serves alerts and plain
    // tones.
    if (hoveredPart() == 0) canvas.fill(part.box, 14, withOpacity(theme.accent, 0.12));
    const QColor ink = isAlert() ? theme.ink : canvas.colours().accentText;
    canvas.text(part.box, action_, withColour(actionStyle, part.enabled ? ink : fadedThemeColor(theme)),
                {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
}

}  // namespace zeq
