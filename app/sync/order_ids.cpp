/*
 * Finds out whether a queued payload still lacks the server's id of its sale, puts that id in, and
 * reads it from the stored answer to the sale's "order.create". A stock movement carries the id in
 * its single movements, the other operations at the top of the payload.
 */
#include "app/sync/order_ids.h"

#include <QStringList>

#include "app/core/literals.h"

namespace zeq {

namespace {

/// A movement that belongs to the sale and doesn't say yet to which.
bool lacksOrder(const Json& movement) {
    const Fields fields(movement, {}, Fields::lenient);
    return fields.optionalText("source_type") == u"order"_s && !fields.has("source_id");
}

}  // namespace

bool needsServerOrderId(const QString& operationType, const Json& payload) {
    static const QStringList ofOneOrder{u"payment.capture"_s, u"loan.charge"_s, u"order.complete"_s,
                                        u"fiscal.record_filing"_s, u"fiscal.record_reversal"_s};
    const Fields fields(payload, {}, Fields::lenient);
    if (ofOneOrder.contains(operationType)) return !fields.has("order_id");
    const Json& movements = fields.member("movements");
    // One movement without its order is enough.
    return operationType == u"stock.movement" && movements.is_array() &&
           std::any_of(movements.begin(), movements.end(), lacksOrder);
}

Json withServerOrderId(const QString& operationType, Json payload, const QString& orderId) {
    if (operationType != u"stock.movement") {
        payload["order_id"] = orderId;
        return payload;
    }
    for (Json& movement : payload["movements"]) {
        // Movements from another source, or with an id already, stay as they are.
        if (lacksOrder(movement)) movement["source_id"] = orderId;
    }
    return payload;
}

ServerSale saleOf(Database& database, const OutboxRecordRow& record) {
    // The record must have a group: `groupId` is dereferenced unchecked.
    Rows rows = database.query(
        "SELECT state IN ('rejected', 'blocked', 'aside'), COALESCE(response, '') FROM outbox_records "
        "WHERE operation_id = ? AND operation_type = 'order.create'",
        *record.groupId);
    // Without an "order.create" in the group the sale counts as not refused and has no id.
    if (!rows.next()) return {};
    ServerSale sale{.isRefused = rows.get<bool>(0)};
    const Json answer = storedJson(rows.get<QString>(1));
    sale.orderId = textAt(answer, "order_id");
    return sale;
}

}  // namespace zeq
