/*
 * Joins the inventory's documents, stock journal and levels into one till module, whose handlers
 * serve the other features. What spans several of them is decided here: goods received for an
 * order change the receipt, the order and the product costs in one transaction, and a storage or
 * supplier is given up only when no order or consignment names it. After a sale has been recorded,
 * a refresh pays what the journal is still owed. A product's history joins the server's list with
 * this till's pending movements, or falls back to this till's own journal.
 */
#include "app/inventory/inventory_module.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/database/read_beside.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/stock_journal.h"
#include "app/server/staff_access.h"
#include "app/server/staff_records.h"
#include "app/sync/sync_messages.h"

namespace zeq {

// The readers of storages and suppliers ask the host anew at each reading, so the branch and the
// supplied products are those of that moment. Receipt changes also follow the decisions on
// refusals, because a refused delivery can enter or leave the list without a change in either
// receipt table.
InventoryModule::InventoryModule(Database& database, const Host& host, const ModuleApiClient& api)
    : database_(database),
      host_(host),
      places_(database, host, api),
      receipts_(database, api),
      transfers_(database, host, api),
      orders_(database, host),
      consignments_(database, host),
      levels_(database),
      storages_(
          database,
          [this](Database& from) { return readStorages(from, host_.answer(CurrentBranchQuery{})->id); }),
      suppliers_(
          database,
          [this](Database& from) { return readSuppliers(from, host_.answer(SupplierProductsRequest{})); }),
      stockChanges_(database, tableSet("local_stock_movements") | tableSet("mirror_stock_levels") |
                                  tableSet("stock_level_answers")),
      transferChanges_(database, tableSet("mirror_transfers") | tableSet("local_transfers")),
      receiptChanges_(database, tableSet("mirror_goods_receipts") | tableSet("local_goods_receipts") |
                                    tableSet("refusal_decisions")) {
    oweSoldGoods(database);
    // From here on, a change in either transfer table lets the refresh forget the drafts that were
    // taken.
    takenDrafts_.watch(transferChanges_);
}

// Runs behind a sale through soldGoods_. A failure is reported and goes no further, since the sale
// itself has been recorded by then.
void InventoryModule::enterSoldGoods() {
    try {
        database_.payDebts();
    } catch (...) {
        // Whoever asks for the journal tries again.
        reportFailure(std::current_exception(), u"enter sold goods"_s);
    }
}

QString InventoryModule::staffName(const QString& staffId) const {
    const auto staff = staffRowById(database_, staffId);
    return staff ? staff->displayName : QString();
}

StockActor InventoryModule::actor() const {
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    return {host_.answer(CurrentActorQuery{}).name, staff ? staff->staffId : QString()};
}

// The delta is a change and not the new level: a recount that finds 7 where 10 were known passes
// minus 3. Permission is left to the caller.
void InventoryModule::addStockMovement(const QString& itemId, const QString& storageId, Thousandths delta,
                                       const QString& reason, MovementSource source, const QString& note) {
    // Read once, so that both times of the movement are the same.
    const Instant moment = now();
    const StockActor who = actor();
    std::vector<StockMovement> movements{
        {{}, itemId, storageId, delta, reason, source, note, moment, moment, who.label}};
    writeStockMovements(database_, movements, {who.staffId});
}

// Books goods for another feature as a plain receipt: no order, no purchase mark and no new costs
// for the catalogue.
Task<std::optional<Refusal>> InventoryModule::receiveStock(ReceiveStockCommand command) {
    GoodsReceipt receipt{.storageId = command.storageId, .lines = command.lines, .receivedAt = now()};
    // Costs count only in receiveGoods, which checks them and hands them on, so whatever the
    // command carries is dropped.
    for (StockQuantityLine& line : receipt.lines)
        line.unitCost.reset();
    const auto result = receipts_.post(std::move(receipt), actor(), *host_.answer(CatalogProductsQuery{}));
    const auto* refusal = std::get_if<Refusal>(&result);
    co_return refusal ? std::optional(*refusal) : std::nullopt;
}

// Permission, costs and the order are checked before the transaction begins, so these refusals
// leave nothing to undo.
std::variant<ReceivedGoods, Refusal> InventoryModule::receiveGoods(GoodsReceipt purchase,
                                                                   const QString& orderId) {
    if (const auto refusal = permissionRefusal(host_, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    UpdateProductCostsChange update;
    for (const StockQuantityLine& line : purchase.lines) {
        // A cost of 0 passes, as for goods that came free; a missing one or minus 1 refuses the
        // whole purchase.
        if (!line.unitCost || *line.unitCost < Tugriks(0)) return Refusal{wrongCostText(), {}};
        update.costs.insert(line.productId, *line.unitCost);
    }
    purchase.isPurchase = true;
    // An order takes its goods once. Without this check a second delivery for it would raise the
    // stock again.
    if (!orderId.isEmpty() && !orders_.awaitsGoods(orderId))
        return Refusal{u"Энэ захиалгын барааг аль хэдийн хүлээн авсан эсвэл захиалгыг цуцалсан."_s, {}};
    // One transaction, so that no receipt stands beside an order that still awaits the same goods
    // or beside costs that were never handed on.
    return database_.transaction([&]() -> std::variant<ReceivedGoods, Refusal> {
        auto result = receipts_.post(std::move(purchase), actor(), *host_.answer(CatalogProductsQuery{}));
        // The order and the costs are still untouched here, so a refusal can be returned as it is.
        if (auto* refusal = std::get_if<Refusal>(&result)) return std::move(*refusal);
        auto& receipt = std::get<GoodsReceipt>(result);
        // Has to come before the return, which moves the receipt and its lines away. The lines are
        // those of the posted receipt, because the purchase itself was given up to post.
        if (!orderId.isEmpty()) orders_.takeGoods(orderId, receipt.lines);
        return ReceivedGoods{std::move(receipt), host_.write(update)};
    });
}

// Wraps receiveGoods in an outer transaction, so that the booking and the emptying of the begun
// delivery share one fate.
std::variant<ReceivedGoods, Refusal> InventoryModule::receiveBegunDelivery(GoodsReceipt purchase,
                                                                           const QString& orderId) {
    return database_.transaction([&] {
        auto result = receiveGoods(std::move(purchase), orderId);
        // Only a booked delivery without an order empties the draft. After a refusal it stays, to
        // be corrected and sent again, and goods for an order leave it alone, whatever it holds.
        if (orderId.isEmpty() && std::holds_alternative<ReceivedGoods>(result)) keepBegunDelivery({});
        return result;
    });
}

// The permission is asked here because addStockMovement asks for none.
void InventoryModule::adjustStock(const QString& itemId, const QString& storageId, Thousandths change,
                                  const QString& reason) {
    requirePermission(host_, Permission::inventoryAdjust);
    addStockMovement(itemId, storageId, change, reason, MovementSource::adjustment);
}

Task<StockHistory> InventoryModule::history(StockHistoryWanted wanted) {
    // A function and not a value: the level is read after the waiting is over, together with the
    // movements that it has to match.
    const auto level = [&] {
        return levels_.ofItems(wanted.storageId, {wanted.itemId}).value(wanted.itemId);
    };
    // A preview's till is the only one.
    if (hasPreviewTables(database_))
        co_return StockHistory{historyOf(readOwnMovements(database_, wanted), wanted, level())};
    // Stands for running out of time as well, so a slow server and one that can't be asked lead to
    // the same fallback.
    const std::optional<std::vector<StockMovement>> unknown;
    if (auto reported = co_await withLimit(reportedMovements(wanted), 4s, unknown)) {
        // The server's list lacks what is still pending here, while the level already counts it.
        std::ranges::move(levels_.pendingMovements(wanted), std::back_inserter(*reported));
        // Newest first. Of movements with the same time, the reported ones stay ahead of the
        // pending ones.
        std::ranges::stable_sort(*reported, std::greater(), &StockMovement::occurredAt);
        co_return StockHistory{historyOf(std::move(*reported), wanted, level())};
    }
    // No level is given, since this till's movements alone can't explain one that other tills have
    // changed too.
    co_return StockHistory{historyOf(readOwnMovements(database_, wanted), wanted, {}), false};
}

/// Without what the server hasn't taken yet. None: it can't be asked.
Task<std::optional<std::vector<StockMovement>>> InventoryModule::reportedMovements(
    StockHistoryWanted wanted) {
    // The level as the server knows it: a level of 10 with a pending sale of minus 2 gives 10 -
    // (-2) = 12. The pending ones are asked for without a first day, because the level counts the
    // older ones too.
    const auto confirmed = [&] {
        Thousandths level = levels_.ofItems(wanted.storageId, {wanted.itemId}).value(wanted.itemId);
        for (const StockMovement& movement : levels_.pendingMovements({wanted.itemId, wanted.storageId}))
            level -= movement.delta;
        return level;
    };
    const ReportedMovementsCommand all{{}, wanted.itemId, wanted.storageId, wanted.firstDay};
    try {
        // The list explains the level only when nothing moved between the two.
        constexpr int mostReadings = 3;
        std::optional<Thousandths> before;
        std::optional<std::vector<StockMovement>> movements;
        // Each list is checked by the next round. Say the level is 12 before the first list and 11
        // after the next pull: something moved, so the list is read again. If the level is still
        // 11 after the third pull, the second list is returned. The first round can't return, as
        // there is no level to compare with yet. When the level never holds still, the answer is
        // none.
        for (int reading = 0; reading <= mostReadings; ++reading) {
            // What the server may have taken without our hearing of it would stand in both lists.
            if (levels_.awaitsAnswer()) {
                const SyncPushRunResult push = co_await host_.carryOut(PushNowCommand());
                const bool isHeard =
                    push.outcome == SyncPushOutcome::drained || push.outcome == SyncPushOutcome::deferred;
                // With the fate of the pushed movements unknown, they could be counted twice, so
                // no list is better than a doubtful one.
                if (!isHeard) co_return std::nullopt;
            }
            const SyncPullResult pull = co_await host_.carryOut(SyncPullCommand());
            // A level from a pull that stopped halfway may be older than the list and proves
            // nothing about it.
            if (pull.outcome != SyncPullOutcome::caughtUp) co_return std::nullopt;
            if (before == confirmed()) co_return movements;
            before = confirmed();
            movements = co_await host_.carryOut(all);
            if (!movements) break;
        }
        co_return std::nullopt;
    } catch (const Failure&) {
        // This till's own are known all the same.
        co_return std::nullopt;
    }
}

// The state of the document doesn't matter: one that is over still names its storage or supplier.
template <class Document>
static bool isNamedIn(const std::vector<Document>& documents, QString Document::*party, const QString& id) {
    return std::ranges::find(documents, id, party) != documents.end();
}

// The documents are checked first; after that, places_ can still refuse for reasons of its own.
std::optional<Refusal> InventoryModule::archiveStorage(const QString& id) {
    if (isNamedIn(*orders_.all(), &PurchaseOrder::storageId, id))
        return Refusal{u"Энэ агуулах руу захиалга бүртгэлтэй тул устгах боломжгүй."_s, {}};
    if (isNamedIn(*consignments_.all(), &Consignment::storageId, id))
        return Refusal{u"Энэ агуулахад консигнаци бүртгэлтэй тул устгах боломжгүй."_s, {}};
    return places_.archiveStorage(id);
}

std::optional<Refusal> InventoryModule::removeSupplier(const QString& id) {
    requirePermission(host_, Permission::catalogWrite);
    if (isNamedIn(*orders_.all(), &PurchaseOrder::supplierId, id))
        return Refusal{u"Энэ нийлүүлэгчид захиалга бүртгэлтэй тул устгах боломжгүй."_s, {}};
    if (isNamedIn(*consignments_.all(), &Consignment::supplierId, id))
        return Refusal{u"Энэ нийлүүлэгчид консигнаци бүртгэлтэй тул устгах боломжгүй."_s, {}};
    places_.deactivateSupplier(id);
    return {};
}

// Gives the reason why the product can't be deleted, the first one found; empty means that nothing
// stands in the way. Unlike isNamedIn, this looks only at what is still open: an order that is
// over no longer holds its products.
QString InventoryModule::supplyWith(const QString& productId) const {
    const auto hasIt = [&](const auto& document) {
        return std::ranges::any_of(document.lines,
                                   [&](const auto& line) { return line.productId == productId; });
    };
    if (std::ranges::any_of(*orders_.all(), [&](auto& order) { return !order.isOver() && hasIt(order); }))
        return u"Энэ бүтээгдэхүүн худалдан авалтын захиалгад орсон тул устгах боломжгүй."_s;
    if (std::ranges::any_of(*consignments_.all(), [&](auto& each) { return each.isActive() && hasIt(each); }))
        return u"Энэ бүтээгдэхүүн консигнацид орсон тул устгах боломжгүй."_s;
    if (isInOpenTransfer(database_, productId))
        return u"Энэ бүтээгдэхүүн шилжүүлэгт орсон тул устгах боломжгүй."_s;
    return {};
}

Task<StockLevelList> InventoryModule::readLevels() {
    // The other connection finds only what is in the journal, and goes through it from the last mark.
    (void)levels_.awaitsAnswer();
    // The function captures nothing, so it works on the connection it is given and never on this
    // module's.
    return readBeside(database_, [](Database& beside) {
        return std::make_shared<const std::vector<StockLevel>>(StockLevels::allBeside(beside));
    });
}

// The handlers keep a pointer to this object, which therefore has to outlive the module it
// returns. Those marked with a reference result hand out the member itself, so that the asker can
// follow its changes; without the mark they would return a copy.
TillModule InventoryModule::module() {
    return {.id = u"stock"_s,
            .roots = {{u"/v1/counts"_s, u"/v1/inventory"_s, u"/v1/locations/storages"_s,
                       u"/v1/catalog/suppliers"_s}},
            .handlers = {
                answers<StoragesQuery>([this](auto&) -> auto& { return storages_; }),
                answers<SuppliersQuery>([this](auto&) -> auto& { return suppliers_; }),
                answers<StockMovementsQuery>(
                    [this](auto& query) { return readStockMovements(database_, query); }),
                answers<IsStockSharedQuery>([this](auto&) { return !hasPreviewTables(database_); }),
                answers<StockChangesQuery>([this](auto&) -> auto& { return stockChanges_; }),
                answers<StockOfItemQuery>([this](auto& query) { return levels_.ofItems({query.itemId}); }),
                carriesOut<ReadStockLevelsCommand>([this](ReadStockLevelsCommand) { return readLevels(); }),
                answers<StockOfItemsQuery>(
                    [this](auto& query) { return levels_.ofItems(query.storageId, query.itemIds); }),
                answers<ReceivedCostsRequest>(
                    [this](auto& query) { return readReceivedCosts(database_, query.productId); }),
                answers<ProductInSupplyQuery>([this](auto& query) { return supplyWith(query.productId); }),
                hears<WindowShownEvent>([this](auto) { return levels_.readAhead(); }),
                writes<RecordSaleStockChange>([this](auto& sale) {
                    recordSaleStock(database_, sale);
                    // Asked only after the sale has been recorded, so that the refresh finds it.
                    soldGoods_.ask();
                }),
                writes<RestockReturnChange>([this](auto& goods) {
                    const StockActor who = actor();
                    recordReturnStock(database_, goods, who.label, who.staffId);
                }),
                carriesOut<ReceiveStockCommand>(
                    [this](auto command) { return receiveStock(std::move(command)); }),
            }};
}

}  // namespace zeq
