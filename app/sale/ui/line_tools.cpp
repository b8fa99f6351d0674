/*
 * Builds the buttons for one line of the order and ties each to a method of CartActions. The place
 * decides at construction which buttons there are and how large; showLine then says which line
 * they act on and why one may be blocked. It has to be called again when the line or its facts
 * change, as a press uses the id it stored last.
 */
#include "app/sale/ui/line_tools.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/button_row.h"

namespace zeq {

// button reads place_ while note_ and remove_ are being made, so place_ must stay declared before
// them.
LineTools::LineTools(CartActions& actions, LineToolsPlace place)
    : actions_(actions),
      place_(place),
      note_(button(u"sell-line-note"_s, KitIconName::note, u"Тэмдэглэл"_s, &CartActions::editNote)),
      remove_(button(u"sell-line-remove"_s, KitIconName::trash,
                     place == LineToolsPlace::belowLines ? u"Мөр хасах"_s : u"Хасах"_s,
                     &CartActions::removeLine)) {
    remove_->setStyle(KitIconButtonStyle::danger);
    auto* buttons = new ButtonRow(8, this);
    // Beside a pad keys_ stays null. Below the lines the prompt carries the product's name, as the
    // button itself doesn't stand at its line.
    if (place != LineToolsPlace::besidePad) {
        const bool isApart = place == LineToolsPlace::belowLines;
        keys_ = button(u"sell-line-keys"_s, KitIconName::keypad, u"Тоон товч"_s,
                       isApart ? &CartActions::enterNamedQuantity : &CartActions::enterQuantity);
        buttons->add(keys_);
    }
    buttons->add(note_).add(remove_);
}

// The line may go while its work still runs: that belongs to the panel.
KitIconButton* LineTools::button(const QString& key, KitIconName icon, const QString& label,
                                 Task<> (CartActions::*action)(QString)) {
    auto* button = new KitIconButton(key, icon, label, KitIconButtonStyle::well,
                                     place_ == LineToolsPlace::besidePad ? 48 : 40);
    // productId_ is read at the press, so one button serves whichever line is shown then. The
    // action takes its own copy.
    button->whenPressed(
        [this, action] { actions_.run([this, action] { return (actions_.*action)(productId_); }); });
    return button;
}

void LineTools::showLine(const OrderLine* line, const CartFacts& facts) {
    productId_ = line ? line->product.id : QString();
    const QString refusal = line ? QString() : u"Мөр сонго"_s;
    // A sent line that can't be voided blocks only the removal, with the reason for it. Its note
    // and quantity stay open.
    const bool isKept = line && facts.isSent(*line) && !facts.voidRefusal.isEmpty();
    note_->setBlocked(refusal);
    remove_->setBlocked(isKept ? facts.voidRefusal : refusal);
    if (!keys_) return;
    keys_->setBlocked(refusal);
    // Below the lines the icon and label from the constructor stay for any unit.
    if (place_ == LineToolsPlace::belowLines) return;
    // Without a line the button looks as it does for pieces.
    const bool isCounted = !line || line->product.unit == ItemUnit::piece;
    keys_->setIcon(isCounted ? KitIconName::keypad : KitIconName::weightScale);
    keys_->setLabel(isCounted ? u"Тоо"_s : u"Жин"_s);
}

}  // namespace zeq
