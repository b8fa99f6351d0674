#include "app/reports/movement_rows.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/inventory/storage.h"

namespace zeq {

ReportRequest movementsRequest(const MovementsWanted& wanted, const QString& cursor) {
    return {.path = u"stock-movements"_s,
            .days = wanted.days,
            .query = {{u"storage_id"_s, wanted.storageId},
                      {u"source_type"_s, wanted.source ? wireText(*wanted.source) : QString()},
                      {u"q"_s, wanted.search},
                      {u"limit"_s, QString::number(wanted.length)},
                      {u"cursor"_s, cursor}},
            .allBranches = true};
}

std::vector<MovementRow> movementRowsOf(const Host& host, const ReportAnswer& answer,
                                        const MovementsWanted& wanted) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    std::vector<MovementRow> rows;
    for (const ReportRow& row : answer.rows) {
        const QString time = row.attribute(u"occurred_at"_s), item = row.attribute(u"item"_s);
        const auto at = parseIso(time);
        const Product* product = products.find(row.key);
        rows.push_back({.id = u"server-%1-%2"_s.arg(answer.nextCursor).arg(rows.size()),
                        .time = at ? formatSlashDateTime(*at) : time,
                        .at = at,
                        .item = item.isEmpty() ? row.label : item,
                        .storage = row.attribute(u"storage"_s),
                        .reason = row.attribute(u"reason"_s),
                        .actor = row.attribute(u"actor"_s),
                        .change = row.quantity(u"qty.delta"_s),
                        .unit = product ? product->unit : ItemUnit::piece,
                        .storageId = wanted.storageId,
                        .source = wanted.source,
                        .found = {wanted.search},
                        .cursor = answer.nextCursor});
    }
    return rows;
}

std::vector<MovementRow> ownMovementRows(const Host& host, const MovementsWanted& wanted,
                                         const MovementRow* last) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    const auto& storages = *host.answer(StoragesQuery{});
    const StockMovementsQuery query{
        {}, {}, wanted.length, wanted.storageId, last ? &*last->own : nullptr, wanted.days, wanted.source};
    std::vector<MovementRow> rows;
    for (StockMovement& movement : host.answer(query)) {
        const Product* product = products.find(movement.itemId);
        const auto storage = std::ranges::find(storages, movement.storageId, &Storage::id);
        rows.push_back({.id = movement.id,
                        .time = formatSlashDateTime(movement.occurredAt),
                        .at = movement.occurredAt,
                        .item = product ? product->name : movement.itemId,
                        .storage = storage == storages.end() ? movement.storageId : storage->name,
                        .reason = movement.reason,
                        .actor = movement.actorLabel,
                        .change = movement.delta,
                        .unit = product ? product->unit : ItemUnit::piece,
                        .storageId = movement.storageId,
                        .source = movement.source,
                        .found = {product ? product->sku : QString(), movement.sourceRef}});
        rows.back().own = std::move(movement);
    }
    return rows;
}

}  // namespace zeq
