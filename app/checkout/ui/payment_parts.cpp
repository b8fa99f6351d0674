/*
 * Builds the small pieces that the cards of the payment window are made of: a heading, an
 * invitation to choose somebody, a view of who was chosen and a compact row. The two widgets hide
 * their icon when they get too small, measured in units of the look and against its text scale, so
 * that names and buttons keep their room. They know nothing of the payment itself: texts and the
 * work to be done come from the caller.
 */
#include "app/checkout/ui/payment_parts.h"

#include "app/core/literals.h"
#include "app/kit/marks/drawing.h"

namespace zeq {

// In units of the look. Only the share of the texts grows with the text scale: at 1.5 the icon is
// shown from a height of 64 + 138 = 202.
static constexpr double roomForIcon = 64, roomForTexts = 92;

QWidget* cardTitle(const QString& title, std::optional<KitIconName> icon, QWidget* badge) {
    auto* line = row();
    line->gap(8);
    if (icon) line->add(plainIcon(*icon, 19, &SurfaceTheme::ink), 0, Qt::AlignVCenter);
    line->add(new Label(title, {.size = 16, .weight = TextWeight::heavy}, {.lines = 2}), 1, Qt::AlignVCenter);
    if (badge) line->add(badge, 0, Qt::AlignVCenter);
    return holder(line);
}

PartyPick::PartyPick(KitIconName icon, const QString& title, KitButton* button, QWidget* parent)
    : QWidget(parent),
      tile_(new TonedTile({.icon = icon, .size = 52, .tone = &SurfaceTheme::toneViolet})),
      title_(new Label(title, {.size = 15, .weight = TextWeight::heavy},
                       {.alignment = Qt::AlignCenter, .lines = 2})) {
    // The stretches at both ends keep the group in the middle, with the tile or without it.
    auto* all = column(this);
    all->gap(12).stretch().add(tile_, 0, Qt::AlignHCenter).add(title_).add(button).stretch();
}

void PartyPick::resizeEvent(QResizeEvent*) {
    const Look& look = lookOf(this);
    setShown(tile_, look.units(height()) >= roomForIcon + roomForTexts * look.textScale);
}

// Mark, name and detail stay empty until `set` is called.
ChosenParty::ChosenParty(const Keys& keys, const QString& clearTip, Work cleared, QWidget* parent)
    : QWidget(parent),
      mark_(new TonedTile({.size = 44})),
      name_(new Label({}, {.size = 15, .weight = TextWeight::heavy}, {.lines = 2})),
      detail_(new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted}, {.lines = 2})) {
    name_->setObjectName(keys.name);
    detail_->setObjectName(keys.detail);
    auto* clear = iconOnlyButton(keys.clear, KitIconName::close, clearTip, KitIconButtonStyle::well);
    clear->whenPressed(std::move(cleared));
    auto* texts = column();
    texts->add(name_).add(detail_);
    auto* all = row(this);
    all->gap(12).add(mark_, 0, Qt::AlignVCenter).add(texts, 1).add(clear, 0, Qt::AlignVCenter);
    whenReshaped(this, [this] {
        // The name needs the room more.
        const Look& look = lookOf(this);
        // That is 150 units at a text scale of 1, and 225 at 1.5.
        setShown(mark_, look.units(width()) >= 150 * look.textScale);
    });
}

void ChosenParty::set(const RowMark& mark, const QString& name, const QString& detail) {
    mark_->setMark(mark);
    name_->setText(name);
    detail_->setText(detail);
    // Asked anew each time, so that a detail comes back when a party without one is followed by a
    // party that has one.
    setShown(detail_, !detail.isEmpty());
}

// The tile comes without content; whoever asks for it sets that, as the payment window does for
// its row of the order.
RowTile* miniCard(const QString& key) {
    static constexpr RowStyle style{.titleSize = 15,
                                    .titleWeight = TextWeight::heavy,
                                    .subtitleSize = 13,
                                    .side = 12,
                                    .edge = 10,
                                    .gap = 8};
    return new RowTile(key, style, {});
}

}  // namespace zeq
