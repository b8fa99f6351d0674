/*
 * Moves table orders at two speeds: `keep` writes to the device at once and lets the order wait,
 * and `flush` hands the waiting one to `send`, which queues it for the server if it differs from
 * the last. Seated guests and taken orders use the same parked storage under kinds of their own.
 * `read` goes the other way and parses only what has changed. What waits and what was sent is
 * known in memory only.
 */
#include "app/tables/table_orders.h"

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/sale/sale.h"
#include "app/tables/table_operations.h"
#include "app/tables/table_order_json.h"

namespace zeq {

TableOrders::TableOrders(Database& database, const Host& host, std::function<bool(const QString&)> isHeldHere)
    : database_(database), host_(host), isHeldHere_(std::move(isHeldHere)) {}

// The last second's changes would otherwise stay on the device only. `isHeldHere_` is still asked
// here, so what it uses has to outlive this object.
TableOrders::~TableOrders() {
    flushAll();
}

void TableOrders::keep(const QString& tableId, const TableOrderEntry& entry) {
    // An empty order leaves no row, but it waits like any other: the server has to hear that the
    // lines are gone.
    if (entry.order.lines.empty())
        deleteParkedOrder(database_, ParkedKind::table, tableId);
    else
        storeParkedOrder(database_, ParkedKind::table, tableId, entry.openedAt, entry.order);
    Waiting& waiting = waiting_[tableId];
    waiting.order = entry.order;
    // Set anew at each change, so a run of quick changes goes out as one order.
    waiting.alarm.set(1s, [this, tableId] { flush(tableId); });
}

void TableOrders::flush(const QString& tableId) {
    // Taken out before sending, so that a failure can't keep `flushAll` looping. It isn't tried
    // again by itself; the next `keep` does that, as `sent_` doesn't have it yet.
    const auto waiting = waiting_.extract(tableId);
    if (!waiting) return;
    try {
        send(tableId, waiting.mapped().order);
    } catch (...) {
        reportFailure(std::current_exception(), u"table order put"_s);
    }
}

void TableOrders::flushAll() {
    while (!waiting_.empty())
        flush(QString(waiting_.begin()->first));
}

void TableOrders::forget(const QString& tableId) {
    // First of all, or the alarm would still send the order of guests who have left.
    waiting_.erase(tableId);
    deleteParkedOrder(database_, ParkedKind::table, tableId);
    begin(tableId);
}

void TableOrders::begin(const QString& tableId) {
    // Without this, an order with the same lines and total as before would count as sent and be
    // held back. What waits is left alone, unlike in `forget`.
    sent_.erase(tableId);
    deleteParkedOrder(database_, ParkedKind::seated, tableId);
}

// An order without lines, used as a record: its parking time is when they sat down, and `heldBy`
// is the waiter, empty for none. `seated` reads it back the same way, and needs no products for
// it.
void TableOrders::keepSeated(const QString& tableId, const SeatedGuests& guests) {
    storeParkedOrder(database_, ParkedKind::seated, tableId, guests.since,
                     {.heldBy = guests.staffId.value_or(QString())});
}

std::map<QString, SeatedGuests> TableOrders::seated() const {
    std::map<QString, SeatedGuests> seated;
    for (const ParkedOrder& parked : loadParkedOrders(database_, ParkedKind::seated, {})) {
        const QString& staffId = parked.order.heldBy;
        seated[parked.slot] = {parked.parkedAt, staffId.isEmpty() ? std::nullopt : std::optional(staffId)};
    }
    return seated;
}

// The order's own fields carry the rest: `source` the table it was taken from, `heldBy` where its
// guests sit, `requests` the ids of paid changes. `taken` has to undo exactly this.
void TableOrders::keepTaken(const TakenOrder& taken) {
    SaleOrder order = taken.order;
    order.source = {SaleMode::table, taken.tableId};
    order.heldBy = taken.seatedAt;
    order.requests = taken.paid;
    storeParkedOrder(database_, ParkedKind::taken, taken.stateId, now(), order);
}

void TableOrders::forgetTaken(const QString& stateId) {
    deleteParkedOrder(database_, ParkedKind::taken, stateId);
}

std::vector<TakenOrder> TableOrders::taken() const {
    std::vector<TakenOrder> taken;
    const bool any =
        database_.value<qint64>("SELECT 1 FROM local_parked_orders WHERE kind = 'taken' LIMIT 1").has_value();
    if (!any) return taken;
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    for (ParkedOrder& parked : loadParkedOrders(database_, ParkedKind::taken, products)) {
        TakenOrder one{.stateId = parked.slot, .order = std::move(parked.order)};
        one.tableId = one.order.source.reference;
        // Moved out and cleared, so that the order comes back without the borrowed values.
        one.seatedAt = std::exchange(one.order.heldBy, {});
        one.paid = std::exchange(one.order.requests, {});
        taken.push_back(std::move(one));
    }
    return taken;
}

void TableOrders::send(const QString& tableId, const SaleOrder& order) {
    if (!isHeldHere_(tableId)) return;
    const Json lines = tableOrderLinesJson(order.lines);
    // As the guests' bill says it: another waiter may read it out to them.
    const Tugriks total = priceOrder(order, priceRules(host_)).due;
    // The total is part of the comparison: the same lines at a new sum go out again.
    const QByteArray text = jsonBytes(Json::array({lines, total.value}));
    if (const auto last = sent_.find(tableId); last != sent_.end() && last->second == text) return;
    putTableOrder(database_, now(), tableId, lines, total);
    // Noted only once it is queued; if queueing throws, the same order can still go out later.
    sent_[tableId] = text;
}

// Each dish changes one order, and in a full house hundreds stand open.
TableOrderEntries TableOrders::read() {
    TableOrderEntries orders;
    // Most starts find no order, and needn't wait for the whole catalogue.
    const bool any =
        database_.value<qint64>("SELECT 1 FROM local_parked_orders WHERE kind = 'table' LIMIT 1").has_value();
    if (!any) return orders;
    const ProductList& products = host_.answer(CatalogProductsQuery{}).value();
    // New products can change an order whose text is the same, so each is parsed again.
    // `takeApart` uses `products_`, which must be replaced before the loop.
    const bool areNew = products_ != products;
    products_ = products;
    // Rows that are still there move back into `read_` one by one; what stays in `known` has no
    // row any more and goes with it.
    std::map<QString, Read> known = std::exchange(read_, {});
    Rows rows = database_.query(
        "SELECT slot, parked_at, snapshot FROM local_parked_orders WHERE kind = 'table' AND registration = ?",
        readRegistrationId(database_));
    while (rows.next()) {
        const auto tableId = rows.get<QString>(0);
        const auto before = known.extract(tableId);
        Read read = before ? std::move(before.mapped()) : Read();
        const auto openedAt = rows.get<Instant>(1);
        if (auto text = rows.get<QByteArray>(2); areNew || read.openedAt != openedAt || read.text != text)
            takeApart(read, tableId, openedAt, std::move(text));
        // An unreadable order is left out of the result but remembered with its text, so it isn't
        // parsed again until something changes.
        if (read.entry) orders.emplace(tableId, read.entry);
        read_.emplace(tableId, std::move(read));
    }
    return orders;
}

void TableOrders::takeApart(Read& read, const QString& tableId, Instant openedAt, QByteArray text) const {
    auto order = parkedOrderFrom(text, tableId, products_);
    auto entry = order ? std::make_shared<TableOrderEntry>(openedAt, std::move(*order)) : nullptr;
    // An equal order keeps the old pointer, so whoever compares pointers sees no change. One that
    // has become unreadable replaces it with null.
    if (!entry || !read.entry || *entry != *read.entry) read.entry = std::move(entry);
    read.openedAt = openedAt;
    read.text = std::move(text);
}

}  // namespace zeq
