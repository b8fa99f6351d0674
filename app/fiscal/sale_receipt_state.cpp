#include "app/fiscal/sale_receipt_state.h"

#include "app/core/literals.h"

namespace zeq {

const FiscalFiling* unansweredFilingOf(const std::vector<FiscalFiling>& filings) {
    const auto found = std::ranges::find(filings, FilingState::unknown, &FiscalFiling::state);
    return found == filings.end() ? nullptr : &*found;
}

FiscalReceipt withFilings(FiscalReceipt sale, const std::vector<FiscalFiling>& filings) {
    if (filings.empty()) return sale;
    const FiscalFiling* current = saleFilingFor(sale.id, filings);
    const FiscalFiling& latest = filings.front();
    sale.attempts = int(filings.size());
    sale.createdAt = latest.createdAt;
    if (current && current->state == FilingState::accepted) {
        const FiscalFilingRow& row = current->row;
        sale.state = FiscalReceiptState::accepted;
        sale.amount = row.totalAmount;
        sale.vat = row.totalVat;
        sale.cityTax = row.totalCityTax;
        sale.kind =
            row.receiptType == u"B2B_RECEIPT" ? FiscalReceiptKind::corporate : FiscalReceiptKind::individual;
        sale.receiptId = current->receiptId;
        sale.buyerTaxpayerNumber = row.buyerTin.value_or(QString());
        sale.buyerName = row.buyerName.value_or(QString());
        sale.filedAt = current->filedAt;
    }
    // What happened last counts: a correction may hang while the old receipt still stands.
    if (latest.state == FilingState::sending) sale.state = FiscalReceiptState::pending;
    if (unansweredFilingOf(filings)) sale.state = FiscalReceiptState::unknown;
    if (latest.state == FilingState::refused && sale.state == FiscalReceiptState::notFiled) {
        sale.state = FiscalReceiptState::rejected;
        sale.error = latest.row.error.value_or(QString());
    }
    return sale;
}

}  // namespace zeq
