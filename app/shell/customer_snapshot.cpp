/*
 * Works out what the customer's window shows at a given moment. saleContent picks the first that
 * applies: a sale being paid, an order with lines, the thanks for the last receipt, or nothing.
 * snapshotOf fills in lines and totals, and `paying` or `thanks` adds the money to them.
 */
#include "app/shell/customer_snapshot.h"

#include "app/checkout/checkout.h"
#include "app/checkout/receipt_summary.h"
#include "app/core/literals.h"
#include "app/kitchen/order_numbers.h"
#include "app/members/member.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

constexpr auto thanksTime = 20s;

// No id and an unknown member both give an empty name.
QString memberName(const Host& host, const std::optional<QString>& id) {
    const auto member = id ? host.answer(MemberQuery{{}, *id}) : std::nullopt;
    return member ? member->name : QString();
}

CustomerSnapshot snapshotOf(CustomerPhase phase, const SaleTotals& totals, const QString& member) {
    CustomerSnapshot snapshot{.phase = phase,
                              .itemsTotal = totals.itemsTotal,
                              .discount = totals.discountTotal + totals.ruleDiscountTotal,
                              .due = totals.due,
                              .memberName = member};
    // Worked back from the totals: items of 10000, a discount of 1000 and 9900 due leave 900 of
    // tax on top.
    snapshot.addedTax = snapshot.due + snapshot.discount - snapshot.itemsTotal;
    for (const SaleLineTotals& line : totals.lines) {
        const Product& product = line.line.product;
        snapshot.lines.push_back({product.name, line.line.quantity, product.unit, line.amount});
    }
    return snapshot;
}

CustomerSnapshot paying(CustomerSnapshot snapshot, const LastSaleStatus& status) {
    // With the booking, or in an earlier try.
    const Tugriks ahead = std::max(snapshot.due - status.due, Tugriks());
    snapshot.paid = ahead;
    snapshot.remaining = status.due;
    if (!status.payment) return snapshot;
    const PaymentSummary& payment = *status.payment;
    // Change was handed over too, so it is added; credit wasn't, so it comes off. With 3000 ahead,
    // 7000 applied, 500 change and 2000 credit, 8500 were paid.
    snapshot.paid = ahead + payment.applied + payment.change - payment.credit;
    snapshot.remaining = payment.missing;
    snapshot.change = payment.change;
    snapshot.pointsValue = payment.pointsDiscount;
    snapshot.credit = payment.credit;
    return snapshot;
}

CustomerContent thanks(const Host& host, const LocalReceipt& sale, Instant now) {
    const Instant until = sale.completedAt + thanksTime;
    // At exactly 20 seconds the thanks are over, so a refresh set for `until` finds them gone and
    // doesn't set itself again.
    if (now >= until) return {};
    CustomerSnapshot snapshot =
        snapshotOf(CustomerPhase::thanks, sale.totals, memberName(host, sale.customerId));
    snapshot.change = changeOf(sale);
    // Starts from the change, to which the payments are added: payments of 9500 and change of 500
    // show as 10000 paid.
    snapshot.paid = snapshot.change;
    for (const PaymentTender& payment : sale.payments)
        snapshot.paid += payment.amount;
    snapshot.pointsValue = sale.pointsValue;
    snapshot.credit = sale.credit;
    return {snapshot, until};
}

CustomerContent saleContent(const Host& host, Instant now) {
    const LastSaleStatus& status = *host.answer(LastSaleState{});
    const SaleOrder& order = *host.answer(CurrentOrderState{});
    // The checks before it are none of the customer's business.
    const bool isPaying = status.isBeingPaid() && status.stage != LastSaleStatus::checking;
    // Comes before the receipt, so the first line of a new order ends the thanks early. During the
    // checks the customer goes on seeing the order.
    if (isPaying || !order.lines.empty()) {
        const auto phase = isPaying ? CustomerPhase::paying : CustomerPhase::order;
        const CustomerSnapshot snapshot =
            snapshotOf(phase, priceOrder(order, priceRules(host)), memberName(host, order.customerId));
        return {isPaying ? paying(snapshot, status) : snapshot, {}};
    }
    return status.receipt ? thanks(host, *status.receipt, now) : CustomerContent();
}

}  // namespace

CustomerContent customerContent(const Host& host, Instant now) {
    CustomerContent content = saleContent(host, now);
    // Set last, since saleContent starts a fresh snapshot each time; the numbers show even when
    // there is no sale.
    content.snapshot.readyNumbers = *host.answer(ReadyNumberLabelsQuery{});
    return content;
}

}  // namespace zeq
