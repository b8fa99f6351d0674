/*
 * Works out how much VAT and city tax a sale or a return holds, and the base that each tax stands
 * on. taxesOfLine looks up a line's taxes among the sale's totals, takeApart splits a price that
 * includes them, and the two public functions gather the parts in a TaxSummary. A sale takes its
 * tax amounts from its own totals; a return has them reckoned anew from the amounts given back.
 * Summaries of several records are joined with +=.
 */
#include "app/reports/tax_summary.h"

#include "app/core/literals.h"
#include "app/sale/taxes.h"

namespace zeq {

namespace {

bool isCityTax(const TaxCategory& tax) {
    return tax.code.toUpper() == u"CITY"_s;
}

/// In the order of the product's own ids.
std::vector<const TaxCategory*> taxesOfLine(const LocalReceipt& sale, const SaleLineTotals& line) {
    // The pointers lead into `sale`, which has to outlive the result. Taxes with a rate of zero
    // are left out, so a line that has no others comes back empty and counts as untaxed.
    std::vector<const TaxCategory*> taxes;
    for (const QString& id : line.line.product.taxCategoryIds) {
        for (const SaleTaxTotal& total : sale.totals.taxes) {
            if (total.tax.id == id && total.tax.rate > BasisPoints()) taxes.push_back(&total.tax);
        }
    }
    return taxes;
}

/// A price that holds its taxes, taken apart.
struct TaxedPrice {
    Hundredths base, vat, cityTax;
    bool hasVat = false, hasCityTax = false;
};
TaxedPrice takeApart(Tugriks price, const std::vector<const TaxCategory*>& taxes) {
    std::vector<BasisPoints> rates;
    for (const TaxCategory* tax : taxes)
        rates.push_back(tax->rate);
    // `amounts` is read by the index of `taxes`, so the rates have to be in the same order. With
    // 10.00 and 2.00 contained in a price of 112.00, the base ends at 100.00.
    const std::vector<Hundredths> amounts = taxesContainedIn(price, rates);
    TaxedPrice parts{.base = hundredths(price)};
    for (size_t i = 0; i < taxes.size(); ++i) {
        const bool isCity = isCityTax(*taxes[i]);
        (isCity ? parts.cityTax : parts.vat) += amounts[i];
        (isCity ? parts.hasCityTax : parts.hasVat) = true;
        parts.base -= amounts[i];
    }
    return parts;
}

}  // namespace

TaxLine& TaxLine::operator+=(const TaxLine& other) {
    base += other.base;
    returnsBase += other.returnsBase;
    tax += other.tax;
    returnsTax += other.returnsTax;
    return *this;
}

TaxSummary& TaxSummary::operator+=(const TaxSummary& other) {
    vat += other.vat;
    cityTax += other.cityTax;
    untaxed += other.untaxed;
    taxedBase += other.taxedBase;
    return *this;
}

TaxSummary taxesOfSale(const LocalReceipt& sale) {
    TaxSummary summary;
    Hundredths taxes;
    for (const SaleTaxTotal& total : sale.totals.taxes) {
        if (total.tax.rate.isZero()) continue;
        taxes += total.amount;
        (isCityTax(total.tax) ? summary.cityTax : summary.vat).tax += total.amount;
    }

    // The sale's taxes were rounded once: what the lines miss of its base is shared by all of them.
    Hundredths taxed, ofLines;
    bool hasVat = false, hasCityTax = false;
    for (const SaleLineTotals& line : sale.totals.lines) {
        const auto lineTaxes = taxesOfLine(sale, line);
        if (lineTaxes.empty()) {
            summary.untaxed.base += hundredths(line.payable);
            continue;
        }
        const TaxedPrice parts = takeApart(line.payable, lineTaxes);
        taxed += hundredths(line.payable);
        ofLines += parts.base;
        if (parts.hasVat) summary.vat.base += parts.base;
        if (parts.hasCityTax) summary.cityTax.base += parts.base;
        hasVat |= parts.hasVat;
        hasCityTax |= parts.hasCityTax;
    }
    summary.taxedBase = taxed - taxes;
    // If six lines have a base of 90.91 each, they come to 545.46. With 54.55 of taxes in a sale
    // of 600.00, taxedBase is 545.45, so the rounding is -0.01.
    const Hundredths rounding = summary.taxedBase - ofLines;
    if (hasVat) summary.vat.base += rounding;
    if (hasCityTax) summary.cityTax.base += rounding;
    return summary;
}

TaxSummary taxesOfReturn(const SaleReturnRecord& record, const LocalReceipt& sale) {
    TaxSummary summary;
    for (const ReturnedLine& returned : record.lines) {
        // The check has to stand before the cast to size_t, which would turn -1 into a huge index.
        if (returned.lineIndex < 0 || returned.lineIndex >= int(sale.totals.lines.size())) continue;
        const auto taxes = taxesOfLine(sale, sale.totals.lines[size_t(returned.lineIndex)]);
        if (taxes.empty()) {
            summary.untaxed.returnsBase += hundredths(returned.amount);
            continue;
        }
        const TaxedPrice parts = takeApart(returned.amount, taxes);
        // Taken off once, also for goods with two taxes. The summary of a return alone thus goes
        // below zero here, and comes right when it is added to those of sales.
        summary.taxedBase -= parts.base;
        if (parts.hasVat) summary.vat += {.returnsBase = parts.base, .returnsTax = parts.vat};
        if (parts.hasCityTax) summary.cityTax += {.returnsBase = parts.base, .returnsTax = parts.cityTax};
    }
    return summary;
}

}  // namespace zeq
