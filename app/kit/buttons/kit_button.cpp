/*
 * Paints a button whose label, count and shortcut stand in one row on a coloured surface, with the
 * reason for being blocked below that surface. contentWidth measures the same pieces in the same
 * styles as paint draws them, so a change to one needs the same change in the other. The reason
 * wraps, so its height depends on the width: wishedSize, heightAt and surfaceBox each add or
 * subtract reasonHeight for the width they deal with.
 */
#include "app/kit/buttons/kit_button.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double padding = 18;
constexpr double iconSize = 20;
constexpr double iconGap = 8;

}  // namespace

KitButton::KitButton(const QString& key, const QString& label, KitButtonTone tone, QWidget* parent)
    : Control(key, parent), label_{label}, tone_(tone) {
    setAccessibleName(label);
}

void KitButton::setLabel(KitButtonLabel label) {
    // The argument may have been moved from by now, so the name is read from the stored label.
    if (change(label_, std::move(label))) setAccessibleName(label_.text);
}

void KitButton::setTone(KitButtonTone tone) {
    tone_ = tone;
    stateChanged();
}

void KitButton::setIcon(std::optional<KitIconName> icon) {
    change(icon_, icon);
}

void KitButton::setSmallText(bool small) {
    change(smallText_, small);
}

void KitButton::setCompact(bool compact) {
    change(compact_, compact);
}

ControlStyle KitButton::style() const {
    const AppTheme& theme = *look().theme;
    switch (tone_) {
        case KitButtonTone::primary:
            return uiKitButtonStyle(theme, ButtonVariant::primary);
        case KitButtonTone::secondary:
            return uiKitButtonStyle(theme, ButtonVariant::well);
        case KitButtonTone::danger:
            return uiKitButtonStyle(theme, ButtonVariant::danger);
        case KitButtonTone::tonal:
            return uiKitButtonStyle(theme, ButtonVariant::tonal);
        case KitButtonTone::onViolet:
            return uiKitButtonStyle(theme, ButtonVariant::onViolet);
        case KitButtonTone::quiet:
            // Quiet has no surface variant and takes the text button style after the switch.
            break;
    }
    return textButtonStyle(theme.surface, theme.colours.accentText);
}

TextStyle KitButton::textStyle() const {
    // The colour depends on canAct, so icon and text fade together when the button is blocked.
    return {smallText_ ? 14 : 16, TextWeight::bold, contentColour(style(), canAct())};
}

const Shadows* KitButton::shadows() const {
    return canAct() ? style().shadow : nullptr;
}

double KitButton::buttonHeight() const {
    const double text = lineHeight(textStyle(), look().textScale);
    // The least height holds until large texts outgrow it: a line of 21 gives 56, or 40 when
    // compact, while a line of 45 gives 61 or 53.
    return compact_ ? std::max(40.0, text + 8) : std::max(56.0, text + 16);
}

double KitButton::contentWidth() const {
    const double scale = look().textScale;
    const TextStyle style = textStyle();
    double width = textWidth(label_.text, style, scale);
    if (!label_.count.isEmpty())
        width += textWidth(u" "_s + label_.count, withTextWeight(style, TextWeight::regular), scale);
    if (!label_.shortcut.isEmpty()) {
        width += textWidth(u"  "_s + label_.shortcut, withTextWeight(fontSize11(style), TextWeight::strong),
                           scale);
    }
    return width + (icon_ ? iconSize + iconGap : 0);
}

double KitButton::reasonHeight(double width) const {
    return blockedReason().isEmpty()
               ? 0
               : 4 + textHeight(blockedReason(), look().type().note, width, 0, look().textScale);
}

QSizeF KitButton::wishedSize() const {
    double width = std::max(48.0, std::ceil(contentWidth()) + 2 * padding);
    // A short reason stands in one line.
    constexpr double widestReason = 180;
    if (!blockedReason().isEmpty()) {
        const double reason = textWidth(blockedReason(), look().type().note, look().textScale);
        // A reason of 130.4 asks for 132, so it isn't broken. One of 400 asks for only 180 and
        // wraps, unless the label makes the button wider anyway.
        width = std::max(width, std::min(std::ceil(reason) + 1, widestReason));
    }
    return {width, buttonHeight() + reasonHeight(width)};
}

QSizeF KitButton::leastSize() const {
    // The height leaves the reason out; heightAt adds it for the width that is really given.
    return {std::min(wishedSize().width(), 72.0), buttonHeight()};
}

std::optional<double> KitButton::heightAt(double width) const {
    // Without a reason the height doesn't depend on the width.
    if (blockedReason().isEmpty()) return std::nullopt;
    return buttonHeight() + reasonHeight(width);
}

QRectF KitButton::surfaceBox() const {
    const QRectF all = box();
    // The surface gets what the reason leaves over, so the colour, the hover and the scaled label
    // stay clear of the text below.
    return {all.topLeft(), QSizeF(all.width(), all.height() - reasonHeight(all.width()))};
}

void KitButton::paint(Canvas& canvas, QRectF box) {
    const bool enabled = canAct();
    const ControlStyle style = this->style();
    const QRectF surface = surfaceBox();
    paintControlSurface(canvas, surface, style, {enabled, hover(), pressure()});

    const TextStyle text = textStyle();
    // Narrow buttons give up padding before the text shrinks: at a width of 72 each side gets 9
    // instead of 18, which leaves 54. Content of 108 is then drawn at half size.
    const double room = surface.width() - 2 * std::min(padding, surface.width() / 8);
    // Where there is too little room, everything shrinks together.
    const double scale = std::min(1.0, room / contentWidth());
    QPainter& painter = canvas.painter;
    painter.save();
    painter.translate(surface.center());
    painter.scale(scale, scale);
    double x = -contentWidth() / 2;
    if (icon_) {
        canvas.icon({x, -iconSize / 2, iconSize, iconSize}, *icon_, text.colour);
        x += iconSize + iconGap;
    }
    // Each call moves x past what it drew, so the calls must follow the order in which the parts
    // are read.
    const auto put = [&](const QString& part, const TextStyle& look) {
        const double width = canvas.width(part, look), line = canvas.height(look);
        canvas.text({x, -line / 2, width + 1, line}, part, look, {.fit = TextFit::overflow});
        x += width;
    };
    put(label_.text, text);
    if (!label_.count.isEmpty()) put(u" "_s + label_.count, withTextWeight(text, TextWeight::regular));
    if (!label_.shortcut.isEmpty()) {
        put(u"  "_s + label_.shortcut, withTextWeight(fontSize11(text), TextWeight::strong));
    }
    painter.restore();
    if (!blockedReason().isEmpty()) {
        // Drawn after the restore, so the reason keeps its full size however far the label was
        // shrunk.
        canvas.text({box.left(), surface.bottom() + 4, box.width(), box.bottom() - surface.bottom() - 4},
                    blockedReason(), canvas.type().note,
                    {.alignment = Qt::AlignHCenter | Qt::AlignTop, .lines = 0});
    }
}

}  // namespace zeq
