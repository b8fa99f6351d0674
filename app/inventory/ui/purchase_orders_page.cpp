/*
 * Lists the shop's purchase orders and opens the chosen one, or an empty order for a new one. The
 * list is built once from makeList(); after that a single refresh callback gives it the rows, any
 * error of the orders, and the reason why new ones are blocked. That callback serves the orders,
 * suppliers, storages and the signed-in person alike.
 */
#include "app/inventory/ui/purchase_orders_page.h"

#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/inventory/ui/purchase_order_window.h"
#include "app/inventory/ui/supply_columns.h"

namespace zeq {

namespace {

std::vector<ListColumn> columns(const StockDesk& desk) {
    using Row = const PurchaseOrder&;
    return supplyColumns<PurchaseOrder>(
        desk,
        {{.key = u"expected"_s,
          .label = u"Хүлээгдэх огноо"_s,
          .cell =
              [](Row order) {
                  return toneTextCell(order.expectedOn ? formatSlashDate(*order.expectedOn) : QString());
              },
          .filter = FilterKind::none,
          .giveWay = 3},
         ListColumn::money({.key = u"total"_s, .label = u"Нийт дүн"_s, .filter = FilterKind::none},
                           [](Row order) { return order.total(); }),
         {.key = u"state"_s,
          .label = u"Төлөв"_s,
          .cell = [](Row order) { return badgeCell(labelOf(order.status), Tone::news); },
          .filter = FilterKind::list}});
}

}  // namespace

// The order of the fields in the class matters: makeList() reads desk_ while list_ is being set
// up, and the refresh callback uses both.
PurchaseOrdersPage::PurchaseOrdersPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent), desk_(desk), list_(new RecordListPage(makeList())), refresh_(this, [this] {
          const auto& orders = desk_.inventory.orders().all();
          list_->setRows(*orders, orders.error());
          list_->setNewBlocked(desk_.ordersRefusal());
      }) {
    column(this)->add(list_, 1);
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &desk.inventory.orders().all(), &desk.suppliers(), &desk.storages(), &desk.whoIsSignedIn()})
        refresh_.watch(*state);
    refresh_.ask();
}

RecordList PurchaseOrdersPage::makeList() {
    const StockDesk desk = desk_;
    RecordList list{.name = u"purchase-orders"_s,
                    .columns = columns(desk_),
                    .rowKey = [](const PurchaseOrder& order) { return order.id; },
                    .searchTexts = [desk](const PurchaseOrder& order) { return supplyTexts(desk, order); }};
    list.newLabel = u"Шинэ захиалга"_s;
    list.emptyMessage = desk_.inventory.ordersRefusal();
    list.emptyText = u"Захиалга алга."_s;
    // The invitation to create an order is added only when ordersRefusal() gives no message, so
    // nobody is invited to do what is refused.
    if (list.emptyMessage.isEmpty()) list.emptyText += u" Шинэ худалдан авалтын захиалга үүсгэж эхлээрэй."_s;
    list.emptyIcon = KitIconName::purchaseOrder;
    // No order means that a new one is wanted. An empty PurchaseOrder has no id, which is how the
    // window tells it from a stored one.
    list.open = [this](const PurchaseOrder* order) {
        return openPurchaseOrder(this, desk_, order ? *order : PurchaseOrder());
    };
    return list;
}

}  // namespace zeq
