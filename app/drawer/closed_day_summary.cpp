/*
 * Condenses the full record of a closed day into the summary that reports list. It copies the
 * day's data, takes the expected and counted cash from the close's own sums, and then adds one
 * tender for each way to pay worth showing.
 */
#include "app/drawer/closed_day_summary.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

ClosedDaySummary closedDaySummaryOf(const DrawerDayClose& close) {
    const DrawerDayTotals& totals = close.totals;
    // netCash leaves out cashIn and cashOut, which have fields of their own: openingCash + netCash
    // + cashIn - cashOut comes to expected.
    ClosedDaySummary summary{.id = close.day.id,
                             .businessDate = close.day.businessDate,
                             .openedAt = close.day.openedAt,
                             .closedAt = close.day.closedAt.value_or(Instant()),
                             .closedBy = close.closedBy,
                             .openingCash = close.day.openingCash,
                             .netCash = totals.cashSales + totals.cashRepaid - totals.cashRefunds,
                             .cashIn = totals.cashIn,
                             .cashOut = totals.cashOut,
                             .expected = close.expected(),
                             .counted = close.counted(),
                             .totalSales = totals.sales(),
                             .refunds = totals.refunds};
    // The usual ones always stand there; each further way does once something came by it.
    using enum PaymentKind;
    // Its order is that of the tenders, and it puts QPay before transfer, unlike salesParts().
    constexpr PaymentKind usual[] = {cash, card, qpay, transfer};
    for (const PaymentKind kind : usual) {
        const SalesPart& part = salesPartOf(kind);
        summary.tenders.push_back({QString::fromUtf16(part.label), totals.*part.sum});
    }
    for (const SalesPart& part : salesParts()) {
        const Tugriks sum = totals.*part.sum;
        // Credit has no kind, so it never counts as a usual one and shows up as soon as its sum
        // isn't zero.
        const bool isThere = part.kind && std::ranges::find(usual, *part.kind) != std::end(usual);
        if (!isThere && !sum.isZero()) summary.tenders.push_back({QString::fromUtf16(part.label), sum});
    }
    return summary;
}

}  // namespace zeq
