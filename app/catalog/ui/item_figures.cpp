/*
 * Keeps price, cost and margin in step, as texts, while one of them is typed. A typed or locked
 * cost above zero leads: a new price then moves the margin, and a new margin the price. Otherwise
 * both of them work out the cost. The margin is what the buyer pays at the till over the cost,
 * which is why the taxes are needed.
 */
#include "app/catalog/ui/item_figures.h"

#include "app/catalog/item_draft.h"
#include "app/core/text.h"
#include "app/sale/order_edits.h"

namespace zeq {

// A hundred percent, in hundredths of a percent.
static constexpr qint64 whole = 10'000;

void ItemFigures::setPrice(const QString& text, const ItemTaxes& taxes) {
    price = text;
    costLeads() ? updateMargin(taxes) : deriveCost(taxes);
}

void ItemFigures::setMargin(const QString& text, const ItemTaxes& taxes) {
    margin = text;
    costLeads() ? derivePrice(taxes) : deriveCost(taxes);
}

void ItemFigures::setCost(const QString& text, const ItemTaxes& taxes) {
    cost = text;
    isCostDerived_ = false;
    const auto amount = parseWholeAmount(text);
    const bool isPriced = parseWholeAmount(price).has_value();
    // With no readable price yet, the cost and a margin typed earlier give one.
    amount && !amount->isZero() && !isPriced ? derivePrice(taxes) : updateMargin(taxes);
}

bool ItemFigures::costLeads() const {
    const auto amount = parseWholeAmount(cost);
    return amount && *amount > Tugriks(0) && (isCostLocked || !isCostDerived_);
}

void ItemFigures::updateMargin(const ItemTaxes& taxes) {
    const auto paid = parseWholeAmount(cost);
    const auto asked = parseWholeAmount(price);
    if (!paid || paid->isZero()) {
        margin.clear();
    } else if (asked) {
        const auto markup = markupOf(taxes.tillPrice(*asked), paid);
        margin = markup ? formatPercent(*markup) : QString();
    }
}

void ItemFigures::deriveCost(const ItemTaxes& taxes) {
    const auto asked = parseWholeAmount(price);
    const auto markup = parsePercentHundredths(margin);
    // At -100 % or below, the divisor would be zero or negative.
    if (isCostLocked || !asked || !markup || markup->value <= -whole) return;
    // A till price of 1500 at 50 % gives 1500 × 10000 / 15000 = 1000.
    const auto paid = multiplyDivide(taxes.tillPrice(*asked).value, whole, markup->value + whole);
    if (!paid) return;
    cost = groupedDigits(*paid);
    isCostDerived_ = true;
}

void ItemFigures::derivePrice(const ItemTaxes& taxes) {
    const auto paid = parseWholeAmount(cost);
    const auto markup = parsePercentHundredths(margin);
    if (!paid || *paid <= Tugriks(0) || !markup) return;
    const auto tillPrice = multiplyDivide(paid->value, markup->value + whole, whole);
    if (tillPrice && *tillPrice >= 0) price = groupedDigits(taxes.priceFor(Tugriks(*tillPrice)).value);
}

}  // namespace zeq
