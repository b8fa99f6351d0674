/*
 * Switches between the floor, the order and the bill according to the current table, and warns
 * when a table is lost to another till. refresh() follows the current table and picks one of the
 * three through show(). The floor exists from the start; the other two are made when first needed
 * and then kept. Payment from either goes through pay_ and payFlow_.
 */
#include "app/tables/ui/table_page.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/sale/ui/after_sale.h"
#include "app/tables/ui/bill_screen.h"
#include "app/tables/ui/leave_table.h"
#include "app/tables/ui/sell_floor.h"
#include "app/tables/ui/table_order_screen.h"

namespace zeq {

// Shared by tellLost() and refresh(), so that both address the same notice.
static const QString servedTwice = u"table-served-twice"_s;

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

// A lost table that is neither current nor has an order here gets a passing notice. Otherwise the
// notice persists, and for the current table it also offers the way back to the floor. An unknown
// table is passed over.
void TablePage::tellLost() {
    const OpenTables& open = tables_.open();
    const DiningTable* table = tableWithId(*open.tables(), *open.lost());
    if (!table) return;
    const QString what = u"Ширээ %1: %2. "_s.arg(table->name, open.state()->heldByText(table->id));
    const bool isCurrent = *open.current() && (*open.current())->id == table->id;
    if (!isCurrent && !open.state()->orderOf(table->id))
        return showNotice(this, what + u"Зочдоо өөр ширээнд суулгана уу."_s, {.isError = true});
    NoticeKind kind{.isError = true, .persistent = true, .key = servedTwice};
    if (isCurrent) {
        kind.offer = std::make_shared<NoticeOffer>(u"← Танхим"_s, [this] {
            pay_.run([this] { return leaveCurrentTable(this, host_); }, u"leave a table"_s);
        });
    }
    showNotice(this, what + u"Тэнд захиална уу: энд бол хоёр тооцоо болно."_s, kind);
}

void TablePage::refresh() {
    const auto& current = *tables_.open().current();
    if (!current) {
        // Without a current table, an empty text goes out under the key of the lasting notice.
        showNotice(this, {}, {.key = servedTwice});
        return show(floor_);
    }
    const auto pay = [this] { pay_.run([this] { return payFlow_.payCurrentOrder(); }, u"pay a table"_s); };
    if (current->showsBill) {
        if (!bill_) {
            bill_ = new BillScreen(tables_, host_, pay);
            // The layout is the Box that column() made in the constructor, hence the cast.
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
        // The order and the bill are null until first used.
        if (each) setShown(each, each == content);
    }
    // A hidden page leaves the focus where it is.
    if (!isVisible()) return;
    // What had the focus is hidden now; it must not land on the menu.
    content == order_ ? order_->refocus() : content->setFocus(Qt::OtherFocusReason);
}

}  // namespace zeq
