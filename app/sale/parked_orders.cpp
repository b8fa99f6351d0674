/*
 * Keeps orders in the local database as JSON text, one row for each kind and slot, so that storing
 * again replaces the row. Each row carries the registration it was written under, and loading
 * passes over those of another one. Held orders get their number in holdOrder and leave through
 * takeHeldOrder. The codes scanned for the next order share the table, in a single row of their
 * own.
 */
#include "app/sale/parked_orders.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/sale/order_json.h"

namespace zeq {

template <>
std::span<const Name<ParkedKind>> namesOf<ParkedKind>() {
    // These texts are part of the row ids and what loading selects by: after a renaming, rows
    // stored under the old text would no longer be found.
    static constexpr Name<ParkedKind> names[] = {
        {ParkedKind::table, u"table"},   {ParkedKind::held, u"held"},   {ParkedKind::current, u"current"},
        {ParkedKind::seated, u"seated"}, {ParkedKind::taken, u"taken"}, {ParkedKind::visit, u"visit"}};
    return names;
}

namespace {

const QString nextCodesId = u"codes:"_s;

// Held order 7 has the id "held:7". The order being sold has an empty slot and so the id
// "current:", which is why there is one at most.
QString keyOf(ParkedKind kind, const QString& slot) {
    return wireText(kind) + u':' + slot;
}

/// Also the numbers of orders that can't be read or belong to another business are taken: their rows would be
/// written over.
QString nextHeldOrderName(Database& database) {
    // The slots are compared as numbers, since as text 9 would stand above 10. With 1, 2 and 5
    // held the next is 6; once 5 has been taken it is 3.
    const auto highest = database.value<qint64>(
        "SELECT COALESCE(MAX(CAST(slot AS INTEGER)), 0) FROM local_parked_orders WHERE kind = ?",
        wireText(ParkedKind::held));
    return QString::number(std::max<qint64>(highest.value_or(0), 0) + 1);
}

}  // namespace

void storeParkedOrder(Database& database, ParkedKind kind, const QString& slot, Instant at,
                      const SaleOrder& order) {
    database.put(LocalParkedOrderRow{.id = keyOf(kind, slot),
                                     .kind = wireText(kind),
                                     .slot = slot,
                                     .parkedAt = at,
                                     .snapshot = jsonText(orderToJson(order)),
                                     .registration = readRegistrationId(database)});
}

void deleteParkedOrder(Database& database, ParkedKind kind, const QString& slot) {
    database.remove<LocalParkedOrderRow>(keyOf(kind, slot));
}

void storeCurrentOrder(Database& database, const SaleOrder& order) {
    if (order.lines.empty())
        deleteParkedOrder(database, ParkedKind::current, {});
    else
        storeParkedOrder(database, ParkedKind::current, {}, now(), order);
}

std::optional<SaleOrder> parkedOrderFrom(const QByteArray& text, const QString& slot,
                                         const ProductList& products) {
    try {
        // Text that isn't JSON goes on as null, so that it fails in orderFromJson and ends in the
        // same catch.
        const Json json = parseJson(text).value_or(Json());
        return orderFromJson(Fields(json, slot), products);
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"read a parked order"_s);
        return {};
    }
}

std::vector<ParkedOrder> loadParkedOrders(Database& database, ParkedKind kind, const ProductList& products) {
    std::vector<ParkedOrder> orders;
    // Times are stored in whole seconds: the rows' own order parts those of one second.
    for (const auto& row :
         database.all<LocalParkedOrderRow>("WHERE kind = ? AND registration = ? ORDER BY parked_at, rowid",
                                           wireText(kind), readRegistrationId(database))) {
        if (auto order = parkedOrderFrom(row.snapshot.toUtf8(), row.id, products))
            orders.push_back({row.slot, row.parkedAt, std::move(*order)});
    }
    return orders;
}

QString holdOrder(Database& database, SaleOrder order, const QString& heldBy) {
    order.heldBy = heldBy;
    // Finding the number and writing the row belong in one transaction: were another order held in
    // between, both would get the same number and the later would replace the earlier.
    return database.transaction([&] {
        const QString number = nextHeldOrderName(database);
        storeParkedOrder(database, ParkedKind::held, number, now(), order);
        return number;
    });
}

std::optional<SaleOrder> takeHeldOrder(Database& database, const QString& number,
                                       const ProductList& products) {
    auto orders = loadParkedOrders(database, ParkedKind::held, products);
    const auto taken =
        std::find_if(orders.begin(), orders.end(), [&](const auto& held) { return held.slot == number; });
    // An order that couldn't be read isn't in the list either, so its row isn't deleted.
    if (taken == orders.end()) return {};
    deleteParkedOrder(database, ParkedKind::held, number);
    return std::move(taken->order);
}

void storeNextCodes(Database& database, const QStringList& codes) {
    // An empty list has to remove the row: stored as an empty text, it would be split into one
    // empty code.
    if (codes.isEmpty()) return void(database.remove<LocalParkedOrderRow>(nextCodesId));
    database.put(LocalParkedOrderRow{.id = nextCodesId,
                                     .kind = u"codes"_s,
                                     .parkedAt = now(),
                                     .snapshot = codes.join(u'\n'),
                                     .registration = readRegistrationId(database)});
}

QStringList loadNextCodes(Database& database) {
    const auto row = database.find<LocalParkedOrderRow>(nextCodesId);
    if (!row || row->registration != readRegistrationId(database)) return {};
    return row->snapshot.split(u'\n');
}

}  // namespace zeq
