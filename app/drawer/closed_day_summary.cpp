#include "app/drawer/closed_day_summary.h"

#include "app/core/literals.h"

namespace zeq {

ClosedDaySummary closedDaySummaryOf(const DrawerDayClose& close) {
    const DrawerDayTotals& totals = close.totals;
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
                             .refunds = totals.refunds,
                             .tenders = {{u"Бэлэн"_s, totals.cashSales},
                                         {u"Карт"_s, totals.cardSales},
                                         {u"QPay"_s, totals.qpaySales},
                                         {u"Данс"_s, totals.transferSales}}};
    // These four always stand there; each further way does once something came by it.
    for (const SalesPart& part : salesParts().subspan(summary.tenders.size())) {
        const Tugriks sum = totals.*part.sum;
        if (!sum.isZero()) summary.tenders.push_back({QString::fromUtf16(part.label), sum});
    }
    return summary;
}

}  // namespace zeq
