#pragma once

#include <optional>
#include <vector>

#include "app/inventory/goods_receipts.h"
#include "app/inventory/inventory_reader.h"
#include "app/inventory/place_writer.h"
#include "app/inventory/stock_levels.h"

namespace zeq {

/// Storages, suppliers and what moves stock, for the inventory's own screens and for other features.
class InventoryModule {
  public:
    /// The host tells the till's branch, who acts, and which products a supplier has.
    InventoryModule(Database& database, const Host& host, const ModuleApiClient& api);

    TillModule module();

    PlaceWriter& places() { return places_; }

    /// Another cause than a sale or a receipt: a recount, a correction. An empty note: none.
    void addStockMovement(const QString& itemId, const QString& storageId, Thousandths delta,
                          const QString& reason, MovementSource source, const QString& note = {});
    /// A purchase, with the cost of each line, which the catalogue takes over.
    Task<std::optional<GoodsReceiptProblem>> receiveGoods(GoodsReceipt purchase);

  private:
    StockActor actor() const;
    Task<std::optional<GoodsReceiptProblem>> receiveStock(ReceiveStockCommand command);

    Database& database_;
    const Host& host_;
    PlaceWriter places_;
    GoodsReceipts receipts_;
    StockLevels levels_;
    Live<std::vector<Storage>> storages_;
    Live<std::vector<Supplier>> suppliers_;
    Live<std::vector<StockLevel>> allLevels_;
    TableChanges stockChanges_;
};

}  // namespace zeq
