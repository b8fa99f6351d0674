/*
 * Shows a result in one of two looks, green when balanced and warm when not. A single flag,
 * isBalanced_, decides the colours, the type sizes and which parts show. setBalance() stores the
 * flag and restyles the whole card on each call; setExtra() reads it, so the two may be called in
 * either order.
 */
#include "app/drawer/ui/balance_card.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/status_glyph.h"

namespace zeq {

BalanceCard::BalanceCard(const QString& key, QWidget* parent)
    : Surface(&SurfaceTheme::card, 22, &SurfaceTheme::shadowCard, key, parent),
      title_(new Label),
      value_(new Label({}, {}, {.alignment = Qt::AlignRight | Qt::AlignVCenter})),
      lines_(new Label({}, {}, {.lines = 0})),
      mark_(statusGlyph(StatusGlyphKind::ok, 38)) {
    auto* texts = column();
    texts->add(&row()->gap(12).add(title_, 1).add(value_)).add(lines_);
    auto* top = row();
    top->gap(12).add(mark_, 0, Qt::AlignVCenter).add(texts, 1);
    column(this)->insets(16).gap(14).add(top);
}

void BalanceCard::setBalance(const Balance& balance) {
    isBalanced_ = balance.isBalanced;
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
    // A balanced value is as large as the title, 18; a difference grows to 30 in the accent colour
    // and is set tighter by 0.5.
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
    // Null until setExtra() was called.
    if (extra_) setShown(extra_, !isBalanced_);
    setAccessibleName(balance.title + u' ' + balance.value);
}

void BalanceCard::setExtra(QWidget* extra) {
    extra_ = extra;
    // The cast relies on the Box that the constructor made the layout through column(this);
    // another kind of layout there would break it.
    static_cast<Box*>(layout())->add(extra);
    // The flag starts false, so an extra that is added before the first setBalance() shows.
    setShown(extra_, !isBalanced_);
}

}  // namespace zeq
