/*
 * Pairs the menu ids of the stock screens with functions that build them. No page is made here:
 * its widget comes into being when its function is called with a parent.
 */
#include "app/inventory/ui/stock_pages.h"

#include "app/core/literals.h"
#include "app/inventory/ui/consignments_page.h"
#include "app/inventory/ui/purchase_orders_page.h"
#include "app/inventory/ui/receiving_page.h"
#include "app/inventory/ui/stock_page.h"
#include "app/inventory/ui/storages_page.h"
#include "app/inventory/ui/suppliers_page.h"
#include "app/inventory/ui/transfers_page.h"

namespace zeq {

namespace {

// Works for a page class that can be made from a desk and a parent. The desk is captured by value
// because the function may be called long after the caller's reference has ended.
template <class Page>
ModulePage page(const QString& id, const StockDesk& desk) {
    return {id, [desk](QWidget* parent) { return new Page(desk, parent); }};
}

}  // namespace

// To add a screen, include its header and put its class here with an id of its own.
std::vector<ModulePage> stockPages(const StockDesk& desk) {
    return {page<StockPage>(u"stock.stockLevels"_s, desk),
            page<ReceivingPage>(u"stock.receiving"_s, desk),
            page<StoragesPage>(u"stock.storages"_s, desk),
            page<TransfersPage>(u"stock.transfers"_s, desk),
            page<SuppliersPage>(u"stock.suppliers"_s, desk),
            page<PurchaseOrdersPage>(u"stock.purchaseOrders"_s, desk),
            page<ConsignmentsPage>(u"stock.consignment"_s, desk)};
}

}  // namespace zeq
