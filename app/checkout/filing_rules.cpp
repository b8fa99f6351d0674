/*
 * Decides whether a sale gets an e-receipt and reduces the sale to what that receipt covers.
 * filingSkipReason gives the reason against filing, and saleToFile collects the taxed lines, then
 * spreads their total over the payments through capAmountsInOrder.
 */
#include "app/checkout/filing_rules.h"

#include <algorithm>

#include "app/checkout/fiscal_receipt.h"
#include "app/core/literals.h"
#include "app/database/unread_lists.h"

namespace zeq {

const FiscalTerminalSettings& filingRules(const Host& host) {
    return valueForRule(host.answer(FiscalTerminalSettingsQuery{}));
}

std::optional<FilingSkipReason> filingSkipReason(const LocalReceipt& receipt,
                                                 const FiscalTerminalSettings& rules) {
    // Credit is tested first, so an untaxed credit sale gives creditSale, not untaxed, when the
    // rules leave credit sales unfiled.
    if (receipt.credit > Tugriks() && rules.creditSalesUnfiled) return FilingSkipReason::creditSale;
    if (!hasTaxedLines(receipt.totals)) return FilingSkipReason::untaxed;
    return {};
}

SaleToFile saleToFile(const LocalReceipt& receipt, const std::optional<ReceiptBuyer>& buyer,
                      const StampCodes& stamps) {
    SaleToFile sale{.saleId = receipt.id, .branchId = receipt.branchId, .buyer = buyer, .stamps = stamps};
    Tugriks taxed;
    for (const SaleLineTotals& priced : linesWithTaxCategories(receipt.totals)) {
        sale.lines.push_back({priced.line, priced.payable});
        taxed += priced.payable;
    }
    std::vector<Tugriks> amounts;
    for (const PaymentTender& tender : receipt.payments)
        amounts.push_back(tender.amount);
    amounts = capAmountsInOrder(amounts, taxed);
    // The capped amounts keep the order and count of the payments, so one index serves both lists.
    // Tenders cut to nothing are left out.
    for (size_t i = 0; i < amounts.size(); ++i) {
        if (amounts[i] <= Tugriks()) continue;
        PaymentTender tender = receipt.payments[i];
        tender.amount = amounts[i];
        tender.received.reset();
        tender.deposit = false;
        sale.tenders.push_back(std::move(tender));
    }
    return sale;
}

std::vector<Tugriks> capAmountsInOrder(const std::vector<Tugriks>& amounts, Tugriks budget) {
    std::vector<Tugriks> capped;
    for (const Tugriks amount : amounts) {
        // With 5000 and 3000 against a budget of 6000, this gives 5000 and 1000. The inner max
        // keeps the upper bound from falling below zero, which std::clamp doesn't allow; a
        // negative amount becomes zero.
        capped.push_back(std::clamp(amount, Tugriks(), std::max(budget, Tugriks())));
        budget -= capped.back();
    }
    return capped;
}

}  // namespace zeq
