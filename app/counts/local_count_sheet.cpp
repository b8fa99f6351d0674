#include "app/counts/local_count_sheet.h"

#include "app/catalog/catalog.h"
#include "app/core/search_text.h"
#include "app/database/outbox.h"
#include "app/inventory/stock.h"

namespace zeq {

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
    for (StockCountLine& line : lines) {
        const Moved since = moved.value(line.productId);
        line.inQuantity = since.in;
        line.outQuantity = since.out;
        line.closing = levels.value(line.productId);
        line.opening = line.closing - since.in + since.out;
    }
    return lines;
}

StockCountSheet buildCountSheet(std::vector<StockCountLine> scope, const StockCount& count) {
    StockCountSheet sheet{.lines = std::move(scope)};
    for (StockCountLine& line : sheet.lines)
        line.expected = line.closing;
    sheet.lines = stockCountDisplayLines(count, sheet);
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
        if (mode == StockCountMode::full && !line.counted && !line.closing.isZero())
            line.difference = -line.closing;
        line.hasMovement = line.difference && !line.difference->isZero();
    }
    return sheet;
}

}  // namespace zeq
