#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/names.h"

namespace zeq {

enum class FiscalReceiptKind { individual, corporate };
enum class FiscalReceiptState { accepted, notFiled, pending, rejected, unknown, deleted };
/// Their names for filters and people.
template <>
std::span<const Name<FiscalReceiptState>> namesOf<FiscalReceiptState>();
template <>
std::span<const Name<FiscalReceiptKind>> namesOf<FiscalReceiptKind>();

/// How a sale's e-receipt stands.
struct FiscalReceipt {
    /// The sale's.
    QString id;
    QString number;
    Instant time;
    /// What the receipt covers.
    Tugriks amount;
    Hundredths vat;
    Hundredths cityTax;
    FiscalReceiptKind kind = FiscalReceiptKind::individual;
    FiscalReceiptState state = FiscalReceiptState::notFiled;
    int attempts = 0;
    std::optional<Instant> createdAt;
    /// The last failure; empty: none.
    QString error;
    QString receiptId;
    QString buyerTaxpayerNumber;
    QString buyerName;
    QString filedAt;
    bool operator==(const FiscalReceipt&) const = default;
};

FiscalReceipt fiscalReceiptFor(const LocalReceipt& receipt, FiscalReceiptState state);

/// The lines that belong on an e-receipt.
std::vector<SaleLineTotals> linesWithTaxCategories(const SaleTotals& totals);
bool productHasTaxCategories(const OrderLine& line);
bool hasTaxedLines(const SaleTotals& totals);

}  // namespace zeq
