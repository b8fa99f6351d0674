/*
 * Makes a count sheet from the till's own database and one count's entries, in steps that feed
 * each other. The scope comes first: a line for each stock-tracked product with its opening,
 * movements, closing and expected quantity. It is then merged with the entries into a sheet with
 * differences, sorted by name. Finishing takes such a sheet and settles which lines need a
 * correction. The database is read for the scope alone; the later steps work on what they are
 * handed.
 */
#include "app/counts/local_count_sheet.h"

#include "app/catalog/catalog.h"
#include "app/core/search_text.h"
#include "app/database/outbox.h"
#include "app/inventory/stock.h"

namespace zeq {

/// What has moved of each product since this till counted it.
static QHash<QString, Thousandths> movedSinceCounted(Database& database, const StockCount& count) {
    // An entry without a quantity or a time stays out, so nothing is subtracted for it. The
    // earliest time bounds the query, and the loop then checks each movement against its own
    // product's time: with products counted at 10:00 and 11:00, a sale of the second at 10:30 is
    // read but skipped.
    QHash<QString, Instant> counted;
    Instant first = now();
    for (const StockCountEntry& entry : count.lines) {
        if (!entry.counted() || !entry.countedAt) continue;
        counted.insert(entry.key, *entry.countedAt);
        first = std::min(first, *entry.countedAt);
    }
    QHash<QString, Thousandths> moved;
    Rows rows = database.query(
        "SELECT item_id, occurred_at, delta FROM local_stock_movements WHERE registration = ? AND "
        "storage_id = ? AND occurred_at > ?",
        readRegistrationId(database), count.storageId, first);
    while (rows.next()) {
        const auto item = counted.constFind(rows.get<QString>(0));
        if (item != counted.constEnd() && rows.get<Instant>(1) > *item)
            moved[item.key()] += rows.get<Thousandths>(2);
    }
    return moved;
}

std::vector<StockCountLine> countScope(Database& database, const Host& host, const StockCount& count) {
    std::vector<StockCountLine> lines;
    QStringList ids;
    for (const Product& product : *host.answer(CatalogProductsQuery{})) {
        if (!product.trackStock) continue;
        ids << product.id;
        lines.push_back({.productId = product.id,
                         .name = product.name,
                         .sku = product.sku,
                         .barcode = product.barcodes.value(0),
                         .unit = wireText(product.unit),
                         .costAmount = product.cost});
    }
    struct Moved {
        Thousandths in, out;
    };
    QHash<QString, Moved> moved;
    Rows rows = database.query(
        "SELECT item_id, SUM(MAX(delta, 0)), SUM(MAX(-delta, 0)) FROM local_stock_movements "
        "WHERE registration = ? AND storage_id = ? AND occurred_at >= ? GROUP BY item_id",
        readRegistrationId(database), count.storageId, count.periodFrom);
    while (rows.next())
        moved.insert(rows.get<QString>(0), {rows.get<Thousandths>(1), rows.get<Thousandths>(2)});
    const auto levels = host.answer(StockOfItemsQuery{{}, count.storageId, ids});
    const auto later = movedSinceCounted(database, count);
    for (StockCountLine& line : lines) {
        const Moved since = moved.value(line.productId);
        line.inQuantity = since.in;
        line.outQuantity = since.out;
        line.closing = levels.value(line.productId);
        // Worked back from the closing: with 7 there, 5 in and 3 out since the period began, the
        // opening is 5.
        line.opening = line.closing - since.in + since.out;
        // A sale of 2 after the count takes the level from 9 to 7 and adds up to -2 here, so 9 is
        // expected and a count of 9 shows no difference.
        line.expected = line.closing - later.value(line.productId);
    }
    return lines;
}

StockCountSheet buildCountSheet(std::vector<StockCountLine> scope, const StockCount& count) {
    StockCountSheet sheet{.lines = std::move(scope)};
    std::vector<StockCountLine> counted = stockCountDisplayLines(count, sheet);
    // Lines are paired by place, so the display lines must keep the scope's order and number.
    // Sorting has to wait until this is done.
    for (size_t place = 0; place < counted.size(); ++place) {
        StockCountLine& line = counted[place];
        line.expected = sheet.lines[place].expected;
        if (line.counted) line.difference = *line.counted - line.expected;
    }
    sheet.lines = std::move(counted);
    sheet.status = count.status;
    std::ranges::stable_sort(sheet.lines, nameIsBefore, &StockCountLine::name);
    CountingDevice here{.id = count.counterId};
    for (const StockCountEntry& entry : count.lines) {
        here.lines += entry.counted().has_value();
        if (entry.productId.isEmpty() && entry.quantity.value > 0)
            sheet.unknown.push_back({entry.code, entry.quantity});
    }
    if (!count.lines.empty()) sheet.counters.push_back(here);
    return sheet;
}

StockCountSheet finishedCountSheet(StockCountSheet sheet, StockCountMode mode) {
    sheet.status = StockCountStatus::finished;
    sheet.mode = mode;
    for (StockCountLine& line : sheet.lines) {
        // In a full count, an uncounted product with 4 in the books gets -4, and one at -2 gets
        // +2. In a partial count it keeps no difference and so no movement.
        if (mode == StockCountMode::full && !line.counted && !line.closing.isZero())
            line.difference = -line.closing;
        line.hasMovement = line.difference && !line.difference->isZero();
    }
    return sheet;
}

}  // namespace zeq
