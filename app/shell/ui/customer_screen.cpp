/*
 * Switches the customer's view between a greeting and an order, with a card of ready numbers below
 * either. showSnapshot() picks the view from the phase, fills it, and fades it in when it differs
 * from the last one. The fade asks view_ which widget to dim, so view_ is set before change_
 * moves.
 */
#include "app/shell/ui/customer_screen.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/stage.h"
#include "app/shell/ui/customer_greeting.h"
#include "app/shell/ui/customer_order.h"

namespace zeq {

namespace {

/// The customer stands farther away than the cashier.
constexpr double orderTextScale = 1.4;

}  // namespace

CustomerScreen::CustomerScreen(QWidget* parent)
    : QWidget(parent),
      greeting_(new CustomerGreeting),
      order_(new CustomerOrder),
      ready_(new KitCard(KitCardSize::small, u"customer-ready"_s)),
      readyNumbers_(new Label({}, {}, {.alignment = Qt::AlignCenter, .lines = 4})),
      change_(
          [this] {
              QWidget* view = view_ == CustomerPhase::order ? static_cast<QWidget*>(order_) : greeting_;
              motionOf(view).set({.opacity = change_.value()});
          },
          1) {
    readyNumbers_->setObjectName(u"customer-ready-numbers"_s);
    column(ready_)->add(readyNumbers_);
    column(this)->insets(28).gap(20).add(greeting_, 1).add(order_, 1).add(ready_);
    showSnapshot({});
}

void CustomerScreen::showSnapshot(const CustomerSnapshot& snapshot) {
    const bool isOrder = snapshot.phase == CustomerPhase::order || snapshot.phase == CustomerPhase::paying;
    // The window creates this screen without a parent, so during the constructor's own call there
    // is no stage yet.
    if (Stage* stage = Stage::of(this)) stage->setTextScale(isOrder ? orderTextScale : 1);
    isOrder ? order_->showSnapshot(snapshot) : greeting_->showSnapshot(snapshot);
    // Empties the hidden order: the next one starts without tiles and so without the last
    // customer's lines.
    if (!isOrder) order_->showSnapshot({});
    setShown(greeting_, !isOrder);
    setShown(order_, isOrder);
    // Paying counts as the order's view, so the step from order to paying brings no fade.
    const CustomerPhase view = isOrder ? CustomerPhase::order : snapshot.phase;
    if (std::exchange(view_, view) != view && !prefersReducedMotion()) {
        change_.set(0);
        change_.to(1, {140, curves::linear});
    }

    const bool isIdle = snapshot.phase == CustomerPhase::idle;
    static_cast<Box*>(ready_->layout())->insets(32, isIdle ? 32 : 24);
    readyNumbers_->setRole(
        {.size = isIdle ? 40 : 24, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.25});
    readyNumbers_->setText(u"Бэлэн: "_s + snapshot.readyNumbers.join(u", "_s));
    setShown(ready_, !snapshot.readyNumbers.isEmpty());
}

}  // namespace zeq
