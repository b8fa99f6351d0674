#pragma once

#include <QString>
#include <utility>
#include <vector>

#include "app/catalog/product.h"
#include "app/catalog/tax.h"
#include "app/core/values.h"

namespace zeq {

/// The taxes of one line. They point into the list that they were looked up in.
using LineTaxes = std::vector<const TaxCategory*>;

/// In the product's order. Ids that the list lacks are passed over.
LineTaxes taxesOf(const Product& product, const std::vector<TaxCategory>& all);

/// As e-receipts name it: "VAT_ABLE", "VAT_ZERO", "VAT_FREE", "NOT_VAT" or nothing.
QString taxTypeOf(const LineTaxes& taxes);
/// Whether goods of this type bear no VAT. False, too, where nobody can tell.
bool isFreeOfVat(const QString& taxType);
/// Taxes of one key are summed before they are rounded: "VAT|VAT_ABLE", "id:…|VAT_ABLE".
QString taxGroupKey(const TaxCategory& tax, const QString& taxType);

/// The part of each rate in a total that contains them all.
std::vector<Hundredths> taxesContainedIn(Tugriks total, const std::vector<BasisPoints>& rates);

struct TaxBreakdown {
    /// The amount with the taxes that come on top.
    Tugriks total;
    std::vector<Hundredths> included;
    std::vector<Hundredths> added;
};
TaxBreakdown taxBreakdownOf(const std::vector<BasisPoints>& addedRates,
                            const std::vector<BasisPoints>& includedRates, Tugriks amount);

/// What the buyer pays for a line, all its taxes included.
struct TaxedAmount {
    LineTaxes taxes;
    Tugriks amount;
};

/// The exact sum of each group, rounded once; groups stand in the order of their first line.
std::vector<std::pair<QString, Hundredths>> taxTotalsByCategory(const std::vector<TaxedAmount>& lines);
/// The same sums, spread over the taxes of each group, by the tax's id.
std::vector<std::pair<QString, Hundredths>> taxTotalsForLines(const std::vector<TaxedAmount>& lines);

}  // namespace zeq
