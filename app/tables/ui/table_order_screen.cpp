#include "app/tables/ui/table_order_screen.h"

#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/sale/ui/dish_menu.h"
#include "app/tables/ui/leave_table.h"
#include "app/tables/ui/link_button.h"

namespace zeq {

namespace {

constexpr double wideFrom = 1000, narrowBelow = 760;

}  // namespace

TableOrderScreen::TableOrderScreen(TablesModule& tables, Host& host, std::function<void()> pay,
                                   QWidget* parent)
    : QWidget(parent), host_(host), all_(row(this)), taking_(this) {
    setObjectName(u"table-order"_s);
    auto* back =
        textLink(u"sell-table-back"_s, u"← Танхим"_s, [this] { return leaveCurrentTable(this, host_); });
    categories_ = new DishCategoryList(u"table"_s, host, back);
    menu_ = new DishMenu(u"table"_s, host, [this](const Product& product) { take(product); });
    ticket_ = new TableTicket(tables, host, {pay, [this] { refocus(); }});
    categories_->whenChosen([this](const QString& id) {
        categories_->setCategory(id);
        menu_->setCategory(id);
    });
    auto* dishes = row();
    dishes->gap(12).add(categories_).add(menu_, 1);
    dishes_ = holder(dishes);
    all_->gap(12).add(dishes_, 1).add(ticket_);
    bindKey(this, Qt::Key_F9, [this] { ticket_->sendToKitchen(); });
    bindKey(this, Qt::Key_F12, pay);
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { refocus(); });
}

void TableOrderScreen::refocus() {
    menu_->search()->setFocus(Qt::OtherFocusReason);
}

void TableOrderScreen::take(const Product& product) {
    taking_.run([this, product] { return takeGoods(this, host_, product); });
    ticket_->showLatest();
}

void TableOrderScreen::arrange() {
    const Look& look = lookOf(this);
    const double width = look.units(double(this->width()));
    const bool isNarrow = width < narrowBelow;
    all_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    categories_->setFixedWidth(look.px(width >= wideFrom ? 150 : 120));
    const double side = width >= wideFrom ? 430 : std::max(0.4 * width, 320.0);
    ticket_->setMinimumWidth(isNarrow ? 0 : look.px(side));
    ticket_->setMaximumWidth(isNarrow ? QWIDGETSIZE_MAX : look.px(side));
    // In a tall window the order stands below its menu, and has the larger part.
    dishes_->setMaximumHeight(isNarrow ? height() * 2 / 5 : QWIDGETSIZE_MAX);
}

void TableOrderScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

}  // namespace zeq
