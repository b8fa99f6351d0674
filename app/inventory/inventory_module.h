#pragma once

#include <optional>
#include <vector>

#include "app/database/preview_tables.h"
#include "app/inventory/consignments.h"
#include "app/inventory/delivery.h"
#include "app/inventory/goods_receipts.h"
#include "app/inventory/inventory_reader.h"
#include "app/inventory/places.h"
#include "app/inventory/purchase_orders.h"
#include "app/inventory/stock_levels.h"
#include "app/inventory/transfers.h"

namespace zeq {

struct ReceivedGoods {
    GoodsReceipt receipt;
    /// So many products keep their old cost: the catalogue couldn't take the new one.
    int oldCosts = 0;
};

/// Storages, suppliers and what moves stock, for the inventory's own screens and for other features.
class InventoryModule {
  public:
    /// The host tells the till's branch, who acts, and which products a supplier has.
    InventoryModule(Database& database, const Host& host, const ModuleApiClient& api);

    TillModule module();

    const Host& host() const { return host_; }
    Places& places() { return places_; }
    Transfers& transfers() { return transfers_; }
    PurchaseOrders& orders() { return orders_; }
    Consignments& consignments() { return consignments_; }
    /// Why this till has no purchase orders and consignments; empty: it has.
    QString ordersRefusal() const { return previewOnlyRefusal(database_); }
    const GoodsReceipts& receipts() const { return receipts_; }
    /// Tell that the lists behind them have to be asked again.
    const TableChanges& transferChanges() const { return transferChanges_; }
    const TableChanges& receiptChanges() const { return receiptChanges_; }

    /// What moved a product in a storage, newest first: at all tills, as far as the server can be asked,
    /// otherwise at this one, without balances.
    Task<StockHistory> history(StockHistoryWanted wanted);
    /// What is known of these products, in all storages.
    std::vector<StockLevel> levelsOf(const QStringList& productIds) { return levels_.ofItems(productIds); }
    /// Empty: nobody is known by this id.
    QString staffName(const QString& staffId) const;

    /// Another cause than a sale or a receipt: a recount, a correction. An empty note: none.
    void addStockMovement(const QString& itemId, const QString& storageId, Thousandths delta,
                          const QString& reason, MovementSource source, const QString& note = {});
    /// By hand.
    void adjustStock(const QString& itemId, const QString& storageId, Thousandths change,
                     const QString& reason);
    /// A purchase, with the cost of each line, which the catalogue takes over. `orderId`: the order that it
    /// answers; empty: none.
    std::variant<ReceivedGoods, Refusal> receiveGoods(GoodsReceipt purchase, const QString& orderId = {});
    Delivery begunDelivery() const { return readBegunDelivery(database_); }
    void keepBegunDelivery(const Delivery& delivery) { zeq::keepBegunDelivery(database_, delivery); }
    /// The same for the delivery that was begun here: booked or still begun, never both.
    std::variant<ReceivedGoods, Refusal> receiveBegunDelivery(GoodsReceipt purchase, const QString& orderId);
    /// It leaves the list, whatever it still holds, unless a document names it.
    std::optional<Refusal> archiveStorage(const QString& id);
    /// It stays in the list, out of use, and its products go on naming it.
    std::optional<Refusal> removeSupplier(const QString& id);

  private:
    void enterSoldGoods();
    StockActor actor() const;
    QString supplyWith(const QString& productId) const;
    Task<std::optional<std::vector<StockMovement>>> reportedMovements(StockHistoryWanted wanted);
    Task<std::optional<Refusal>> receiveStock(ReceiveStockCommand command);
    Task<StockLevelList> readLevels();

    Database& database_;
    const Host& host_;
    Places places_;
    GoodsReceipts receipts_;
    Transfers transfers_;
    PurchaseOrders orders_;
    Consignments consignments_;
    StockLevels levels_;
    Live<std::vector<Storage>> storages_;
    Live<std::vector<Supplier>> suppliers_;
    TableChanges stockChanges_;
    TableChanges transferChanges_;
    TableChanges receiptChanges_;
    Refresh takenDrafts_{nullptr, [this] { transfers_.forgetTakenDrafts(); }};
    /// Behind each sale, so that nobody who asks for the journal waits for many of them.
    Refresh soldGoods_{nullptr, [this] { enterSoldGoods(); }};
};

}  // namespace zeq
