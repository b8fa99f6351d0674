#include "app/tables/ui/table_page.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/ui/after_sale.h"
#include "app/tables/ui/bill_screen.h"
#include "app/tables/ui/sell_floor.h"
#include "app/tables/ui/table_order_screen.h"

namespace zeq {

TablePage::TablePage(TablesModule& tables, Host& host, QWidget* parent)
    : QWidget(parent),
      tables_(tables),
      host_(host),
      payFlow_(
          this, host,
          {.refocus =
               [this] {
                   if (order_ && order_->isVisible()) order_->refocus();
               },
           .afterSale = [this](const LocalReceipt& receipt) { return goOnAfterSale(this, host_, receipt); }}),
      pay_(this),
      floor_(new SellFloor(tables, host)),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-table-page"_s);
    column(this)->add(floor_, 1);
    refresh_.watch(tables.open().current());
    tables.open().lost().watch(this, [this] { tellLost(); });
    refresh();
}

void TablePage::tellLost() {
    const OpenTables& open = tables_.open();
    const DiningTable* table = tableWithId(*open.tables(), *open.lost());
    if (!table) return;
    const QString text = u"Ширээ %1: %2. Зочдоо өөр ширээнд суулгана уу."_s;
    showNotice(this, text.arg(table->name, open.state()->heldByText(table->id)), {.isError = true});
}

// Somebody may have closed the notice that told of it.
Task<> TablePage::pay() {
    const OpenTables& open = tables_.open();
    if (open.current()->has_value() && open.state()->paidElsewhere.contains((*open.current())->id)) {
        Question question{.title = u"Зочид өөр касс дээр төлсөн байж магадгүй"_s,
                          .confirm = u"Энд төлөх"_s,
                          .message = u"Энэ ширээний захиалгыг өөр касс авсан. Зочноос асууна уу."_s,
                          .danger = true,
                          .key = u"pay-twice-question"_s};
        if (!co_await ask(this, std::move(question))) co_return;
    }
    co_await payFlow_.payCurrentOrder();
}

void TablePage::refresh() {
    const auto& current = *tables_.open().current();
    if (!current) return show(floor_);
    const auto pay = [this] { pay_.run([this] { return this->pay(); }, u"pay a table"_s); };
    if (current->showsBill) {
        if (!bill_) {
            bill_ = new BillScreen(tables_, host_, pay);
            static_cast<Box*>(layout())->add(bill_, 1);
        }
        return show(bill_);
    }
    if (!order_) {
        order_ = new TableOrderScreen(tables_, host_, pay);
        static_cast<Box*>(layout())->add(order_, 1);
    }
    show(order_);
}

void TablePage::show(QWidget* content) {
    for (QWidget* each :
         {static_cast<QWidget*>(floor_), static_cast<QWidget*>(order_), static_cast<QWidget*>(bill_)}) {
        if (each) setShown(each, each == content);
    }
    if (!isVisible()) return;
    // What had the focus is hidden now; it must not land on the menu.
    content == order_ ? order_->refocus() : content->setFocus(Qt::OtherFocusReason);
}

}  // namespace zeq
