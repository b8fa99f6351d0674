/*
 * Puts an order panel together from views and keeps them up to date. `makeViews` picks the views
 * for the panel's part, `build` lays them out, and `refresh` hands them all the same `CartFacts`.
 * Changes in the watched facts, and the actions themselves, ask `refresh_`, which calls `refresh`
 * back. The views hold a reference to the `CartActions` that the panel owns, so they have to go
 * before it does.
 */
#include "app/sale/ui/cart_panel.h"

#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/sale/ui/cart_head.h"
#include "app/sale/ui/cart_hero.h"
#include "app/sale/ui/cart_lines.h"
#include "app/sale/ui/cart_pad.h"
#include "app/sale/ui/cart_summary.h"
#include "app/sale/ui/cart_totals.h"

namespace zeq {

CartPanel::CartPanel(CartPart part, Host& host, CartWork work, QWidget* parent)
    : QWidget(parent),
      part_(part),
      host_(host),
      actions_(std::make_unique<CartActions>(this, host, std::move(work), [this] { refresh_.ask(); })),
      all_(column(this)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-order"_s);
    all_->gap(12);
    build();
    const auto& inOneColumn = host.answer(DeviceSettingsQuery{}).orderInOneColumn();
    // Only the whole order has two layouts to switch between; the other parts are built once.
    if (part == CartPart::all) inOneColumn.watch(this, [this] { build(); });
    watchCartFacts(refresh_, host);
    if (const auto* payText = actions_->work().payText) refresh_.watch(*payText);
}

std::vector<CartView*> CartPanel::makeViews() {
    CartActions& actions = *actions_;
    switch (part_) {
        case CartPart::hero:
            return {new CartHero(actions, CartHeroKind::opener)};
        case CartPart::lines:
            return {new CartHead(actions), new CartLines(host_, actions, CartLineKind::bare),
                    new CartTotals(actions, false)};
        case CartPart::side:
            return {new CartPad(actions), new CartSummary(actions, false)};
        case CartPart::all:
            break;
    }
    // One setting decides the kind of lines and the form of the totals and the summary, so these
    // are made anew together.
    const bool isTyped = *host_.answer(DeviceSettingsQuery{}).orderInOneColumn();
    const auto kind = isTyped ? CartLineKind::typed : CartLineKind::buttons;
    return {new CartHead(actions), new CartLines(host_, actions, kind), new CartTotals(actions, isTyped),
            new CartSummary(actions, isTyped)};
}

void CartPanel::build() {
    removeViews();
    views_ = makeViews();
    for (CartView* view : views_)
        all_->add(view, view->sizePolicy().verticalPolicy() == QSizePolicy::Expanding ? 1 : 0);
    // `belowLines` is called once, and its widget survives a rebuild with its state. Place 2 is
    // right after the head and the lines, which `makeViews` puts first in both parts that have
    // lines.
    const auto& belowLines = actions_->work().belowLines;
    const bool hasLines = part_ == CartPart::all || part_ == CartPart::lines;
    if (hasLines && belowLines && !belowLines_) belowLines_ = belowLines();
    if (belowLines_) all_->insertWidget(2, belowLines_);
    refresh_.ask();
}

void CartPanel::removeViews() {
    for (CartView* view : std::exchange(views_, {}))
        delete view;
}

// Its parts call the actions to their end.
CartPanel::~CartPanel() {
    // C++ destroys the members before QWidget deletes its children: left to that, the views would
    // outlive `actions_`.
    removeViews();
}

void CartPanel::clear() {
    actions_->run([this] { return actions_->clearOrder(); });
}

void CartPanel::showReceipts() {
    if (actions_->work().dialogs.showReceipts) actions_->run([this] { return actions_->showReceipts(); });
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
