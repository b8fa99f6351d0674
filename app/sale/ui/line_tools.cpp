#include "app/sale/ui/line_tools.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/button_row.h"

namespace zeq {

LineTools::LineTools(CartActions& actions, double height, bool hasKeys)
    : actions_(actions),
      height_(height),
      note_(button(u"sell-line-note"_s, KitIconName::note, u"Тэмдэглэл"_s, &CartActions::editNote)),
      remove_(button(u"sell-line-remove"_s, KitIconName::trash, u"Хасах"_s, &CartActions::removeLine)) {
    remove_->setStyle(KitIconButtonStyle::danger);
    auto* buttons = new ButtonRow(8, this);
    if (hasKeys) {
        keys_ = button(u"sell-line-keys"_s, KitIconName::keypad, u"Тоо"_s, &CartActions::enterQuantity);
        buttons->add(keys_);
    }
    buttons->add(note_).add(remove_);
}

// The line may go while its work still runs: that belongs to the panel.
KitIconButton* LineTools::button(const QString& key, KitIconName icon, const QString& label,
                                 Task<> (CartActions::*action)(QString)) {
    auto* button = new KitIconButton(key, icon, label, KitIconButtonStyle::well, height_);
    button->whenPressed(
        [this, action] { actions_.run([this, action] { return (actions_.*action)(productId_); }); });
    return button;
}

void LineTools::showLine(const OrderLine* line, const CartFacts& facts) {
    productId_ = line ? line->product.id : QString();
    const QString refusal = line ? QString() : u"Мөр сонго"_s;
    const bool isKept = line && facts.isSent(*line) && !facts.voidRefusal.isEmpty();
    note_->setBlocked(refusal);
    remove_->setBlocked(isKept ? facts.voidRefusal : refusal);
    if (!keys_) return;
    const bool isCounted = !line || line->product.unit == ItemUnit::piece;
    keys_->setIcon(isCounted ? KitIconName::keypad : KitIconName::weightScale);
    keys_->setLabel(isCounted ? u"Тоо"_s : u"Жин"_s);
    keys_->setBlocked(refusal);
}

}  // namespace zeq
