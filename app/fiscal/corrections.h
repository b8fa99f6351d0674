#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/core/turns.h"
#include "app/fiscal/receipt_filer.h"

namespace zeq {

// What can still be done about the e-receipt of a kept sale: an organisation's in place of a citizen's, one
// that was refused once more, and a receipt for a sale of last month that never got one. The tax authority
// takes both for last month on its first seven days only.

/// The first day of the previous month, "2026-02-01"; none: after the 7th.
std::optional<QString> previousMonthCorrectionStart(Instant now);
/// By the calendar in Ulaanbaatar; below 0 when `to` is earlier.
int monthsBetween(Instant from, Instant to);

/// Another correction of the same receipt, whose answer never came, has to be looked after first.
QString unansweredCorrectionText();

struct CorrectionFacts {
    bool tillFiles = false;
    /// Of the sale.
    const std::vector<FiscalFiling>& filings;
    Instant now;
};
/// Why the receipt can't be replaced; none: it can.
std::optional<QString> correctionBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale);
/// Why the sale can't be filed late; none: it can.
std::optional<QString> lateFilingBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale);

/// Why the sale's receipt can't be filed again after a refusal; none: it can.
std::optional<QString> resendBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale);

enum class CorrectionKind { organisation, lateFiling, resend };
/// What the customer gets instead: the new receipt, and the sale as it stands on it.
struct CorrectedReceipt {
    FiledReceipt filed;
    LocalReceipt sale;
};
struct CorrectReceiptCommand : HostCommand<std::variant<CorrectedReceipt, Refusal>> {
    CorrectionKind kind;
    LocalReceipt sale;
    /// None: a citizen who didn't give a number.
    std::optional<ReceiptBuyer> buyer;
};

/// Files corrections, one at a time with whatever else changes filed receipts, and tells the server of them
/// in the same commit as their acceptance.
class Corrections {
  public:
    Corrections(Database& database, const Host& host, ReceiptFiler& filer, Filings& filings, Turns& turns)
        : database_(database), host_(host), filer_(filer), filings_(filings), turns_(turns) {}

    /// Goes on when whoever asked has gone.
    Task<std::variant<CorrectedReceipt, Refusal>> carryOut(CorrectReceiptCommand command);
    /// The tax office did it: nothing is asked of the service.
    void noteAnnulled(const QString& saleId);

  private:
    using Outcome = std::variant<CorrectedReceipt, Refusal>;
    Task<Outcome> correct(CorrectReceiptCommand command);
    /// `before`: the sale's receipt that the server knows; empty: none.
    void keep(const CorrectReceiptCommand& command, const QString& before, const FilingRequest& request,
              const FiledReceipt& filed);

    Database& database_;
    const Host& host_;
    ReceiptFiler& filer_;
    Filings& filings_;
    Turns& turns_;
    Flows flows_;
};

}  // namespace zeq
