#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/core/observable.h"
#include "app/core/turns.h"
#include "app/fiscal/receipt_filer.h"

namespace zeq {

// A return changes the e-receipt of its sale: a receipt for what the customer kept replaces it, or it is
// deleted when no taxed goods are left.

/// What a return that is yet to be posted has to do about the sale's e-receipt.
ReturnFilingState newReturnFilingState(const std::vector<FiscalFiling>& filings);

/// What the tax service has made of an unfinished return.
enum class ReturnProgress {
    /// Nothing.
    none,
    /// Nobody knows: it never answered.
    unanswered,
    /// Its replacement stood there without the till's knowledge, and somebody annulled it: the sale has no
    /// receipt.
    annulled,
    /// The sale's e-receipt has changed: the return has to be finished.
    filed,
};
/// Nothing that it did counts at the service.
inline bool canBeGivenUp(ReturnProgress progress) {
    return progress == ReturnProgress::none || progress == ReturnProgress::annulled;
}
/// `filings`: the sale's.
ReturnProgress returnProgressOf(const QString& returnId, const std::vector<FiscalFiling>& filings);
/// Its newest try that never got an answer; null: there is none.
const FiscalFiling* unansweredTryOf(const QString& returnId, const std::vector<FiscalFiling>& filings);

/// The e-receipt couldn't follow: the money has to stay in the drawer.
struct UnfiledReturn {
    QString text;
};

/// Answers what became of the sale's e-receipt. What an earlier attempt of the same return has reached
/// counts.
struct FileReturnCommand : HostCommand<std::variant<ReturnFilingState, UnfiledReturn>> {
    LocalReceipt sale;
    SaleReturnRecord record;
    /// The sale's at the server.
    QString orderId;
};

/// Files what returns change, and tells the server of it in the same commit as its acceptance.
class ReturnFiling {
  public:
    using Outcome = std::variant<ReturnFilingState, UnfiledReturn>;

    ReturnFiling(Database& database, const Host& host, ReceiptFiler& filer, PosApiClient& service,
                 Filings& filings, Turns& turns)
        : database_(database),
          host_(host),
          filer_(filer),
          service_(service),
          filings_(filings),
          turns_(turns) {}

    Task<Outcome> file(FileReturnCommand command);

  private:
    struct Attempt;
    static NewDeletion deletionOf(const Attempt& attempt);
    std::optional<QString> blockReason(const Attempt& attempt, bool isWhole) const;
    Task<Outcome> replace(Attempt attempt);
    /// None: it is gone.
    Task<std::optional<PosApiFailure>> askToDelete(const Attempt& attempt);
    /// `isAsked`: an earlier try got no answer.
    Task<Outcome> withdraw(Attempt attempt, bool isAsked);
    Outcome keep(const Attempt& attempt, ReturnFilingState state, const QString& receiptId,
                 const QString& date);

    Database& database_;
    const Host& host_;
    ReceiptFiler& filer_;
    PosApiClient& service_;
    Filings& filings_;
    Turns& turns_;
};

}  // namespace zeq
