/*
 * Gives a returned quantity its share of the money that earlier returns left.
 */
#include "app/checkout/returned_amount.h"

namespace zeq {

Tugriks returnLineAmount(const SaleLineTotals& sold, const ReturnedPart& earlier, Thousandths quantity) {
    const Thousandths quantityLeft = sold.line.quantity - earlier.quantity;
    const Tugriks amountLeft = sold.payable - earlier.amount;
    if (quantity <= Thousandths() || quantityLeft <= Thousandths()) return {};
    if (quantity == quantityLeft) return amountLeft;
    // With 900 left for 3 units, 1 unit gets 900 * 1 / 3 = 300.
    return Tugriks(multiplyDivide(amountLeft.value, quantity.value, quantityLeft.value).value_or(0));
}

}  // namespace zeq
