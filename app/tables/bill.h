#pragma once

#include "app/sale/pricing.h"
#include "app/tables/bill_paper.h"

namespace zeq {

/// What a bill says besides its prices.
struct BillHead {
    QString branchName;
    QString branchAddress;
    QString tableName;
    Instant printedAt;
    std::optional<int> guests;
    QString waiter;
};
BillPaperData billPaperData(const BillHead& head, const SaleTotals& totals, BasisPoints discount);

/// "Үйлчилгээ 10%"
QString serviceChargeLabel(BasisPoints rate);
/// "14:05-аас"
QString openedSinceText(Instant openedAt);
/// "3 зочин · Болд · 14:05-аас"; what is unknown is left out.
QString billMetaText(std::optional<int> guests, const QString& waiter, std::optional<Instant> openedAt);

}  // namespace zeq
