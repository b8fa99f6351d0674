#include "app/fiscal/sale_receipt_state.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<FiscalReceiptState>> namesOf<FiscalReceiptState>() {
    static constexpr Name<FiscalReceiptState> names[] = {
        {FiscalReceiptState::pending, u"pending", u"Хүлээгдэж буй"},
        {FiscalReceiptState::accepted, u"accepted", u"Баталгаажсан"},
        {FiscalReceiptState::rejected, u"rejected", u"Татгалзсан"},
        {FiscalReceiptState::unknown, u"unknown", u"Тодорхойгүй"},
        {FiscalReceiptState::notFiled, u"notFiled", u"Бүртгээгүй"}};
    return names;
}

template <>
std::span<const Name<FiscalReceiptKind>> namesOf<FiscalReceiptKind>() {
    static constexpr Name<FiscalReceiptKind> names[] = {
        {FiscalReceiptKind::individual, u"individual", u"Хувь хүн"},
        {FiscalReceiptKind::corporate, u"corporate", u"Байгууллага"}};
    return names;
}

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
