#include "app/sale/ui/cart_pad.h"

#include "app/core/text.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/sale/sale_texts.h"

namespace zeq {

CartPad::CartPad(CartActions& actions)
    : actions_(actions),
      name_(new Label({},
                      {.size = 22, .weight = TextWeight::heavy, .lineHeight = 1.25, .letterSpacing = -0.3},
                      {.lines = 2})),
      quantity_(new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.25},
                          {.alignment = Qt::AlignRight | Qt::AlignVCenter})),
      keys_(new Keypad(u"sell-pad"_s)),
      note_(lineButton(u"sell-line-note"_s, KitIconName::note, u"Тэмдэглэл"_s, KitIconButtonStyle::well,
                       &CartActions::editNote)),
      remove_(lineButton(u"sell-line-remove"_s, KitIconName::trash, u"Хасах"_s, KitIconButtonStyle::danger,
                         &CartActions::removeLine)) {
    quantity_->setObjectName(u"sell-pad-quantity"_s);
    keys_->setMostKey(150);
    keys_->whenTyped([this](const QString& digit) { edit([&] { entry_.digit(digit.front()); }); });
    keys_->whenErased([this] { edit([this] { entry_.erase(); }); });
    keys_->whenCleared([this] { edit([this] { entry_.read({}); }); });
    auto* head = row();
    head->gap(12).add(name_, 1).add(quantity_);
    auto* buttons = row();
    buttons->gap(8).add(note_, 1).add(remove_, 1);
    column(this)->gap(12).add(head).add(keys_, 1).add(buttons);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

KitIconButton* CartPad::lineButton(const QString& key, KitIconName icon, const QString& label,
                                   KitIconButtonStyle style, Task<> (CartActions::*action)(QString)) {
    auto* button = new KitIconButton(key, icon, label, style, 48);
    button->whenPressed(
        [this, action] { actions_.run([this, action] { return (actions_.*action)(productId_); }); });
    return button;
}

// A quantity that was scanned, or made by other buttons meanwhile, is an old one.
void CartPad::follow(const OrderLine* line) {
    const QString stands = line ? formatThousandths(line->quantity) : QString();
    // The 1 of 12 was refused where the kitchen has 3: the 2 follows soon, or never.
    const bool isBegun = stands == stood_ && now() - typedAt_ < 2s;
    if (entry_.text != stands && !isBegun) entry_.read(stands);
}

void CartPad::edit(const std::function<void()>& change) {
    const CartFacts facts = actions_.facts();
    follow(facts.line(productId_));
    change();
    if (entry_.text.isEmpty()) return;
    actions_.type(productId_, entry_.text);
    typedAt_ = now();
    const CartFacts typed = actions_.facts();
    const OrderLine* line = typed.line(productId_);
    stood_ = line ? formatThousandths(line->quantity) : QString();
}

void CartPad::showFacts(const CartFacts& facts) {
    const OrderLine* line = facts.selectedLine();
    const QString id = line ? line->product.id : QString();
    if (std::exchange(productId_, id) != id) entry_.read({});
    follow(line);
    name_->setText(line ? line->product.name : QString());
    quantity_->setText(line ? u"× "_s + quantityWithUnit(line->quantity, line->product.unit) : QString());
    keys_->setEnabled(line && line->product.unit == ItemUnit::piece);
    const QString refusal = line ? QString() : u"Мөр сонго"_s;
    note_->setBlocked(refusal);
    const bool isKept = line && facts.isSent(*line) && !facts.voidRefusal.isEmpty();
    remove_->setBlocked(isKept ? facts.voidRefusal : refusal);
}

}  // namespace zeq
