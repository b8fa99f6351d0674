#include "app/tables/told_charge.h"

#include <algorithm>

namespace zeq {

namespace {

/// Whether it costs as much without a discount.
bool chargeInFull(SaleOrder& order, Tugriks total, const PriceRules& rules) {
    for (const bool waived : {false, true}) {
        order.serviceChargeWaived = waived;
        order.discount = {};
        if (priceOrder(order, rules).due == total) return true;
    }
    return false;
}

/// Gives the order the discount that makes it cost as much. False: none does.
bool chargeWithDiscount(SaleOrder& order, Tugriks total, const PriceRules& rules) {
    for (const bool waived : {false, true}) {
        order.serviceChargeWaived = waived;
        order.discount = {};
        const qint64 full = priceOrder(order, rules).due.value;
        if (full < total.value) continue;
        const qint64 share = ((full - total.value) * 10'000 + full / 2) / full;
        // Rounding hides the last hundredths; people give whole percents.
        for (const qint64 wanted : {(share + 50) / 100 * 100, share, share - 1, share + 1}) {
            order.discount = BasisPoints(wanted);
            if (priceOrder(order, rules).due == total) return true;
        }
    }
    return false;
}

/// The order as it is known, and with more and more of its first dishes from the evening before, which no
/// ticket need have told. The likeliest come first.
std::vector<SaleOrder> readingsOf(const SaleOrder& known, QDate openedOn, QDate day) {
    std::vector<SaleOrder> readings{known};
    // Guests who have moved since midnight sit at a table that was opened today.
    const QDate evening = std::min(openedOn, day.addDays(-1));
    SaleOrder order = known;
    for (OrderLine& line : order.lines) {
        line.orderedOn = evening;
        readings.push_back(order);
    }
    if (openedOn < day) std::ranges::reverse(readings);
    // Guests who came from another table stand behind.
    order = known;
    for (auto line = order.lines.rbegin(); line != order.lines.rend(); ++line) {
        line->orderedOn = evening;
        readings.push_back(order);
    }
    return readings;
}

}  // namespace

SaleOrder chargedAs(const SaleOrder& known, Instant openedAt, Tugriks total, const PriceRules& rules) {
    std::vector<SaleOrder> readings = readingsOf(known, businessDay(openedAt), rules.day);
    // Whoever needed no discount was given none.
    for (const auto charge : {chargeInFull, chargeWithDiscount}) {
        for (SaleOrder& order : readings)
            if (charge(order, total, rules)) return order;
    }
    return known;
}

}  // namespace zeq
