/*
 * Turns stock movements from two sources into the rows of one list: the server's report, read in
 * portions by cursor, and the till's own records. movementsRequest writes the question and
 * movementRowsOf reads an answer to it, so both must be given the same wanted values.
 * ownMovementRows makes like rows from local records. readReportedMovements goes the other way and
 * gathers the server's portions for one item into plain stock movements.
 */
#include "app/reports/movement_rows.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/inventory/storage.h"

namespace zeq {

// A cursor continues an earlier answer, so `wanted` should stay as it was when that answer was
// asked for. No source is sent as an empty text.
ReportRequest movementsRequest(const MovementsWanted& wanted, const QString& cursor) {
    return {.path = u"stock-movements"_s,
            .days = wanted.days,
            .query = {{u"storage_id"_s, wanted.storageId},
                      {u"source_type"_s, wanted.source ? wireText(*wanted.source) : QString()},
                      {u"q"_s, wanted.search},
                      {u"limit"_s, QString::number(wanted.length)},
                      {u"cursor"_s, cursor}},
            .allBranches = wanted.ofEveryBranch};
}

// The row's key is the item's id, by which the unit is looked up in the catalog. An item the
// catalog doesn't have still gets its row, counted in pieces.
std::vector<MovementRow> movementRowsOf(const Host& host, const ReportAnswer& answer,
                                        const MovementsWanted& wanted) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    std::vector<MovementRow> rows;
    for (const ReportRow& row : answer.rows) {
        const QString time = row.attribute(u"occurred_at"_s), item = row.attribute(u"item"_s);
        const auto at = parseIso(time);
        const Product* product = products.find(row.key);
        // Made of the portion's next cursor and the place within it, since the place alone starts
        // from 0 again in each portion. With the cursor "c7" the first two rows are server-c7-0
        // and server-c7-1.
        rows.push_back({.id = u"server-%1-%2"_s.arg(answer.nextCursor).arg(rows.size()),
                        .time = at ? formatSlashDateTime(*at) : time,
                        .at = at,
                        .item = item.isEmpty() ? row.label : item,
                        .itemId = row.key,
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

// `last` must be a row made by this function: its `own` is dereferenced without a check, and the
// server's rows have none. The wanted search isn't applied here; `found` carries the article code
// and source reference for whoever searches the rows.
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
                        .itemId = movement.itemId,
                        .storage = storage == storages.end() ? movement.storageId : storage->label,
                        .reason = movement.reason,
                        .actor = movement.actorLabel,
                        .change = movement.delta,
                        .unit = product ? product->unit : ItemUnit::piece,
                        .storageId = movement.storageId,
                        .source = movement.source,
                        .found = {product ? product->sku : QString(), movement.sourceRef}});
        // Moved only after the fields above were copied from it; moving earlier would leave them
        // empty. The loop takes the movements by plain reference to allow this.
        rows.back().own = std::move(movement);
    }
    return rows;
}

// Gives the whole history or nothing: an unknown item, a failed reading or too many portions all
// end in null. An empty list means that the reading succeeded and found no usable movement.
// `answers` and `host` are references and must outlive the task, while `wanted` is copied into it.
Task<std::optional<std::vector<StockMovement>>> readReportedMovements(ReportAnswers& answers,
                                                                      const Host& host,
                                                                      ReportedMovementsCommand wanted) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    const Product* product = products.find(wanted.itemId);
    if (!product) co_return std::nullopt;
    // The report finds by names; goods of the same name are told apart by their ids.
    const MovementsWanted search{
        .days = {wanted.firstDay, today()}, .storageId = wanted.storageId, .search = product->name.toLower()};
    // With the default length of 500 this asks for at most 5000 rows.
    constexpr int mostPortions = 10;
    std::vector<StockMovement> movements;
    QString cursor;
    for (int portion = 0; portion < mostPortions; ++portion) {
        const ReportReading reading = co_await answers.read(movementsRequest(search, cursor));
        if (!reading.answer) co_return std::nullopt;
        for (const ReportRow& row : reading.answer->rows) {
            const auto at = parseIso(row.attribute(u"occurred_at"_s));
            const auto delta = row.quantity(u"qty.delta"_s);
            // The search may also bring goods with a similar name, so the id decides. Rows without
            // a readable time or amount can't become a movement and are passed over.
            if (row.key != wanted.itemId || !at || !delta) continue;
            // Numbered by the movements kept so far over all portions, so no id repeats within the
            // result.
            movements.push_back({.id = u"server-"_s + QString::number(movements.size()),
                                 .itemId = wanted.itemId,
                                 .storageId = wanted.storageId,
                                 .delta = *delta,
                                 .reason = row.attribute(u"reason"_s),
                                 .occurredAt = *at,
                                 .recordedAt = *at,
                                 .actorLabel = row.attribute(u"actor"_s)});
        }
        cursor = reading.answer->nextCursor;
        if (cursor.isEmpty()) co_return movements;
    }
    // The list went on after the last allowed portion. A history cut short could pass for a
    // complete one, so none is returned.
    co_return std::nullopt;
}

}  // namespace zeq
