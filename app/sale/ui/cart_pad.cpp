#include "app/sale/ui/cart_pad.h"

#include "app/core/text.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/line_tools.h"

namespace zeq {

static const TextRole nameRole{
    .size = 22, .weight = TextWeight::heavy, .lineHeight = 1.25, .letterSpacing = -0.3};

CartPad::CartPad(CartActions& actions)
    : actions_(actions),
      name_(new Label({}, nameRole, {.lines = 2})),
      quantity_(new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.25},
                          {.alignment = Qt::AlignRight | Qt::AlignVCenter})),
      keys_(new Keypad(u"sell-pad"_s)),
      tools_(new LineTools(actions, LineToolsPlace::besidePad)) {
    quantity_->setObjectName(u"sell-pad-quantity"_s);
    keys_->setMostKey(150);
    keys_->whenTyped([this](const QString& digit) { edit([&] { entry_.digit(digit.front()); }); });
    keys_->whenErased([this] { edit([this] { entry_.erase(); }); });
    keys_->whenCleared([this] { edit([this] { entry_.read({}); }); });
    auto* head = row();
    head->gap(12).add(name_, 1).add(quantity_);
    top_ = holder(head);
    whenReshaped(this, [this] { arrange(); });
    column(this)->gap(12).add(top_).add(keys_, 1).add(tools_);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

// A long name mustn't move the keys below the finger. In a low window they need the room themselves, and the
// sum does before there is a line.
void CartPad::arrange() {
    const Look& look = lookOf(this);
    const bool isLow = look.units(height()) < 300;
    const int lines = isLow ? 1 : 2;
    name_->setPlace({.lines = lines});
    top_->setMinimumHeight(look.px(lines * lineHeight(nameRole.in(*look.theme), look.textScale)));
    setShown(tools_, !isLow || !productId_.isEmpty());
}

// A quantity that was scanned, made by other buttons meanwhile, or typed a while ago, is an old one.
void CartPad::follow(const OrderLine* line) {
    const QString stands = line ? formatThousandths(line->quantity) : QString();
    // The 1 of 12 was refused where the kitchen has 3: the 2 follows soon, or never.
    const bool isBegun = stands == stood_ && now() - typedAt_ < 2s;
    if (!isBegun) entry_.read(stands);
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
    tools_->showLine(line, facts);
    arrange();
}

}  // namespace zeq
