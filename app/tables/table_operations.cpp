/*
 * Turns what happens to this till's tables into outbox operations, each with its moment and a JSON
 * payload. Most functions only build the payload and enqueue it. An order also draws a number from
 * a local sequence, and tried tickets are rows on this device that no operation here mentions.
 * Storing an order and moving tickets take several steps, so both run them inside a transaction.
 */
#include "app/tables/table_operations.h"

#include <algorithm>

#include "app/core/names.h"
#include "app/core/text.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/sync.h"

namespace zeq {

template <>
std::span<const Name<ReleaseReason>> namesOf<ReleaseReason>() {
    // Static, because the returned span only points at the array.
    static constexpr Name<ReleaseReason> names[] = {
        {ReleaseReason::paid, u"paid"}, {ReleaseReason::empty, u"empty"}, {ReleaseReason::moved, u"moved"}};
    return names;
}

namespace {

constexpr char orderSequence[] = "table.order_put";

// A missing row counts as 0, so the first number is 1; a stored 7 gives 8, and 8 is stored.
// Reading and writing are two steps, so this belongs in the transaction that enqueues the order.
qint64 nextOrderNumber(Database& database) {
    const QString name = QString::fromLatin1(orderSequence);
    const auto row = database.find<LocalSequenceRow>(name);
    const qint64 next = (row ? row->value : 0) + 1;
    database.put(LocalSequenceRow{name, next});
    return next;
}

}  // namespace

void claimTable(Database& database, Instant at, const TableClaim& claim) {
    Json payload{{"table_id", claim.tableId}};
    if (claim.staffId) payload["staff_id"] = *claim.staffId;
    if (claim.guests) payload["guests"] = *claim.guests;
    enqueueOutboxOperation(database, {u"table.claim"_s, at, std::move(payload)});
}

void releaseTable(Database& database, Instant at, const QString& tableId, ReleaseReason reason) {
    enqueueOutboxOperation(
        database, {u"table.release"_s, at, Json{{"table_id", tableId}, {"reason", wireText(reason)}}});
}

void updateTable(Database& database, Instant at, const QString& tableId, const TableUpdate& update) {
    Json payload{{"table_id", tableId}};
    if (update.guests) payload["guests"] = *update.guests;
    // The test is whether a value was given, not what it is: `false` is written too, and only what
    // wasn't given stays out of the payload.
    if (update.billRequested) payload["bill_requested"] = *update.billRequested;
    enqueueOutboxOperation(database, {u"table.update"_s, at, std::move(payload)});
}

void markTableCleaned(Database& database, Instant at, const QString& tableId) {
    enqueueOutboxOperation(database, {u"table.cleaned"_s, at, Json{{"table_id", tableId}}});
}

void assignTables(Database& database, Instant at, const QString& branchId, QDate day,
                  const std::map<QString, std::optional<QString>>& waiters) {
    Json assignments = Json::array();
    // A table without a waiter keeps its entry. Leaving it out would not say that its waiter goes.
    for (const auto& [tableId, staffId] : waiters)
        assignments.push_back(Json{{"table_id", tableId}, {"staff_id", staffId}});
    enqueueOutboxOperation(database, {u"table.assign"_s, at,
                                      Json{{"branch_id", branchId},
                                           {"business_date", dayText(day)},
                                           {"assignments", std::move(assignments)}}});
}

void putTableOrder(Database& database, Instant at, const QString& tableId, const Json& lines, Tugriks total) {
    // Number and order are kept together or not at all, so an order that can't be enqueued uses up
    // no number.
    database.transaction([&] {
        const qint64 number = nextOrderNumber(database);
        enqueueOutboxOperation(database, {u"table.order_put"_s, at,
                                          Json{{"table_id", tableId},
                                               {"seq", number},
                                               {"lines", lines},
                                               {"currency", "MNT"},
                                               {"exponent", 0},
                                               {"total_amount", std::max<qint64>(total.value, 0)}}});
    });
}

void clearTriedTickets(Database& database, const QString& tableId) {
    database.run("DELETE FROM local_tried_tickets WHERE table_id = ?", tableId);
}

/// The cook may have the pages of both tables.
static LocalTriedTicketRow withPagesOf(LocalTriedTicketRow own, const LocalTriedTicketRow& other) {
    // With own others "№3" and another ticket 7 that has none, the list is "№3", "№7" and an empty
    // text. The empty one is dropped, which leaves "№3, №7". The row's own number stays in its own
    // field.
    QStringList others{own.others, u"№%1"_s.arg(other.number), other.others};
    others.removeAll(QString());
    own.others = others.join(u", "_s);
    Json lines = storedJson(own.lines);
    // Appended as they are: a dish on both tickets stands there twice.
    for (Json& line : storedJson(other.lines))
        lines.push_back(std::move(line));
    own.lines = jsonText(lines);
    return own;
}

void moveTriedTickets(Database& database, const QString& from, const QString& to) {
    database.transaction([&] {
        for (LocalTriedTicketRow& tried : database.all<LocalTriedTicketRow>("WHERE table_id = ?", from)) {
            // A row belongs to a table and a station. Where the new table has a ticket at the same
            // station, putting the moved one would overwrite it, so the two are merged under the
            // new table's number.
            const auto own = database.find<LocalTriedTicketRow>(to, tried.station);
            tried.tableId = to;
            database.put(own ? withPagesOf(*own, tried) : tried);
        }
        // The rows were put under the new table as copies; the old ones still have to go.
        clearTriedTickets(database, from);
    });
}

}  // namespace zeq
