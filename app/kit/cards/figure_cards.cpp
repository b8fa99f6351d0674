/*
 * Shows key figures in a strip and the result of a cash count in a card. The strip paints itself
 * and picks one of two layouts by its width, while its height is computed separately from the same
 * styles and distances. The card is built from labels instead: setBalance() sets colours, sizes,
 * texts and visibility together, and remembers the outcome for an extra widget that may be added
 * before or after.
 */
#include "app/kit/cards/figure_cards.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/label.h"
#include "app/kit/status_glyph.h"
#include "app/kit/toned_tile.h"

namespace zeq {

namespace {

constexpr double rowGap = 12;

struct StripStyle {
    TextStyle label, value;
    double icon;
};
// Both heightOf() and paint() take their sizes from here, so a change reaches measuring and
// painting alike. The colours are filled in while painting.
StripStyle stripStyle(bool isWide) {
    if (isWide) return {{15, TextWeight::bold, {}, 1.3}, {28, TextWeight::heavy, {}, 1.2, -0.8}, 52};
    return {{14, TextWeight::bold, {}, 1.3}, {19, TextWeight::heavy, {}, 1.3, 0, true}, 36};
}

/// The green check of a balanced drawer.
class OkMark : public Control {
  public:
    OkMark() { setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed); }
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override { paintStatusGlyph(canvas, StatusGlyphKind::ok, box); }
    QSizeF wishedSize() const override { return {38, 38}; }
};

}  // namespace

FigureStrip::FigureStrip(const QString& key, QWidget* parent) : Control(key, parent) {
    sizeChanged();
}

// The height of the narrow layout grows with the number of figures, so the layout has to ask
// again.
void FigureStrip::setFigures(std::vector<FactRow> figures) {
    figures_ = std::move(figures);
    setAccessibleName(spokenFacts(figures_));
    updateGeometry();
    update();
}

// Has to follow paint(): the same limit of 640, and 36 and 28 are its upper and lower insets, 2 ×
// 18 and 2 × 14. Three narrow rows of 36 need 28 + 108 + 24 = 160.
double FigureStrip::heightOf(double width) const {
    const bool isWide = width >= 640;
    const StripStyle style = stripStyle(isWide);
    const double scale = look().textScale;
    if (isWide)
        return 36 + std::max(style.icon, lineHeight(style.label, scale) + 2 + lineHeight(style.value, scale));
    const double row = std::max(style.icon, lineHeight(style.value, scale));
    const auto rows = static_cast<double>(figures_.size());
    return 28 + rows * row + (rows - 1) * rowGap;
}

void FigureStrip::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.fill(box, radius(), theme.card);
    const bool isWide = box.width() >= 640;
    const StripStyle style = stripStyle(isWide);
    const TextStyle label = withColour(style.label, theme.inkMuted);
    const TextStyle value = withColour(style.value, theme.ink);
    const double labelLine = canvas.height(label);
    const double valueLine = canvas.height(value);
    const QRectF inside = isWide ? box.adjusted(24, 18, -24, -18) : box.adjusted(20, 14, -20, -14);
    const double rowHeight = std::max(style.icon, valueLine);
    for (int i = 0; i < static_cast<int>(figures_.size()); ++i) {
        const FactRow& figure = figures_[static_cast<size_t>(i)];
        // The tone follows the position, not the content: a figure that moves to another place
        // changes its colour.
        const TonePair tone = paletteColorFor(theme, ColourKey(i));
        if (!isWide) {
            const QRectF line(inside.left(), inside.top() + i * (rowHeight + rowGap), inside.width(),
                              rowHeight);
            // The icon is read without a check, so each figure has to bring one.
            paintIconTile(canvas, {line.left(), line.center().y() - 18, 36, 36}, *figure.icon, tone);
            // The value takes what it needs, but at most half the line, and shrinks beyond that.
            // On a line of 300 a value 80 wide gets 81, and the label runs from 48, past tile and
            // gap, to 207.
            const double width = std::min(canvas.width(figure.value, value) + 1, line.width() / 2);
            canvas.text(line.adjusted(48, 0, -width - 12, 0), figure.label, label);
            canvas.text(line.adjusted(line.width() - width, 0, 0, 0), figure.value, value,
                        {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
            continue;
        }
        // Never divides by zero, because the loop doesn't run without figures.
        const double share = inside.width() / static_cast<double>(figures_.size());
        const double text =
            std::min(share - style.icon - 16 - 12,
                     std::max(canvas.width(figure.label, label), canvas.width(figure.value, value)) + 1);
        // Centres tile, gap and text as one group in its share. A box of 720 leaves 672 inside, so
        // each of three figures has 224; a text 100 wide then starts its group 28 in. The 12 held
        // back above keep at least 6 free on either side.
        const double left = inside.left() + i * share + (share - style.icon - 16 - text) / 2;
        paintIconTile(canvas, {left, inside.center().y() - style.icon / 2, style.icon, style.icon},
                      *figure.icon, tone);
        const double top = inside.center().y() - (labelLine + 2 + valueLine) / 2;
        canvas.text({left + style.icon + 16, top, text, labelLine}, figure.label, label);
        canvas.text({left + style.icon + 16, top + labelLine + 2, text, valueLine}, figure.value, value,
                    {.fit = TextFit::shrink});
    }
}

BalanceCard::BalanceCard(const QString& key, QWidget* parent)
    : Surface(&SurfaceTheme::card, 22, &SurfaceTheme::shadowCard, key, parent),
      title_(new Label),
      value_(new Label({}, {}, {.alignment = Qt::AlignRight | Qt::AlignVCenter})),
      lines_(new Label({}, {}, {.lines = 0})),
      mark_(new OkMark) {
    auto* texts = column();
    // The lines stand below title and value but beside the mark. The outer column holds just this
    // one row at first, so that setExtra() can append below it.
    texts->add(&row()->gap(12).add(title_, 1).add(value_)).add(lines_);
    auto* top = row();
    top->gap(12).add(mark_, 0, Qt::AlignVCenter).add(texts, 1);
    column(this)->insets(16).gap(14).add(top);
}

void BalanceCard::setBalance(const Balance& balance) {
    isBalanced_ = balance.isBalanced;
    // A lambda, because a member pointer to SurfaceTheme can't reach the colour inside toneGreen.
    // Either form names a colour of the theme instead of fixing one.
    const ThemeColour ink =
        isBalanced_ ? ThemeColour([](const AppTheme& theme) { return theme.surface.toneGreen.foreground; })
                    : ThemeColour(&SurfaceTheme::warmInk);
    const ThemeColour ground =
        isBalanced_ ? ThemeColour([](const AppTheme& theme) { return theme.surface.toneGreen.background; })
                    : ThemeColour(&SurfaceTheme::warmWash);
    setColour(ground);
    title_->setRole({.size = 18, .weight = TextWeight::heavy, .colour = ink, .lineHeight = 1.3});
    lines_->setRole(
        {.size = 14, .weight = TextWeight::bold, .colour = ink, .tabular = true, .lineHeight = 1.4});
    // A difference is the figure that matters, so it stands out at 30 in the accent; a balanced
    // value is as large as the title.
    value_->setRole({.size = isBalanced_ ? 18 : 30,
                     .weight = TextWeight::heavy,
                     .colour = isBalanced_ ? ink : ThemeColour(&SurfaceTheme::warmAccent),
                     .tabular = true,
                     .lineHeight = 1.2,
                     .letterSpacing = isBalanced_ ? 0 : -0.5});
    title_->setText(balance.title);
    value_->setText(balance.value);
    lines_->setText(balance.lines.join(u'\n'));
    setShown(lines_, !balance.lines.isEmpty());
    setShown(mark_, isBalanced_);
    // The extra is optional and may still be missing here; setExtra() then applies the stored
    // outcome itself.
    if (extra_) setShown(extra_, !isBalanced_);
    setAccessibleName(balance.title + u' ' + balance.value);
}

// Meant to be called once, as each call appends to the column and only the last widget follows the
// balance. Before the first setBalance() the card counts as not balanced, so the extra shows.
void BalanceCard::setExtra(QWidget* extra) {
    extra_ = extra;
    static_cast<Box*>(layout())->add(extra);
    setShown(extra_, !isBalanced_);
}

}  // namespace zeq
