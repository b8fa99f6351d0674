/*
 * Tells how a kept sale was paid as label and value lines, built from its totals and payments. The
 * sum due and each payment come first; points, credit, cash, earned points and attempts follow
 * only where the sale has them. Cash received and change are added up anew from the payments.
 */
#include "app/checkout/receipt_summary.h"

#include "app/core/text.h"

namespace zeq {

Tugriks changeOf(const LocalReceipt& receipt) {
    Tugriks change;
    for (const PaymentTender& payment : receipt.payments) {
        // Only a payment with a received sum can give change: 20000 received for 15000 adds 5000.
        // Counting the others as zero received would take their whole amount off the change.
        if (payment.received) change += *payment.received - payment.amount;
    }
    return change;
}

Tugriks receivedCash(const LocalReceipt& receipt) {
    Tugriks received;
    for (const PaymentTender& payment : receipt.payments)
        received += payment.received.value_or(Tugriks());
    return received;
}

std::vector<PaymentFact> receiptPaymentSummary(const LocalReceipt& receipt) {
    std::vector<PaymentFact> facts{{u"Төлөх дүн"_s, formatMoney(receipt.totals.due)}};
    QStringList attempts;
    for (const PaymentTender& payment : receipt.payments) {
        facts.push_back({payment.methodName, formatMoney(payment.amount)});
        if (payment.attemptId) attempts += *payment.attemptId;
    }
    if (receipt.pointsRedeemed > 0 && receipt.pointsValue > Tugriks()) {
        facts.push_back({u"Ашигласан оноо"_s, groupedDigits(receipt.pointsRedeemed) + u" оноо · "_s +
                                                  formatMoney(receipt.pointsValue)});
    }
    if (receipt.credit > Tugriks()) {
        facts.push_back({u"Кредит"_s, formatMoney(receipt.credit)});
        facts.push_back({u"Нийт өр"_s, formatMoney(receipt.creditBalanceAfter)});
    }
    // Received cash decides about both lines, so an exact payment still shows its change, as zero.
    if (const Tugriks received = receivedCash(receipt); received > Tugriks()) {
        facts.push_back({u"Авсан мөнгө"_s, formatMoney(received)});
        facts.push_back({u"Хариулт"_s, formatMoney(changeOf(receipt))});
    }
    if (receipt.pointsEarned > 0)
        facts.push_back({u"Хуримтлагдсан оноо"_s, u'+' + groupedDigits(receipt.pointsEarned) + u" оноо"_s});
    if (!attempts.isEmpty()) facts.push_back({u"Оролдлого"_s, attempts.join(u", "_s)});
    return facts;
}

}  // namespace zeq
