#include "app/inventory/inventory_module.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/inventory/stock_journal.h"
#include "app/server/staff_access.h"

namespace zeq {

InventoryModule::InventoryModule(Database& database, const Host& host, const ModuleApiClient& api)
    : database_(database),
      host_(host),
      places_(database, api),
      receipts_(database, api),
      levels_(database),
      storages_(
          database,
          [this](Database& from) { return readStorages(from, host_.answer(CurrentBranchQuery{})->id); }),
      suppliers_(
          database,
          [this](Database& from) { return readSuppliers(from, host_.answer(SupplierProductsRequest{})); }),
      allLevels_(database, [this](Database&) { return levels_.all(); }),
      stockChanges_(database, tableSet("local_stock_movements") | tableSet("mirror_stock_levels") |
                                  tableSet("stock_level_answers")) {}

StockActor InventoryModule::actor() const {
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    return {host_.answer(CurrentActorQuery{}).name, staff ? staff->staffId : QString()};
}

void InventoryModule::addStockMovement(const QString& itemId, const QString& storageId, Thousandths delta,
                                       const QString& reason, MovementSource source, const QString& note) {
    const Instant moment = now();
    const StockActor who = actor();
    writeStockMovement(database_,
                       {{}, itemId, storageId, delta, reason, source, note, moment, moment, who.label},
                       who.staffId);
}

Task<std::optional<GoodsReceiptProblem>> InventoryModule::receiveStock(ReceiveStockCommand command) {
    GoodsReceipt receipt{.storageId = command.storageId, .lines = command.lines, .receivedAt = now()};
    for (StockQuantityLine& line : receipt.lines)
        line.unitCost.reset();
    const auto result = receipts_.post(std::move(receipt), actor());
    const auto* problem = std::get_if<GoodsReceiptProblem>(&result);
    co_return problem ? std::optional(*problem) : std::nullopt;
}

Task<std::optional<GoodsReceiptProblem>> InventoryModule::receiveGoods(GoodsReceipt purchase) {
    QHash<QString, Tugriks> costs;
    for (const StockQuantityLine& line : purchase.lines) {
        if (!line.unitCost || *line.unitCost < Tugriks(0)) co_return GoodsReceiptProblem::invalidCost;
        costs.insert(line.productId, *line.unitCost);
    }
    purchase.isPurchase = true;
    const auto result = receipts_.post(std::move(purchase), actor());
    if (const auto* problem = std::get_if<GoodsReceiptProblem>(&result)) co_return *problem;
    const UpdateProductCostsCommand update{{}, costs};
    co_await host_.carryOut(update);
    co_return std::nullopt;
}

TillModule InventoryModule::module() {
    return {.id = u"stock"_s,
            .roots = {{u"/v1/counts"_s, u"/v1/inventory"_s, u"/v1/locations/storages"_s,
                       u"/v1/catalog/suppliers"_s}},
            .handlers = {
                answers<StoragesQuery>([this](auto&) -> auto& { return storages_; }),
                answers<SuppliersQuery>([this](auto&) -> auto& { return suppliers_; }),
                answers<StockMovementsQuery>(
                    [this](auto& query) { return readStockMovements(database_, query); }),
                answers<StockChangesQuery>([this](auto&) -> auto& { return stockChanges_; }),
                answers<StockOfItemQuery>([this](auto& query) { return levels_.ofItem(query.itemId); }),
                answers<StockLevelsQuery>([this](auto&) -> auto& { return allLevels_; }),
                answers<StockOfItemsQuery>(
                    [this](auto& query) { return levels_.ofItems(query.storageId, query.itemIds); }),
                answers<ReceivedCostsRequest>(
                    [this](auto& query) { return readReceivedCosts(database_, query.productId); }),
                answers<ProductInTransferQuery>([this](auto& query) {
                    return transfersReference(database_, {.productId = query.productId});
                }),
                writes<RecordSaleStockChange>([this](auto& sale) { recordSaleStock(database_, sale); }),
                writes<RestockReturnChange>([this](auto& goods) {
                    const StockActor who = actor();
                    recordReturnStock(database_, goods, who.label, who.staffId);
                }),
                writes<AddStorageChange>([this](auto& change) { addStorage(database_, change); }),
                carriesOut<ReceiveStockCommand>(
                    [this](auto command) { return receiveStock(std::move(command)); }),
            }};
}

}  // namespace zeq
