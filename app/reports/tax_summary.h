#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/core/hundredths.h"

namespace zeq {

/// One tax, or what isn't taxed. `base` is without the tax.
struct TaxLine {
    Hundredths base;
    Hundredths returnsBase;
    Hundredths tax;
    Hundredths returnsTax;

    Hundredths owed() const { return tax - returnsTax; }
    TaxLine& operator+=(const TaxLine& other);
    bool operator==(const TaxLine&) const = default;
};

struct TaxSummary {
    TaxLine vat;
    TaxLine cityTax;
    TaxLine untaxed;
    /// What is taxed at all, less what came back: goods with two taxes count once.
    Hundredths taxedBase;

    TaxSummary& operator+=(const TaxSummary& other);
    bool operator==(const TaxSummary&) const = default;
};

TaxSummary taxesOfSale(const LocalReceipt& sale);
/// `sale`: the one that the goods were sold in.
TaxSummary taxesOfReturn(const SaleReturnRecord& record, const LocalReceipt& sale);

}  // namespace zeq
