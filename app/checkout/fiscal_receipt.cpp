/*
 * Derives what an e-receipt covers from a sale's totals, and names the receipt states and kinds. A
 * line belongs on the receipt when its product has tax categories; productHasTaxCategories holds
 * that rule for both the line list and the yes-or-no test, so the two can't drift apart.
 */
#include "app/checkout/fiscal_receipt.h"

#include <algorithm>

namespace zeq {

namespace {

// Adds up every tax entry with this code. Only the entry's code is put in upper case, so the
// caller has to pass its code in upper case already.
Hundredths taxOf(const SaleTotals& totals, QStringView code) {
    Hundredths sum;
    for (const SaleTaxTotal& total : totals.taxes) {
        if (total.tax.code.toUpper() == code) sum += total.amount;
    }
    return sum;
}

}  // namespace

template <>
std::span<const Name<FiscalReceiptState>> namesOf<FiscalReceiptState>() {
    // The array is static because the returned span only points at it.
    static constexpr Name<FiscalReceiptState> names[] = {
        {FiscalReceiptState::pending, u"pending", u"Хүлээгдэж буй"},
        {FiscalReceiptState::accepted, u"accepted", u"Баталгаажсан"},
        {FiscalReceiptState::rejected, u"rejected", u"Татгалзсан"},
        {FiscalReceiptState::unknown, u"unknown", u"Тодорхойгүй"},
        {FiscalReceiptState::notFiled, u"notFiled", u"Бүртгээгүй"},
        {FiscalReceiptState::deleted, u"deleted", u"Хүчингүй"}};
    return names;
}

template <>
std::span<const Name<FiscalReceiptKind>> namesOf<FiscalReceiptKind>() {
    static constexpr Name<FiscalReceiptKind> names[] = {
        {FiscalReceiptKind::individual, u"individual", u"Хувь хүн"},
        {FiscalReceiptKind::corporate, u"corporate", u"Байгууллага"}};
    return names;
}

FiscalReceipt fiscalReceiptFor(const LocalReceipt& receipt, FiscalReceiptState state) {
    const auto taxed = linesWithTaxCategories(receipt.totals);
    // Without taxed lines the whole due amount stands and the loop adds nothing. Otherwise the sum
    // starts at zero: taxed lines of 3000 and 4000 in a sale of 10000 give 7000.
    Tugriks amount = taxed.empty() ? receipt.totals.due : Tugriks();
    for (const SaleLineTotals& priced : taxed)
        amount += priced.payable;
    return {.id = receipt.id,
            .number = receipt.number,
            .time = receipt.completedAt,
            .amount = amount,
            .vat = taxOf(receipt.totals, u"VAT"),
            .cityTax = taxOf(receipt.totals, u"CITY"),
            .state = state};
}

std::vector<SaleLineTotals> linesWithTaxCategories(const SaleTotals& totals) {
    std::vector<SaleLineTotals> taxed;
    std::copy_if(totals.lines.begin(), totals.lines.end(), std::back_inserter(taxed),
                 [](const SaleLineTotals& priced) { return productHasTaxCategories(priced.line); });
    return taxed;
}

bool productHasTaxCategories(const OrderLine& line) {
    return !line.product.taxCategoryIds.isEmpty();
}

bool hasTaxedLines(const SaleTotals& totals) {
    // Stricter than linesWithTaxCategories: a taxed line that costs the buyer nothing is still
    // listed there, but doesn't count here.
    return std::any_of(totals.lines.begin(), totals.lines.end(), [](const SaleLineTotals& priced) {
        return productHasTaxCategories(priced.line) && priced.payable > Tugriks();
    });
}

}  // namespace zeq
