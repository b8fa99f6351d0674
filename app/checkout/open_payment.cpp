/*
 * Notes a confirmed payment in one database row and carries money already given back to the
 * current order. The row holds the receipt as JSON beside the till's registration, and both must
 * fit before it is read back. The money goes into the order's `given`, by payment method, with
 * amounts that came by phone put over those of the payment.
 */
#include "app/checkout/open_payment.h"

#include "app/checkout/receipt_summary.h"
#include "app/core/error.h"
#include "app/core/text.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"

namespace zeq {

// The one id for all notes, which is why writing, finding and removing need no key from the
// caller.
static const QString rowId = u"payment:"_s;

void noteOpenPayment(Database& database, const LocalReceipt& sale) {
    database.put(LocalParkedOrderRow{.id = rowId,
                                     .kind = u"payment"_s,
                                     .parkedAt = sale.completedAt,
                                     .snapshot = jsonText(receiptToJson(sale)),
                                     .registration = readRegistrationId(database)});
}

void forgetOpenPayment(Database& database) {
    database.remove<LocalParkedOrderRow>(rowId);
}

std::optional<LocalReceipt> readOpenPayment(Database& database) {
    const auto row = database.find<LocalParkedOrderRow>(rowId);
    // A note made under another registration counts as none, though its row stays.
    if (!row || row->registration != readRegistrationId(database)) return {};
    // Text that can't be parsed becomes an empty Json, which receiptFromJson refuses, so damage of
    // either sort ends in the catch below: reported, and no payment returned.
    const Json json = parseJson(row->snapshot.toUtf8()).value_or(Json());
    try {
        return receiptFromJson(Fields(json, row->id));
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"read an interrupted payment"_s);
        return {};
    }
}

std::map<QString, Tugriks> givenByPhone(const Host& host, const SaleOrder& order) {
    std::map<QString, Tugriks> given;
    for (const PaymentMethod& method : *host.answer(PaymentMethodsQuery{})) {
        const Tugriks amount = isQrPayment(method.kind) ? moneyGiven(order, method.id) : Tugriks();
        if (!amount.isZero()) given[method.id] = amount;
    }
    return given;
}

/// As it was handed over.
static std::map<QString, Tugriks> moneyOf(const CheckoutPayment& payment) {
    std::map<QString, Tugriks> given;
    for (const PaymentTender& tender : payment.tenders) {
        // Deposits weren't handed over now. Cash counts with its change: a tender of 6 900 with 10
        // 000 received gives 10 000. Tenders of the same method add up.
        if (!tender.deposit) given[tender.methodId] += tender.received.value_or(tender.amount);
    }
    return given;
}

void leaveMoneyWithOrder(const Host& host, const OrderSource& source, const CheckoutPayment& payment) {
    auto& current = host.answer(CurrentOrderState{});
    SaleOrder order = *current;
    // The current order may have changed since the payment began; money must not land on another
    // order or an empty one.
    if (order.source != source || order.lines.empty()) return;
    // More may have come than the sale would have needed, also since it was confirmed.
    const std::map<QString, Tugriks> byPhone = givenByPhone(host, order);
    // This replaces the whole map, so the amounts by phone are read beforehand and written over it
    // afterwards.
    order.given = moneyOf(payment);
    for (const auto& [methodId, amount] : byPhone)
        order.given[methodId] = amount;
    try {
        current.set(std::move(order));
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"keep what was given for an order"_s);
    }
}

QString openPaymentText(const std::vector<PaymentTender>& tenders, Tugriks credit) {
    QStringList parts;
    for (const PaymentTender& tender : tenders)
        parts << tender.methodName + u' ' + formatMoney(tender.amount);
    if (credit > Tugriks()) parts << u"Кредит "_s + formatMoney(credit);
    return parts.join(u", "_s);
}

QString paidBeforeText(const QString& money) {
    return money + u" төлж байсан. Мөнгө орсон бол дахин авахгүйгээр төлбөрийг батална уу."_s;
}

}  // namespace zeq
