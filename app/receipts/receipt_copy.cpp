/*
 * Decides what a repeated receipt shows, then prints it. The sale is copied whole unless a later
 * filing of another kind has been accepted in place of the first; then only the lines still kept
 * are shown, with the payments reduced to match.
 */
#include "app/receipts/receipt_copy.h"

#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/sale_receipt_state.h"
#include "app/fiscal/sale_remainder.h"

namespace zeq {

ReceiptCopy receiptForCopy(const LocalReceipt& sale, const std::vector<FiscalFiling>& filings,
                           const std::vector<SaleReturnRecord>& returns) {
    const FiscalReceipt record = withFilings(fiscalReceiptFor(sale, FiscalReceiptState::notFiled), filings);
    if (record.state == FiscalReceiptState::deleted) return {sale, {}};
    if (record.state != FiscalReceiptState::accepted) return {sale, record};
    if (saleReceiptOf(filings).filing->kind == FilingKind::sale) return {sale, record};
    const auto kept = remainingReturnableLines(sale, returns);
    Tugriks left;
    for (const ReturnableLine& line : kept)
        left += line.amount;
    // The kept lines must add up to the filed amount. Of 10000 with 3000 returned, 7000 is left: a
    // record of 7000 goes with the kept lines, while any other amount gives the whole sale without
    // a record.
    if (kept.empty() || left != record.amount) return {sale, {}};
    return {
        newRefundReceipt(sale, kept, splitRefundOverPayments(sale.payments, refundedByMethod(returns), left)),
        record};
}

Task<PrintedAgain> printAgain(const Host& host, LocalReceipt sale) {
    const auto filings = host.answer(FilingsOfSaleQuery{{}, sale.id});
    ReceiptCopy copy = receiptForCopy(sale, filings, host.answer(ReturnsOfSaleQuery{{}, sale.id}));
    // What was never to be filed doesn't say that it wasn't.
    if (filings.empty() && (!tillFilesReceipts(host) || !hasTaxedLines(sale.totals))) copy.record.reset();
    co_return co_await printReceiptAgain(host, std::move(copy.sale), std::move(copy.record));
}

}  // namespace zeq
