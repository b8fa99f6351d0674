#include "app/sale/ui/cart_panel.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/sale/ui/cart_head.h"
#include "app/sale/ui/cart_hero.h"
#include "app/sale/ui/cart_lines.h"
#include "app/sale/ui/cart_pad.h"
#include "app/sale/ui/cart_summary.h"

namespace zeq {

CartPanel::CartPanel(CartPart part, Host& host, CartWork work, QWidget* parent)
    : QWidget(parent),
      actions_(std::make_unique<CartActions>(this, host, std::move(work), [this] { refresh_.ask(); })),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-order"_s);
    CartActions& actions = *actions_;
    switch (part) {
        case CartPart::all:
            views_ = {new CartHead(actions), new CartLines(host, actions, true), new CartSummary(actions)};
            break;
        case CartPart::hero:
            views_ = {new CartHero(actions, true)};
            break;
        case CartPart::lines:
            views_ = {new CartHead(actions), new CartLines(host, actions, false)};
            break;
        case CartPart::side:
            views_ = {new CartPad(actions), new CartSummary(actions)};
            break;
    }
    auto* all = column(this);
    all->gap(12);
    for (CartView* view : views_)
        all->add(view, view->sizePolicy().verticalPolicy() == QSizePolicy::Expanding ? 1 : 0);
    const CartWork& given = actions.work();
    if (part == CartPart::all && given.belowLines) all->insertWidget(2, given.belowLines());
    watchCartFacts(refresh_, host);
    if (given.payText) refresh_.watch(*given.payText);
}

// Its parts call the actions to their end.
CartPanel::~CartPanel() {
    for (CartView* view : views_)
        delete view;
}

void CartPanel::clear() {
    actions_->run([this] { return actions_->clearOrder(); });
}

void CartPanel::sendToKitchen() {
    actions_->run([this] { return actions_->sendToKitchen(); });
}

// What doesn't show is brought up to date when it does.
void CartPanel::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    refresh();
}

void CartPanel::refresh() {
    if (!isVisible()) return;
    const CartFacts facts = actions_->facts();
    for (CartView* view : views_)
        view->showFacts(facts);
}

}  // namespace zeq
