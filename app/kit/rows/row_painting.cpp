/*
 * Measures and paints one row of a list from plain values, keeping nothing between calls. A caller
 * asks rowWidth() and rowHeight() for the room, then runs paintRowGround() before
 * paintRowContent(), as the ground would otherwise cover the texts. Both phases go through
 * startWidth(), rowEndWidth(), measure() and isBadgeBelow(), so that the height asked for fits the
 * lines drawn. What paintEnd() draws and what rowEndWidth() counts must therefore change together.
 */
#include "app/kit/rows/row_painting.h"

#include "app/kit/marks/choice_marks.h"

namespace zeq {

namespace {

constexpr double indentStep = 20;
/// Above a badge that stands below the texts.
constexpr double badgeGap = 6;

// Rests on the selection alone: a selected row counts even while it is disabled.
bool isOnAccent(const RowStyle& style, const RowState& state) {
    return state.selected && style.selection == RowSelection::accent;
}

// A sunk selection keeps the title's own weight, so choosing such a row can't rewrap its title.
// Sizes from 20 up are set a little tighter: 22 gets -0.3, 16 gets 0.
TextStyle titleStyle(const RowStyle& style, bool selected = false) {
    const bool heavier = selected && style.selection != RowSelection::sunk;
    const double spacing = style.titleSize >= 20 ? -0.3 : 0;
    return {style.titleSize, heavier ? TextWeight::heavy : style.titleWeight, {}, 1.3, spacing, true};
}

TextStyle subtitleStyle(const RowStyle& style) {
    return {style.subtitleSize, TextWeight::regular, {}, 1.35, 0, true};
}

const TextStyle statusStyle{13, TextWeight::bold, {}, 1.35, 0, true};

// Capped at 16, so a title of 22 has a value of 16 beside it, while a title of 15 has one of 15.
TextStyle valueStyle(const RowStyle& style) {
    return {std::min(style.titleSize, 16), TextWeight::heavy, {}, 1.3, 0, true};
}

TextStyle hintStyle() {
    return {13, TextWeight::bold, {}, 1.3};
}

bool isLeading(RowToggle toggle) {
    return toggle == RowToggle::check || toggle == RowToggle::radio;
}

bool showsCheck(const RowStyle& style, const RowState& state) {
    return state.selected && style.selection == RowSelection::tint;
}

// Where the texts begin, from the row's left edge. With side 14, gap 12 and one indent, a row
// without box or mark starts them at 14 + 20 = 34. A box or mark adds its own size and one gap.
double startWidth(const Look& look, const RowStyle& style, const RowContent& content) {
    double width = style.side + content.indent * indentStep;
    if (isLeading(content.toggle)) width += boxMarkSize + style.gap;
    if (!content.mark.isEmpty()) width += content.mark.sizeIn(look) + style.gap;
    return width;
}

// A badge is as wide as it needs, even in a style with a value column. The column grows with the
// text scale up to 1.3 only: 92 becomes at most 119.6.
double valueWidth(const Look& look, const RowStyle& style, const RowContent& content) {
    if (content.value.isEmpty()) return 0;
    if (content.tone != Tone::none) return badgeSize(look, content.value).width();
    const double text = std::ceil(textWidth(content.value, valueStyle(style), look.textScale));
    // Large texts leave the title some room: the amount shrinks instead.
    return style.valueWidth > 0 ? style.valueWidth * std::min(look.textScale, 1.3) : text;
}

// Heights of the wrapped texts, 0 for an empty one. A subtitle brings a gap of 2 with it: title
// 20, subtitle 17 and no status make 39, a title alone 20.
struct Texts {
    double width, title, subtitle, status;
    double height() const { return title + subtitle + (subtitle > 0 ? 2 : 0) + status; }
};

Texts measure(const Look& look, const RowStyle& style, const RowContent& content, const RowState& state,
              double width, double trailing) {
    // The end may claim half of the row at most, which is also the limit paintEnd() keeps to for a
    // long value.
    const double end = std::min(rowEndWidth(look, style, content, state), width / 2);
    // In a very narrow row the difference can fall below zero; 24 keeps a usable width to wrap in.
    const double room = std::max(24.0, width - startWidth(look, style, content) - end - trailing);
    const auto height = [&](const QString& text, const TextStyle& look_, int lines) {
        return text.isEmpty() ? 0 : textHeight(text, look_, room, lines, look.textScale);
    };
    return {room, height(content.title, titleStyle(style, state.selected), style.titleLines),
            height(content.subtitle, subtitleStyle(style), style.subtitleLines),
            height(content.status, statusStyle, 1)};
}

/// Texts that would break beside the badge have the row's whole width, and it stands below them.
bool isBadgeBelow(const Look& look, const RowStyle& style, const RowContent& content, double width,
                  double trailing) {
    if (content.tone == Tone::none || content.value.isEmpty() || trailing > 0) return false;
    // Measured with a default state and the heavier title, so the badge doesn't jump between its
    // two places when the row is highlighted or selected.
    const double room = width - startWidth(look, style, content) - rowEndWidth(look, style, content, {});
    return textWidth(content.title, titleStyle(style, true), look.textScale) > room ||
           wrappedText(content.subtitle, subtitleStyle(style), room, 0, look.textScale).size() > 2;
}

// Works on its own copy. With the value gone isBadgeBelow() is false, which ends the recursion in
// rowHeight() and paintRowContent() after one step.
RowContent withoutBadge(RowContent content) {
    content.value.clear();
    return content;
}

// From the right edge: the switch, then the check mark, or the value with the hint before it.
void paintEnd(Canvas& canvas, QRectF rest, const RowStyle& style, const RowContent& content,
              const RowState& state, QColor ink) {
    const SurfaceTheme& theme = canvas.surface();
    const double middle = rest.center().y();
    // Moves left past each thing painted, so the next one ends where the last began, less its gap.
    double right = rest.right() - style.side;
    if (content.toggle == RowToggle::toggle) {
        right -= switchSize.width();
        paintSwitch(canvas, {QPointF(right, middle - switchSize.height() / 2), switchSize}, state.on,
                    state.enabled);
        right -= 12;
    }
    // Value and hint are left out beside a check mark; rowEndWidth() returns early for the same
    // case.
    if (showsCheck(style, state)) {
        canvas.icon({right - 18, middle - 9, 18, 18}, KitIconName::check, canvas.colours().accentText);
        return;
    }
    // In a row 300 wide with side 14 the value gets at most 150 - 14 - 12 = 124. Together with
    // side and gap that is 150 again, the half that measure() grants.
    if (!content.value.isEmpty()) {
        // The texts leave it half of the row at most.
        const double width =
            std::min(valueWidth(canvas.look, style, content), rest.width() / 2 - style.side - 12);
        if (content.tone != Tone::none) {
            const double height = badgeSize(canvas.look, content.value).height();
            paintBadge(canvas, {right - width, middle - height / 2, width, height}, content.value,
                       content.tone);
        } else {
            canvas.text({right - width, rest.top(), width, rest.height()}, content.value,
                        withColour(valueStyle(style), ink),
                        {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
        }
        right -= width + 12;
    }
    if (!state.highlighted || content.hint.isEmpty()) return;
    const TextStyle hint =
        withColour(hintStyle(), isOnAccent(style, state) ? theme.onAccent : canvas.colours().accentText);
    canvas.text({rest.left(), rest.top(), right - rest.left(), rest.height()}, content.hint, hint,
                {.alignment = Qt::AlignRight | Qt::AlignVCenter});
}

}  // namespace

double rowEndWidth(const Look& look, const RowStyle& style, const RowContent& content,
                   const RowState& state) {
    // Not capped here: a long value can yield more than half of the row, and measure() limits it.
    double width = style.side;
    if (content.toggle == RowToggle::toggle) width += switchSize.width() + 12;
    if (showsCheck(style, state)) return width + 18 + 8;
    if (state.highlighted && !content.hint.isEmpty())
        width += textWidth(content.hint, hintStyle(), look.textScale) + 8;
    if (!content.value.isEmpty()) width += valueWidth(look, style, content) + 12;
    return width;
}

void paintRowGround(Canvas& canvas, QRectF box, const RowStyle& style, const RowState& state) {
    const SurfaceTheme& theme = canvas.surface();
    // The gradient stands for every state of such a row; hover and pressure don't alter it.
    if (isOnAccent(style, state)) {
        return canvas.fill(box, style.radius, selectedRowGradient(*canvas.look.theme, box));
    }
    const double touched = std::max(state.hover, state.pressure);
    // Being disabled goes before being selected, in the fill as in the line. Touch then blends the
    // fill towards the wash, by the stronger of hover and pressure.
    if (style.isCard) {
        const QColor still = !state.enabled ? theme.well : state.selected ? theme.accentTint : theme.card;
        canvas.fill(box, style.radius, mixed(still, theme.accentWash, touched));
        const QColor line = !state.enabled   ? canvas.look.theme->wellLine
                            : state.selected ? theme.accentLine
                                             : QColor();
        return canvas.hairline(box, style.radius, line);
    }
    const bool tinted = state.highlighted || state.selected;
    // Touch alone stays weaker than a selection: half a hover gives an opacity of 0.35, a full one
    // 0.7. At rest the alpha is 0 and nothing is filled.
    const QColor colour = tinted ? theme.accentTint : withOpacity(theme.accentTint, 0.7 * touched);
    if (colour.alpha() > 0) canvas.fill(box, style.radius, colour);
}

QColor rowInk(const AppTheme& theme, const RowStyle& style, const RowState& state) {
    // Asked before `enabled`, since the gradient is painted for a disabled row too and needs its
    // matching ink.
    if (isOnAccent(style, state)) return theme.surface.onAccent;
    if (!state.enabled) return style.isCard ? theme.surface.inkMuted : fadedThemeColor(theme.surface);
    return state.selected && style.selection == RowSelection::tint ? theme.colours.accentText
                                                                   : theme.surface.ink;
}

double rowHeight(const Look& look, const RowStyle& style, const RowContent& content, double width,
                 double trailing) {
    // The texts are measured as if there were no badge, then gap and badge are added;
    // paintRowContent() takes the same amount off again.
    if (isBadgeBelow(look, style, content, width, trailing)) {
        return rowHeight(look, style, withoutBadge(content), width, trailing) + badgeGap +
               badgeSize(look, content.value).height();
    }
    // The same for a row that is marked or chosen: its title is heavier, and more stands at its end.
    double texts = 0;
    // In a tint row 200 wide with side 14, the texts have 172 at rest but 146 beside the check
    // mark, which takes 18 + 8. A title of 160 thus gets its second line reserved from the start.
    for (const RowState& state : {RowState{}, RowState{.highlighted = true}, RowState{.selected = true}})
        texts = std::max(texts, measure(look, style, content, state, width, trailing).height());
    const double mark = content.mark.isEmpty() ? 0 : content.mark.sizeIn(look);
    // With edge 6 and a least height of 44, texts of 20 need only 32 and the row stays at 44;
    // texts of 40 make it 52.
    return std::max(style.leastHeight, std::max(texts, mark) + 2 * style.edge);
}

double rowWidth(const Look& look, const RowStyle& style, const RowContent& content, double trailing,
                double known) {
    const double around =
        startWidth(look, style, content) + rowEndWidth(look, style, content, {}) + trailing + 1;
    // Takes the measuring function as a parameter, so the estimate and the exact width follow one
    // rule. A subtitle asks for 360 at most and wraps beyond that, while the title counts in full.
    const auto widest = [&](auto measure) {
        // It may be chosen later, and has heavier letters then.
        return std::max(measure(content.title, titleStyle(style, true), look.textScale),
                        std::min(360.0, measure(content.subtitle, subtitleStyle(style), look.textScale)));
    };
    // Estimates are a little off. With some room to spare, thousands of rows of much the same length are
    // measured by them alone.
    if (around + widest(estimatedTextWidth) < known) return known;
    // The spare 5% applies once a width is known. With 40 around and a text of 200 the result is
    // 250, so a later row estimated at 40 + 205 returns early. With `known` at 0 the text is
    // measured exactly.
    return std::max(known, std::ceil(around + (known > 0 ? 1.05 : 1) * widest(textWidth)));
}

void paintRowContent(Canvas& canvas, QRectF box, const RowStyle& style, const RowContent& content,
                     const RowState& state, double trailing) {
    // Needs the width and `trailing` that rowHeight() was given, or the badge could be painted
    // where no height was reserved for it.
    if (isBadgeBelow(canvas.look, style, content, box.width(), trailing)) {
        const double left = startWidth(canvas.look, style, content);
        QSizeF badge = badgeSize(canvas.look, content.value);
        // A badge wider than the row is cut to the room between the texts' start and the right
        // side.
        badge.setWidth(std::min(badge.width(), box.width() - left - style.side));
        paintRowContent(canvas, box.adjusted(0, 0, 0, -badge.height() - badgeGap), style,
                        withoutBadge(content), state, trailing);
        // In a box of the height from rowHeight(), the texts end one edge above the shortened box
        // and the badge ends one edge above the full one, which leaves just badgeGap between them.
        const QPointF corner(box.left() + left, box.bottom() - style.edge - badge.height());
        return paintBadge(canvas, {corner, badge}, content.value, content.tone);
    }
    // Danger goes before whatever rowInk() would choose, for disabled and selected rows too. The
    // value takes this ink as well.
    const QColor ink =
        content.isDanger ? canvas.surface().dangerTone.ink : rowInk(*canvas.look.theme, style, state);
    // Repeats the steps of startWidth(), because box and mark need the places in between; the
    // order must stay the same in both.
    double left = box.left() + style.side + content.indent * indentStep;
    if (isLeading(content.toggle)) {
        const QRectF mark(left, box.center().y() - boxMarkSize / 2, boxMarkSize, boxMarkSize);
        content.toggle == RowToggle::check ? paintCheckBox(canvas, mark, state.on, state.enabled)
                                           : paintRadioMark(canvas, mark, state.on, state.enabled);
        left += boxMarkSize + style.gap;
    }
    if (!content.mark.isEmpty()) content.mark.paint(canvas, box.adjusted(left - box.left(), 0, 0, 0));

    // Measured again for the actual state, which may need fewer lines than were reserved; the
    // block is then centred in the spare height.
    const Texts texts = measure(canvas.look, style, content, state, box.width(), trailing);
    const QPointF corner(box.left() + startWidth(canvas.look, style, content),
                         box.center().y() - texts.height() / 2);
    canvas.text({corner, QSizeF(texts.width, texts.title)}, content.title,
                withColour(titleStyle(style, state.selected), ink),
                {.alignment = Qt::AlignTop, .lines = style.titleLines});
    if (!content.subtitle.isEmpty()) {
        // On the gradient the subtitle is a softened title ink. Elsewhere a disabled card keeps
        // the muted ink, and only rows without a card fade.
        const QColor quiet = isOnAccent(style, state)        ? withOpacity(ink, 0.86)
                             : state.enabled || style.isCard ? canvas.surface().inkMuted
                                                             : fadedThemeColor(canvas.surface());
        canvas.text({corner + QPointF(0, texts.title + 2), QSizeF(texts.width, texts.subtitle)},
                    content.subtitle, withColour(subtitleStyle(style), quiet),
                    {.alignment = Qt::AlignTop, .lines = style.subtitleLines});
    }
    if (!content.status.isEmpty()) {
        const QColor warning = isOnAccent(style, state) ? ink : canvas.colours().warningText;
        // Placed from the block's lower end, so it needs no case for a missing subtitle.
        canvas.text({corner.x(), corner.y() + texts.height() - texts.status, texts.width, texts.status},
                    content.status, withColour(statusStyle, warning));
    }
    paintEnd(canvas, box, style, content, state, ink);
}

}  // namespace zeq
