/*
 * Reads from the outbox how far the server has got with one sale, in a single pass over the sale's
 * records. Each record's state tells whether it is awaited, refused or accepted, its payload gives
 * the method and amount, and the stored response gives the server's ids.
 */
#include "app/receipts/sale_captures.h"

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

SyncedSale syncedPaymentCapturesOf(Database& database, const QString& saleId) {
    SyncedSale sale;
    // What a sale queues stands in one piece behind "order.create", which bears the sale's id.
    Rows rows = database.query(
        "SELECT group_id, operation_type, state, payload, response FROM outbox_records "
        "WHERE +registration = ? AND seq >= (SELECT seq FROM outbox_records WHERE operation_id = ?) ORDER BY "
        "seq",
        readRegistrationId(database), saleId);
    // The rows run on to the outbox's end, so the first record of another group ends the walk. For
    // an unknown sale the subquery is null, no row matches, and the result stays empty.
    while (rows.next() && rows.get<std::optional<QString>>(0) == saleId) {
        const QString type = rows.get<QString>(1), state = rows.get<QString>(2);
        const Json payload = type == u"payment.capture" ? storedJson(rows.get<QString>(3)) : Json::object();
        const Fields payment(payload, {}, Fields::lenient);
        const QString method = payment.optionalText("method_id").value_or(QString());
        if (state == u"pending") sale.awaitedMethods.insert(method);
        // Has to stand before the check for accepted states, which a refused record doesn't pass.
        if (type == u"order.create") sale.isRefused = state == u"rejected" || state == u"aside";
        if (state != u"accepted" && state != u"duplicate") continue;
        const Json response = storedJson(rows.get<std::optional<QString>>(4));
        const Fields answer(response, {}, Fields::lenient);
        if (type == u"order.create") sale.orderId = answer.optionalText("order_id").value_or(sale.orderId);
        if (type != u"payment.capture") continue;
        const QString attempt = answer.optionalText("attempt_id").value_or(QString());
        const auto amount = payment.optionalObject("amount");
        // A refund has to name the attempt, so a capture without one is left out.
        if (attempt.isEmpty() || method.isEmpty() || !amount) continue;
        sale.captures.push_back({attempt, method, Tugriks(amount->optionalInteger("amount").value_or(0))});
    }
    return sale;
}

}  // namespace zeq
