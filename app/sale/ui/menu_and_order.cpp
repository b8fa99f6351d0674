/*
 * Lays out a menu and its order side by side, or one at a time where it is narrow. All parts are
 * added once; arrange only changes direction, widths and visibility, from the window's size and
 * showsOrder_.
 */
#include "app/sale/ui/menu_and_order.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/look.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/sale/ui/dish_menu.h"

namespace zeq {

namespace {

// In the look's units, not in pixels. Between the two the order gets a share of the width.
constexpr double wideFrom = 1000, narrowBelow = 760;

}  // namespace

MenuAndOrder::MenuAndOrder(const QString& prefix, const Parts& parts, OrderWidth orderWidth)
    : parts_(parts),
      orderWidth_(orderWidth),
      dishes_(holder(&row()->gap(12).add(parts.categories).add(parts.menu, 1))),
      back_(new KitButton(prefix + u"-show-menu"_s, u"← Цэс"_s, KitButtonTone::secondary)),
      all_(row(this)) {
    back_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    back_->whenPressed([this] { showOrder(false); });
    all_->gap(12).add(back_).add(dishes_, 1).add(parts.order, 1).add(parts.sum);
    whenReshaped(this, [this] { arrange(); });
    arrange();
}

void MenuAndOrder::showOrder(bool shown) {
    showsOrder_ = shown;
    arrange();
}

void MenuAndOrder::arrange() {
    const Look& look = lookOf(this);
    const double width = look.units(double(this->width()));
    const bool isNarrow = look.layout() == ScreenLayout::tall || width < narrowBelow;
    all_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    const double rail = isNarrow || width >= wideFrom ? 150 : 120;
    // Larger text widens the rail up to 1.3 times, 150 to 195; smaller text doesn't shrink it.
    parts_.categories->setFixedWidth(look.px(rail * std::clamp(look.textScale, 1.0, 1.3)));
    // With a share of 0.4, a width of 900 gives 360, and 780 gives 320 instead of 312.
    const double side = width >= wideFrom ? orderWidth_.wide : std::max(orderWidth_.share * width, 320.0);
    parts_.order->setMinimumWidth(isNarrow ? 0 : look.px(side));
    parts_.order->setMaximumWidth(isNarrow ? QWIDGETSIZE_MAX : look.px(side));
    setShown(dishes_, !isNarrow || !showsOrder_);
    setShown(parts_.order, !isNarrow || showsOrder_);
    setShown(parts_.sum, isNarrow && !showsOrder_);
    setShown(back_, isNarrow && showsOrder_);
}

// Keys that the search doesn't take go on to the base class.
void MenuAndOrder::keyPressEvent(QKeyEvent* event) {
    if (!parts_.menu->search()->typeOn(*event)) QWidget::keyPressEvent(event);
}

}  // namespace zeq
