/*
 * Puts categories, menu, ticket and sum side by side and wires them to each other. A chosen
 * category filters the menu, a chosen product goes through take() to the goods and then to the
 * ticket, and both the sum and F9 send the ticket to the kitchen. The screen is kept from table to
 * table and resets itself when the current one changes.
 */
#include "app/tables/ui/table_order_screen.h"

#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/sale/ui/dish_menu.h"
#include "app/sale/ui/menu_and_order.h"
#include "app/tables/ui/leave_table.h"
#include "app/tables/ui/link_button.h"
#include "app/tables/ui/table_sum.h"

namespace zeq {

TableOrderScreen::TableOrderScreen(TablesModule& tables, Host& host, std::function<void()> pay,
                                   QWidget* parent)
    : QWidget(parent), host_(host), taking_(this) {
    setObjectName(u"table-order"_s);
    // The callbacks reach the other widgets through this when they are called, so they may name
    // members that are assigned further down.
    auto* back =
        textLink(u"sell-table-back"_s, u"← Танхим"_s, [this] { return leaveCurrentTable(this, host_); });
    categories_ = new DishCategoryList(u"table"_s, host, back);
    menu_ =
        new DishMenu(u"table"_s, host, [this](const Product& product, int count) { take(product, count); });
    ticket_ = new TableTicket(tables, host, {pay, [this] { refocus(); }});
    categories_->whenChosen([this](const QString& id) {
        categories_->setCategory(id);
        menu_->setCategory(id);
    });
    auto* sum = new TableSum(
        tables, host, [this] { all_->showOrder(true); }, [this] { ticket_->sendToKitchen(); });
    all_ = new MenuAndOrder(u"table"_s, {categories_, menu_, ticket_, sum}, {430, 0.4});
    column(this)->add(all_, 1);
    // The next table begins with the menu.
    tables.open().current().watch(this, [this, &tables] {
        const auto& current = *tables.open().current();
        const QString id = current ? current->id : QString();
        // The watch can also report changes to the same table. Comparing ids keeps the waiter's
        // place in the menu then; another table, or none, resets it.
        if (std::exchange(tableId_, id) == id) return;
        all_->showOrder(false);
        menu_->beginAnew();
    });
    bindKey(this, Qt::Key_F9, [this] { ticket_->sendToKitchen(); });
    bindKey(this, Qt::Key_F12, pay);
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { menu_->search()->focusAnew(); });
}

void TableOrderScreen::refocus() {
    menu_->search()->setFocus(Qt::OtherFocusReason);
}

void TableOrderScreen::take(const Product& product, int count) {
    // The product is copied because the work may outlast the caller's reference.
    taking_.run([this, product, count] { return takeGoods(this, host_, product, count); });
    ticket_->showLatest();
}

}  // namespace zeq
