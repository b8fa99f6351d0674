#pragma once

#include <QStringList>
#include <optional>

#include "app/sale/taxes.h"

namespace zeq {

/// How an item's taxes turn its price into the one at the till. It points into the list of taxes.
class ItemTaxes {
  public:
    ItemTaxes(const QStringList& ids, const std::vector<TaxCategory>& all, TaxPriceMode mode);

    const LineTaxes& taxes() const { return taxes_; }
    bool areAdded() const { return mode_ == TaxPriceMode::added; }
    TaxBreakdown breakdown(Tugriks price) const;
    Tugriks tillPrice(Tugriks price) const { return breakdown(price).total; }
    /// The price that makes this one at the till.
    Tugriks priceFor(Tugriks tillPrice) const;

  private:
    LineTaxes taxes_;
    std::vector<BasisPoints> rates_;
    TaxPriceMode mode_;
};

/// What the price adds to the cost, of 100 %; a round figure where it leads to the same price. None without a
/// cost.
std::optional<BasisPoints> markupOf(Tugriks tillPrice, std::optional<Tugriks> cost);

/// The goods' own tax and the city's: an item has one of each at most.
inline bool isCityTax(const TaxCategory& tax) {
    return tax.code.compare(u"CITY", Qt::CaseInsensitive) == 0;
}

}  // namespace zeq
