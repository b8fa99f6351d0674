/*
 * Measures and paints a button holding an icon, a label, an optional note and, when blocked, the
 * reason as a second line. contentWidth and contentHeight feed both wishedSize and paint, so the
 * size asked for matches what is drawn; in a narrower box paint drops the icon first and then
 * scales. style() turns the chosen look and the theme into colours, which paint and shadows each
 * ask for afresh. The functions at the end set up ready-made variants and return them without a
 * parent, so the caller has to give them one.
 */
#include "app/kit/buttons/icon_button.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

const TextStyle labelStyle{15, TextWeight::bold, {}, 1.3};
const TextStyle noteStyle{11, TextWeight::bold, {}, 1.3};
const TextStyle reasonStyle{11, TextWeight::strong, {}, 1.3};

/// What small buttons have room for; a press tells all of it.
QString beginningOf(const QString& reason) {
    // "Out of stock: order it first" becomes "Out of stock". A reason without a colon comes back
    // whole.
    return reason.section(u':', 0, 0);
}

}  // namespace

KitIconButton::KitIconButton(const QString& key, std::optional<KitIconName> icon, const QString& label,
                             KitIconButtonStyle style, double height, QWidget* parent)
    : Control(key, parent), icon_(icon), label_(label), style_(style), height_(height) {
    // The label is also the spoken name when only the icon is drawn, so an icon-only button needs
    // a label too.
    setAccessibleName(label);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void KitIconButton::setLabel(const QString& label) {
    if (!change(label_, label)) return;
    setAccessibleName(label);
    // The tooltip may hold the label, so it has to be refreshed as well.
    stateChanged();
}

void KitIconButton::setIcon(std::optional<KitIconName> icon) {
    change(icon_, icon);
}

void KitIconButton::setIconOnly(bool iconOnly) {
    iconOnly_ = iconOnly;
    // This replaces any size policy given earlier, such as the Maximum that addButton and addChip
    // set. A caller who wants another policy must set it after this call.
    setSizePolicy(iconOnly ? QSizePolicy::Fixed : QSizePolicy::Preferred, QSizePolicy::Fixed);
    sizeChanged();
    stateChanged();
}

void KitIconButton::stateChanged() {
    Control::stateChanged();
    // With a visible label there is no tip, since label and reason are painted. An icon alone
    // tells its label, or the reason in its place while it is blocked.
    setToolTip(!iconOnly_ ? QString() : blockedReason().isEmpty() ? label_ : blockedReason());
}

void KitIconButton::setStyle(KitIconButtonStyle style) {
    if (style == style_) return;
    style_ = style;
    stateChanged();
}

void KitIconButton::setRound(bool round) {
    round_ = round;
    stateChanged();
}

void KitIconButton::standBeside(FieldShape field) {
    beside_ = field;
    sizeChanged();
}

double KitIconButton::leastHeight() const {
    // Beside a field the field's height replaces height_. height_ still counts as the least width
    // and as the side of an icon-only button.
    return beside_ ? fieldHeight(look(), *beside_) : height_;
}

void KitIconButton::setSelected(bool selected) {
    selected_ = selected;
    stateChanged();
}

void KitIconButton::setNote(const QString& note) {
    change(note_, note);
}

ControlStyle KitIconButton::style() const {
    const AppTheme& theme = *look().theme;
    const SurfaceTheme& surface = theme.surface;
    // These disabled colours and the radius are the starting point for the cases below, which
    // override only what differs.
    ControlStyle style{.disabledBackground = withOpacity(surface.well, 0.6),
                       .disabledLine = withOpacity(theme.wellLine, 0.6),
                       .disabledContent = fadedThemeColor(surface),
                       .radius = radius()};
    switch (style_) {
        case KitIconButtonStyle::well:
            style.background = surface.well;
            style.line = theme.wellLine;
            style.content = surface.ink;
            style.shadow = &surface.shadowCard;
            break;
        case KitIconButtonStyle::raised:
            style.background = surface.card;
            style.content = surface.ink;
            style.shadow = &surface.shadowCard;
            style.disabledBackground = surface.well;
            style.disabledLine = theme.wellLine;
            break;
        case KitIconButtonStyle::tonal:
            style.background = surface.accentTint;
            style.line = surface.accentLine;
            style.content = theme.colours.accentText;
            style.disabledBackground = withOpacity(surface.accentTint, 0.6);
            style.disabledLine = withOpacity(surface.accentLine, 0.6);
            break;
        case KitIconButtonStyle::danger:
            style.background = surface.well;
            style.line = theme.wellLine;
            style.content = surface.dangerTone.ink;
            style.shadow = &surface.shadowCard;
            break;
        case KitIconButtonStyle::plain:
            // Unless selected, the ground is fully transparent, so just the icon and the text
            // show.
            style.background = selected_ ? surface.well : withOpacity(surface.inkMuted, 0);
            if (selected_) style.line = theme.wellLine;
            style.content = surface.inkMuted;
            style.disabledBackground = withOpacity(surface.well, 0);
            // Empty braces would be Qt::color0, which is white.
            style.disabledLine = QColor();
            break;
        case KitIconButtonStyle::primary: {
            // The finished style is returned as it is: the disabled colours from above and the
            // hover rule below don't reach it, only the radius does.
            ControlStyle primary = uiKitButtonStyle(theme, ButtonVariant::primary);
            primary.radius = radius();
            return primary;
        }
    }
    // The ground keeps its colour under the pointer, and this has to follow the switch, which sets
    // the background.
    style.hoveredBackground = style.background;
    return style;
}

const Shadows* KitIconButton::shadows() const {
    // A button that can't act casts no shadow. The style is a temporary, but its shadow is a
    // pointer, and those set in style() lead into the theme, so they outlive it.
    return canAct() ? style().shadow : nullptr;
}

double KitIconButton::contentWidth(bool hasNote) const {
    const double scale = look().textScale;
    // The 24 is the 18 wide icon and a gap of 6. With a label of 80 and a note of 20 the line
    // takes 24 + 80 + 6 + 20 = 130.
    double width = (icon_ ? 24 : 0) + textWidth(label_, labelStyle, scale);
    if (!note_.isEmpty() && hasNote) width += 6 + textWidth(note_, noteStyle, scale);
    // Only the beginning of the reason counts, so a long explanation doesn't widen the button.
    return std::max(width, textWidth(beginningOf(blockedReason()), reasonStyle, scale));
}

double KitIconButton::contentHeight() const {
    const double scale = look().textScale;
    return lineHeight(labelStyle, scale) + (blockedReason().isEmpty() ? 0 : lineHeight(reasonStyle, scale));
}

QSizeF KitIconButton::wishedSize() const {
    if (iconOnly_) return {height_, height_};
    // A button at work hides its key for a moment: nothing moves for that.
    const double width = contentWidth(blockedReason().isEmpty());
    // Adds 12 on each side and 5 above and below. Content of 90.3 asks for 91 + 24 = 115, and a
    // very short label still gets a button at least as wide as height_.
    return {std::max(height_, std::ceil(width) + 24), std::max(leastHeight(), contentHeight() + 10)};
}

QSizeF KitIconButton::leastSize() const {
    const QSizeF wish = wishedSize();
    // A layout may squeeze the width down to 64, which paint copes with, but never the height.
    return {iconOnly_ ? height_ : std::min(wish.width(), 64.0), wish.height()};
}

void KitIconButton::paint(Canvas& canvas, QRectF box) {
    const ControlStyle style = this->style();
    const bool enabled = canAct();
    paintControlSurface(canvas, box, style, {enabled, hover(), pressure()});
    const QColor ink = contentColour(style, enabled);
    const QColor iconInk = iconColour_ && enabled ? iconColour_(*canvas.look.theme) : ink;
    if (iconOnly_) {
        // Half the box, as an even number and at most 20: a box of 40 gives 20, one of 28 gives
        // 14.
        const double size = std::min(20.0, qRound(box.width() * 0.25) * 2.0);
        if (icon_) canvas.icon({box.center() - QPointF(size, size) / 2, QSizeF(size, size)}, *icon_, iconInk);
        return;
    }
    // Where there is too little room, the icon goes first; then everything shrinks together.
    const bool hasIcon = icon_ && contentWidth(enabled) <= box.width() - 14;
    // A label of 80 with an icon needs 104. In a box of 110 that is more than 96, so the icon
    // goes, 80 remain and the scale stays 1. In a box of 70 the scale becomes 54 / 80 = 0.675.
    const double needed = contentWidth(enabled) - (icon_ && !hasIcon ? 24 : 0);
    const double scale = std::min(1.0, (box.width() - 16) / needed);
    QPainter& painter = canvas.painter;
    painter.save();
    // From here on the middle of the box is the origin, so the content shrinks towards it and the
    // positions below are negative to the left and above.
    painter.translate(box.center());
    painter.scale(scale, scale);
    const double label = canvas.width(label_, labelStyle);
    // The same condition was passed to contentWidth above. If the two differed, the scale would be
    // worked out for another line than the one drawn.
    const bool showsNote = !note_.isEmpty() && enabled;
    const double width = (hasIcon ? 24 : 0) + label + (showsNote ? 6 + canvas.width(note_, noteStyle) : 0);
    const double line = canvas.height(labelStyle);
    const double top = -contentHeight() / 2;
    double x = -width / 2;
    if (hasIcon) {
        canvas.icon({x, top + line / 2 - 9, 18, 18}, *icon_, iconInk);
        x += 24;
    }
    // The line has already been scaled to its room, so it may overflow its rectangle rather than
    // be shortened a second time.
    canvas.text({x, top, label + 2, line}, label_, withColour(labelStyle, ink), {.fit = TextFit::overflow});
    if (showsNote) {
        canvas.text({x + label + 6, top, width, line}, note_,
                    withColour(noteStyle, canvas.surface().inkMuted), {.fit = TextFit::overflow});
    }
    if (!blockedReason().isEmpty()) {
        // The whole reason is shown if it fits in one line, otherwise the part before the colon,
        // which is what contentWidth measured.
        const bool hasRoom = canvas.width(blockedReason(), reasonStyle) <= box.width() - 16;
        const QString reason = hasRoom ? blockedReason() : beginningOf(blockedReason());
        const double width = canvas.width(reason, reasonStyle) + 1;
        canvas.text({-width / 2, top + line, width, canvas.height(reasonStyle)}, reason,
                    withColour(reasonStyle, canvas.surface().inkMuted),
                    {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
    }
    painter.restore();
}

KitIconButton* iconOnlyButton(const QString& key, KitIconName icon, const QString& tip,
                              KitIconButtonStyle style, double side) {
    // The tip is passed as the label, which makes it both tooltip and spoken name. The side is
    // passed as the height, and an icon-only button is a square of that.
    auto* button = new KitIconButton(key, icon, tip, style, side);
    button->setIconOnly(true);
    return button;
}

KitIconButton* newRecordButton(const QString& key, const QString& label) {
    auto* button = new KitIconButton(key, KitIconName::plus, label, KitIconButtonStyle::primary, 48);
    // The height now comes from the field, so the 48 only sets the least width and the square it
    // becomes as an icon alone.
    button->standBeside(FieldShape::plain);
    return button;
}

KitIconButton* addButton(const QString& key, const QString& label) {
    auto* button = new KitIconButton(key, KitIconName::plus, label, KitIconButtonStyle::tonal, 40);
    // Maximum keeps the button at its wished width in a wide layout, where the constructor's
    // Preferred would let it stretch.
    button->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    return button;
}

KitIconButton* addChip(const QString& key, const QString& label) {
    auto* chip = new KitIconButton(key, KitIconName::plus, label, KitIconButtonStyle::tonal, 36);
    chip->setRound(true);
    chip->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    return chip;
}

}  // namespace zeq
