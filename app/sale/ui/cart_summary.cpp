/*
 * Stacks the chosen line's tools, where asked for, above the buttons for the whole order and the
 * sum to pay. `showFacts` passes the facts on to the tools and the hero, and `showButtons` settles
 * which buttons show, which are blocked and why. Whether the button for held orders shows also
 * depends on the width, so its two conditions are kept as flags that `arrange` reads again after a
 * reshape.
 */
#include "app/sale/ui/cart_summary.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/button_row.h"
#include "app/kit/stage.h"
#include "app/sale/ui/cart_hero.h"
#include "app/sale/ui/line_tools.h"

namespace zeq {

namespace {

KitIconButton* button(const QString& key, KitIconName icon, const QString& label, Work work) {
    auto* button = new KitIconButton(key, icon, label, KitIconButtonStyle::well, 48);
    button->whenPressed(std::move(work));
    return button;
}

}  // namespace

CartSummary::CartSummary(CartActions& actions, bool hasTools)
    : actions_(actions),
      tools_(hasTools ? new LineTools(actions, LineToolsPlace::belowLines) : nullptr),
      discount_(button(u"sell-discount"_s, KitIconName::discount, u"Хөнгөлөлт"_s,
                       [&actions] { return actions.enterDiscount(); })),
      held_(button(u"sell-held"_s, KitIconName::history, {}, actions.work().showHeld)),
      hold_(button(u"sell-hold"_s, KitIconName::clock, u"Хүлээлгэх"_s, actions.work().hold)),
      receipts_(button(u"sell-receipts"_s, KitIconName::receipt, u"Баримт"_s,
                       [&actions] { return actions.showReceipts(); })),
      kitchen_(button(u"sell-kitchen-send"_s, KitIconName::orders, u"Захиалах"_s,
                      [&actions] { return actions.sendToKitchen(); })),
      clear_(button(u"sell-clear"_s, KitIconName::trash, u"Цэвэрлэх"_s,
                    [&actions] { return actions.clearOrder(); })),
      hero_(new CartHero(actions, hasTools ? CartHeroKind::low : CartHeroKind::large)) {
    kitchen_->setStyle(KitIconButtonStyle::tonal);
    auto* buttons = new ButtonRow;
    buttons->add(discount_).add(held_).add(hold_).add(receipts_).add(kitchen_).add(clear_);
    auto* all = column(this);
    all->gap(8);
    if (tools_) all->add(tools_);
    all->add(holder(buttons)).add(hero_);
    whenReshaped(this, [this] { arrange(); });
}

// Receipts are offered only where orders can also be put aside, and not at a table.
bool CartSummary::hasReceipts(const CartFacts& facts) const {
    return !facts.table && actions_.work().hold && actions_.work().dialogs.showReceipts;
}

void CartSummary::showButtons(const CartFacts& facts) {
    const bool isEmpty = facts.order.lines.empty();
    // In the tall layout the notes are emptied, so no button names a key.
    const bool hasKeys = lookOf(this).layout() != ScreenLayout::tall;
    const auto key = [hasKeys](const QString& name) { return hasKeys ? name : QString(); };
    // The text given to `setBlocked` is the reason, and an empty one leaves the button free. A
    // refusal from the facts goes before the hint that the order is empty.
    const bool mayDiscount = facts.mayNotDiscount.isEmpty();
    discount_->setBlocked(mayDiscount && isEmpty ? u"Хоосон"_s : facts.mayNotDiscount);

    const bool canHold = !facts.table && actions_.work().hold;
    // While the order is empty, this button stands in for `hold_`, which is hidden then, and needs
    // no extra room. Beside an order with lines it is one button more, so `arrange` shows it only
    // if there is width for it.
    offersHeld_ = canHold && isEmpty;
    namesHeld_ = canHold && tools_ && facts.held > 0;
    arrange();
    held_->setLabel(u"Хүлээлгэсэн "_s + QString::number(facts.held));
    held_->setStyle(facts.held > 0 && isEmpty ? KitIconButtonStyle::tonal : KitIconButtonStyle::well);
    // With 0 held it says that there are none, whatever the order has. With 2 held it is free on
    // an empty order, and otherwise asks to finish the order first.
    held_->setBlocked(facts.held == 0 ? u"Алга"_s : isEmpty ? QString() : u"Эхлээд захиалгаа дуусгана уу"_s);
    held_->setNote(key(u"F6"_s));
    setShown(hold_, canHold && !isEmpty);
    hold_->setNote(key(u"F4"_s));

    setShown(receipts_, hasReceipts(facts) && isEmpty);
    receipts_->setBlocked(facts.mayNotReadReceipts);
    receipts_->setNote(key(u"F7"_s));

    setShown(kitchen_, facts.table && facts.sendsToKitchen);
    kitchen_->setEnabled(facts.hasUnsentLines());
    kitchen_->setBusy(facts.isSending);
    kitchen_->setNote(key(u"F9"_s));

    clear_->setBlocked(facts.clearRefusal());
    clear_->setNote(key(u"F8"_s));
}

// Another row of buttons would take the lines' place.
void CartSummary::arrange() {
    const Look& look = lookOf(this);
    // The least width grows with the texts: 700 units at a text scale of 1, 875 at 1.25.
    const bool hasRoom = look.units(double(width())) >= 700 * look.textScale;
    setShown(held_, offersHeld_ || (namesHeld_ && hasRoom));
}

void CartSummary::showFacts(const CartFacts& facts) {
    if (tools_) {
        tools_->showLine(facts.selectedLine(), facts);
        setShown(tools_, !facts.order.lines.empty());
    }
    showButtons(facts);
    hero_->showFacts(facts);
}

}  // namespace zeq
