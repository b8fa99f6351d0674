/*
 * Shows the sum due with a line of text above the pay button, in three shapes chosen once by the
 * kind. The constructor settles the layout and what presses do; showFacts fills in text, sum and
 * the button's state from each new snapshot. The callbacks for extra status come from the CartWork
 * and may be empty, so they are tested before each call.
 */
#include "app/sale/ui/cart_hero.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/layout/box.h"
#include "app/sale/sale_texts.h"

namespace zeq {

CartHero::CartHero(CartActions& actions, CartHeroKind kind)
    : payText_(actions.work().payText),
      lineStatus_(actions.work().lineStatus),
      orderStatus_(actions.work().orderStatus),
      kind_(kind),
      hero_(new KitListHero(kind == CartHeroKind::opener ? u"sell-show-order"_s : u"sell-summary"_s, {})),
      pay_(new PanelPrimaryAction(u"sell-pay"_s, u"Төлөх"_s, KitIconName::payment)) {
    if (kind != CartHeroKind::opener) pay_->setHint(u"F12"_s);
    pay_->whenPressed(actions.work().pay);
    hero_->setAction(pay_);
    if (kind == CartHeroKind::opener) hero_->whenPressed(actions.work().open);
    if (kind == CartHeroKind::large) hero_->setActionBelow();
    // Beside the sum it would be as small as its word.
    if (kind == CartHeroKind::low) whenReshaped(this, [this] { pay_->setMinimumWidth(width() * 2 / 5); });
    column(this)->add(hero_);
}

// Counts the lines that have something to say but quotes only the first of them: "Б", nothing and
// "В" become "2 б".
QString CartHero::unseenStatus(const CartFacts& facts) const {
    QStringList found;
    for (const OrderLine& line : facts.order.lines)
        if (lineStatus_) found << lineStatus_(line.product);
    found.removeAll(QString());
    return found.isEmpty() ? QString() : u"%1 "_s.arg(found.size()) + found.first().toLower();
}

void CartHero::showFacts(const CartFacts& facts) {
    const QString goods =
        kind_ == CartHeroKind::low ? goodsCountText(facts.totals) : orderSummaryText(facts.totals);
    const QString summary = withDots({orderStatus_ ? orderStatus_(facts.order) : QString(), goods});
    hero_->setTitle(kind_ == CartHeroKind::opener ? withDots({summary, unseenStatus(facts)}) + u"  ›"_s
                                                  : summary);
    hero_->setFigure({.value = formatMoney(facts.totals.due),
                      .key = u"sell-total-due"_s,
                      .target = facts.totals.due.value,
                      .format = [](qint64 amount) { return formatMoney(Tugriks(amount)); }});
    // While a payment runs the button stays enabled and shows itself busy; an empty order or one
    // on its way to the kitchen disables it.
    pay_->setEnabled(!facts.order.lines.empty() && !facts.isSending);
    pay_->setBusy(facts.isPaying);
    // Read afresh each time, so a changed text appears with the next showFacts.
    if (payText_) pay_->setLabel(**payText_);
}

}  // namespace zeq
