/*
 * Works out what an item's taxes do to its price, in both directions, and how far a till price
 * lies above its cost. The rates are gathered once on construction, in the order of the taxes, and
 * the mode decides whether they go on top of a price or are already inside it.
 */
#include "app/catalog/ui/item_taxes.h"

namespace zeq {

static constexpr qint64 whole = 10'000;

ItemTaxes::ItemTaxes(const QStringList& ids, const std::vector<TaxCategory>& all, TaxPriceMode mode)
    : mode_(mode) {
    Product named;
    named.taxCategoryIds = ids;
    taxes_ = taxesOf(named, all);
    for (const TaxCategory* tax : taxes_)
        rates_.push_back(tax->rate);
}

TaxBreakdown ItemTaxes::breakdown(Tugriks price) const {
    return areAdded() ? taxBreakdownOf(rates_, {}, price) : taxBreakdownOf({}, rates_, price);
}

Tugriks ItemTaxes::priceFor(Tugriks tillPrice) const {
    qint64 sum = 0;
    for (const BasisPoints rate : rates_)
        sum += rate.value;
    if (!areAdded() || sum == 0) return tillPrice;
    // With 10 % added, 1100 at the till gives 1100 × 10000 / 11000 = 1000.
    return Tugriks(multiplyDivide(tillPrice.value, whole, whole + sum).value_or(tillPrice.value));
}

std::optional<BasisPoints> markupOf(Tugriks tillPrice, std::optional<Tugriks> cost) {
    if (!cost || *cost <= Tugriks(0)) return {};
    const qint64 difference = (tillPrice - *cost).value;
    const qint64 sign = difference < 0 ? -1 : 1;
    const auto exact = multiplyDivide(sign * difference, whole, cost->value);
    if (!exact) return {};
    // Whoever typed 37.5 % wants to read 37.5 %, not what rounding the price made of it.
    for (const qint64 step : {100, 10}) {
        // Cost 800, price 1100: exact is 3750. Whole percents give 3800, which leads to 1104, so
        // tenths are tried: 3750 leads back to 1100.
        const qint64 round = sign * ((*exact + step / 2) / step * step);
        if (multiplyDivide(cost->value, round + whole, whole) == tillPrice.value) return BasisPoints(round);
    }
    return BasisPoints(sign * *exact);
}

}  // namespace zeq
