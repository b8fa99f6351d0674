/*
 * Works out what to show for a sale's e-receipt by laying layers over each other, the later ones
 * winning. The receipt that was filed comes first, then what became of it or why it was refused,
 * and last a filing still without an answer. The order of these steps decides the state shown.
 */
#include "app/fiscal/sale_receipt_state.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

// Accepted is only the starting point, which withFilings may overwrite.
void showFiled(FiscalReceipt& sale, const FiscalFiling& filing) {
    const FiscalFilingRow& row = filing.row;
    sale.state = FiscalReceiptState::accepted;
    sale.amount = row.totalAmount;
    sale.vat = row.totalVat;
    sale.cityTax = row.totalCityTax;
    sale.kind =
        row.receiptType == u"B2B_RECEIPT" ? FiscalReceiptKind::corporate : FiscalReceiptKind::individual;
    sale.receiptId = filing.receiptId;
    sale.buyerTaxpayerNumber = row.buyerTin.value_or(QString());
    sale.buyerName = row.buyerName.value_or(QString());
    sale.filedAt = filing.filedAt;
}

}  // namespace

FiscalReceipt withFilings(FiscalReceipt sale, const std::vector<FiscalFiling>& filings) {
    // Without filings the caller's receipt comes back untouched.
    if (filings.empty()) return sale;
    const FiscalFiling& latest = filings.front();
    sale.attempts = int(filings.size());
    sale.createdAt = latest.createdAt;
    const SaleReceipt receipt = saleReceiptOf(filings);
    if (receipt.filing) showFiled(sale, *receipt.filing);
    if (receipt.standing == SaleReceipt::deleted) {
        sale.state = FiscalReceiptState::deleted;
        // Only the amounts are cleared; the number and buyer of the deleted receipt stay.
        sale.amount = {};
        sale.vat = sale.cityTax = {};
    } else if (receipt.standing == SaleReceipt::annulled) {
        sale.state = FiscalReceiptState::rejected;
        sale.error =
            u"Засварын баримтыг хүчингүй болгосон тул борлуулалт баримтгүй үлдсэн. Дахин илгээнэ үү."_s;
    } else if (receipt.standing == SaleReceipt::replacedUnkept) {
        sale.state = FiscalReceiptState::rejected;
        sale.error =
            u"И-баримт програм баримтыг бүртгэсэн ч касс хадгалаагүй. Дахин илгээхэд шинэ нь түүнийг орлоно."_s;
    } else if (latest.state == FilingState::refused && !receipt.filing) {
        // A refused correction doesn't show while an earlier receipt is there: that one remains
        // accepted.
        sale.state = FiscalReceiptState::rejected;
        sale.error = latest.row.error.value_or(QString());
    }
    // What happened last counts: a correction may hang while the old receipt still stands.
    if (receipt.unanswered) {
        // Only the state changes, so the accepted receipt's amounts and number stay visible beside
        // pending or unknown.
        sale.state = receipt.unanswered->state == FilingState::sending ? FiscalReceiptState::pending
                                                                       : FiscalReceiptState::unknown;
    }
    return sale;
}

}  // namespace zeq
