/*
 * Keeps this till's journal of stock movements in local_stock_movements and queues each group of
 * them for the server as one outbox operation. Most writers enter rows and operation in one
 * transaction; a sale only queues its operation, and enterSoldGoods later rebuilds the rows from
 * the payload. The operation's id ties the two together: it shows which sales are still to be
 * entered, and lets readers leave out what the server refused. Reading goes by pages, by item and
 * day, or by operation, and historyOf counts back from the present quantity to what was there
 * after each movement.
 */
#include "app/inventory/stock_journal.h"

#include <limits>

#include "app/core/error.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/stock.h"

namespace zeq {

template <>
std::span<const Name<MovementSource>> namesOf<MovementSource>() {
    static constexpr Name<MovementSource> names[] = {
        {MovementSource::order, u"order", u"Захиалга"},
        {MovementSource::transfer, u"transfer", u"Шилжүүлэг"},
        {MovementSource::receipt, u"receipt", u"Орлого"},
        {MovementSource::adjustment, u"adjustment", u"Тохируулга"},
        {MovementSource::recount, u"recount", u"Тооллого"},
        {MovementSource::consignment, u"consignment", u"Консигнаци"},
    };
    return names;
}

namespace {

// The payload is also the source from which movementsOfSale restores a sale's rows, so a key
// changed here must change there too. The number of the paper travels as the note.
Json movementJson(const StockMovement& movement, const MovementOrigin& origin) {
    Json json{{"product_id", movement.itemId},
              {"storage_id", movement.storageId},
              {"delta", formatThousandths(movement.delta)},
              {"reason", movement.reason},
              {"source_type", wireText(movement.source)},
              {"source_id", nullptr}};
    if (!origin.orderId.isEmpty()) json["source_id"] = origin.orderId;
    if (!origin.staffId.isEmpty()) json["staff_id"] = origin.staffId;
    if (!movement.sourceRef.isEmpty()) json["note"] = movement.sourceRef;
    return json;
}

}  // namespace

// Rows without an id get one made from the time of the movement, and the caller sees it, as the
// list is changed in place. It opens no transaction, so that it can be part of the caller's.
static void enterMovements(Database& database, std::vector<StockMovement>& movements,
                           const QString& operationId, const QString& registration) {
    for (StockMovement& movement : movements) {
        if (movement.id.isEmpty()) movement.id = newUuidV7(movement.occurredAt);
        database.insert(LocalStockMovementRow{movement.id, movement.itemId, movement.storageId,
                                              movement.delta, movement.reason, wireText(movement.source),
                                              movement.sourceRef, movement.occurredAt, movement.recordedAt,
                                              movement.actorLabel, operationId, registration});
    }
}

void noteStockMovements(Database& database, std::vector<StockMovement>& movements,
                        const QString& operationId) {
    enterMovements(database, movements, operationId, readRegistrationId(database));
}

// The list must not be empty, since the first movement gives the time of the whole operation. The
// id is made here, before anything is queued, so that the journal's rows can bear it.
static OutboxOperation movementsOperation(const std::vector<StockMovement>& movements,
                                          const MovementOrigin& origin, std::optional<QString> group) {
    const Instant moment = movements.front().occurredAt;
    OutboxOperation operation{u"stock.movement"_s, moment, Json::object(), std::move(group),
                              newUuidV7(moment)};
    Json& list = operation.payload["movements"] = Json::array();
    for (const StockMovement& movement : movements)
        list.push_back(movementJson(movement, origin));
    return operation;
}

void writeStockMovements(Database& database, std::vector<StockMovement>& movements,
                         const MovementOrigin& origin, std::optional<QString> group) {
    const OutboxOperation operation = movementsOperation(movements, origin, std::move(group));
    // Both or neither: rows without their operation would never reach the server, and an operation
    // without its rows would be missing from the journal.
    database.transaction([&] {
        noteStockMovements(database, movements, *operation.operationId);
        enqueueOutboxOperation(database, operation);
    });
}

namespace {

// Numbers are columns of the query in enterSoldGoods: 1 is the payload, 2 the time, 4 the actor.
// The payload has no time for each movement, so the operation's time serves as both.
std::vector<StockMovement> movementsOfSale(const Rows& operation) {
    const Json payload = storedJson(operation.get<QString>(1));
    std::vector<StockMovement> movements;
    for (const Fields& entry : Fields(payload, u"stock.movement"_s).objects("movements")) {
        const Instant time = operation.get<Instant>(2);
        movements.push_back({.itemId = entry.text("product_id"),
                             .storageId = entry.text("storage_id"),
                             .delta = toThousandths(entry.quantity("delta")),
                             .reason = entry.text("reason"),
                             .source = MovementSource::order,
                             .sourceRef = entry.text("note"),
                             .occurredAt = time,
                             .recordedAt = time,
                             .actorLabel = operation.get<QString>(4)});
    }
    return movements;
}

/// Each writer of the journal finds the sales before it entered: those that are missing came behind its last
/// row.
void enterSoldGoods(Database& database) {
    // The last row of the journal names its operation, and only later ones are looked at: if that
    // one has seq 40, the search starts at 41. With an empty journal, or if the operation is no
    // longer in the outbox, it starts from the beginning, and NOT EXISTS keeps out what is entered
    // already. The join finds the actor because a sale's operation has the sale's id as its group.
    Rows operations = database.query(
        "SELECT o.operation_id, o.payload, o.occurred_at, o.registration, COALESCE(s.snapshot ->> '$.actor', "
        "'') "
        "FROM outbox_records o LEFT JOIN local_sales s ON s.id = o.group_id "
        "WHERE o.seq > COALESCE((SELECT seq FROM outbox_records WHERE operation_id = "
        "(SELECT operation_id FROM local_stock_movements ORDER BY rowid DESC LIMIT 1)), 0) "
        "AND o.operation_type = 'stock.movement' AND NOT EXISTS "
        "(SELECT 1 FROM local_stock_movements m WHERE m.operation_id = o.operation_id) ORDER BY o.seq");
    while (operations.next()) {
        auto movements = movementsOfSale(operations);
        // The registration under which the sale was queued, which need not be the present one.
        enterMovements(database, movements, operations.get<QString>(0), operations.get<QString>(3));
    }
}

}  // namespace

// The customer doesn't wait for the journal and its indexes: what left the stock stands in the operation.
void recordSaleStock(Database& database, const RecordSaleStockChange& sale) {
    std::vector<StockMovement> movements;
    for (const auto& entry : sale.entries) {
        // Entries of 0 or less move nothing; a negative one would turn into goods that come in.
        if (entry.quantity <= Thousandths(0)) continue;
        movements.push_back({.itemId = entry.itemId,
                             .storageId = sale.storageId,
                             .delta = -entry.quantity,
                             .reason = u"Борлуулалт"_s,
                             .source = MovementSource::order,
                             .sourceRef = sale.saleNumber,
                             .occurredAt = sale.completedAt});
    }
    // movementsOperation needs at least one movement.
    if (movements.empty()) return;
    // The sale's id as the group is what enterSoldGoods joins on.
    enqueueOutboxOperation(database, movementsOperation(movements, {}, sale.saleId));
    oweSoldGoods(database);
}

void oweSoldGoods(Database& database) {
    // One run enters every sale that is missing, and a further run finds nothing to do, so it does
    // no harm to owe it after each sale.
    database.owe(tableSet("local_stock_movements"), enterSoldGoods);
}

void recordReturnStock(Database& database, const RestockReturnChange& goods, const QString& actorLabel,
                       const QString& staffId) {
    // The first movement bears the return's id.
    if (database.find<LocalStockMovementRow>(goods.returnId)) return;
    const Instant moment = now();
    std::vector<StockMovement> movements;
    for (const auto& entry : goods.entries) {
        if (entry.quantity <= Thousandths(0)) continue;
        // The first entry that is kept bears the return's id, even if others before it were
        // skipped: of 0, 3 and 1 it is the 3. The rest get their ids on entry. That row is what
        // stops a second booking of the same return.
        movements.push_back({movements.empty() ? goods.returnId : QString(), entry.itemId, goods.storageId,
                             entry.quantity, u"Буцаалт"_s, MovementSource::order, goods.returnNumber, moment,
                             moment, actorLabel});
    }
    if (!movements.empty())
        writeStockMovements(database, movements, {staffId, goods.orderId}, u"return:"_s + goods.returnId);
}

namespace {

std::vector<StockMovement> movementsFrom(const std::vector<LocalStockMovementRow>& rows) {
    std::vector<StockMovement> movements;
    for (const LocalStockMovementRow& row : rows) {
        const auto source = fromWire<MovementSource>(row.source);
        // A source that this till doesn't know stops the reading, rather than leaving a gap in the
        // history.
        if (!source)
            throw Failure(FailureKind::format, u"read a stock movement"_s, u"no source: "_s + row.source);
        movements.push_back({row.id, row.itemId, row.storageId, row.delta, row.reason, *source, row.sourceRef,
                             row.occurredAt, row.recordedAt, row.actorLabel});
    }
    return movements;
}

// The plus signs leave the choice to the item's index.
const QByteArray ofItem = "item_id = ? AND +registration = ? AND (? = '' OR +storage_id = ?)";
/// What the server refused never happened.
const QByteArray stands =
    " AND NOT EXISTS (SELECT 1 FROM outbox_records o WHERE o.operation_id = "
    "local_stock_movements.operation_id "
    "AND o.state IN ('rejected', 'blocked', 'aside'))";
// Of movements at the same time, the one written last comes first. Paging and historyOf rely on
// this order.
const QByteArray newestFirst = " ORDER BY occurred_at DESC, rowid DESC";

}  // namespace

std::vector<StockMovement> readStockMovements(Database& database, const StockMovementsQuery& portion) {
    const QString registration = readRegistrationId(database);
    auto [from, until] = momentsOf(portion.days);
    // Without a row to continue from, the highest possible place lets through everything up to the
    // end.
    qint64 place = std::numeric_limits<qint64>::max();
    if (portion.behind) {
        // What happened at the same time comes in the order in which it was written.
        until = portion.behind->occurredAt;
        // Behind a row of 10:00 with rowid 7 come those of 10:00 with a rowid below 7, then
        // earlier ones. If the row is gone, place 0 leaves only the earlier times.
        place =
            database.value<qint64>("SELECT rowid FROM local_stock_movements WHERE id = ?", portion.behind->id)
                .value_or(0);
    } else {
        // The end of the range is the first moment outside it, while the query includes its upper
        // limit.
        until -= 1ms;
    }
    const QString source = portion.source ? wireText(*portion.source) : QString();
    const QByteArray page =
        stands +
        " AND occurred_at >= ? AND occurred_at <= ? AND (occurred_at, rowid) < (?, ?) AND (? = '' OR +source "
        "= ?)" +
        newestFirst + " LIMIT ?";
    const auto read = [&](const QByteArray& which, const auto&... values) {
        // The values must follow the question marks: first those of the caller's condition, then
        // those of the page.
        return movementsFrom(database.all<LocalStockMovementRow>(
            "WHERE " + which + page, values..., from, until, until, place, source, source, portion.length));
    };
    const QString& storage = portion.storageId;
    // Without an item the registration has no plus sign, so an index on it can serve.
    if (portion.itemId.isEmpty())
        return read("registration = ? AND (? = '' OR +storage_id = ?)", registration, storage, storage);
    return read(ofItem, portion.itemId, registration, storage, storage);
}

// Movements must come newest first and reach up to the present, as current is what is there now.
// With 10 now and movements of +4 after the last day, then -2 and +5, the +4 isn't listed but
// still counted back, so -2 stands with 6 and +5 with 8.
std::vector<StockHistoryEntry> historyOf(std::vector<StockMovement> movements,
                                         const StockHistoryWanted& wanted, Thousandths current) {
    const Instant end = startOfDay(wanted.lastDay.addDays(1));
    std::vector<StockHistoryEntry> history;
    for (StockMovement& movement : movements) {
        const Thousandths delta = movement.delta;
        if (movement.occurredAt < end) history.push_back({std::move(movement), current});
        current -= delta;
    }
    return history;
}

// No last day in the query: historyOf needs the later movements too, to count back from the
// present.
std::vector<StockMovement> readOwnMovements(Database& database, const StockHistoryWanted& wanted) {
    return movementsFrom(database.all<LocalStockMovementRow>(
        "WHERE " + ofItem + stands + " AND occurred_at >= ?" + newestFirst, wanted.itemId,
        readRegistrationId(database), wanted.storageId, wanted.storageId, startOfDay(wanted.firstDay)));
}

// The plus signs leave the choice to the operation's index. Refused operations aren't left out
// here, and the rows come in no set order.
std::vector<StockMovement> readMovementsOf(Database& database, const QString& operationId,
                                           const StockHistoryWanted& wanted) {
    return movementsFrom(database.all<LocalStockMovementRow>(
        "WHERE operation_id = ? AND +item_id = ? AND +storage_id = ? AND +occurred_at >= ?", operationId,
        wanted.itemId, wanted.storageId, startOfDay(wanted.firstDay)));
}

}  // namespace zeq
