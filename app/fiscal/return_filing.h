#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/core/observable.h"
#include "app/core/turns.h"
#include "app/fiscal/receipt_filer.h"

namespace zeq {

// A return changes the e-receipt of its sale: a receipt for what the customer kept replaces it, or it is
// deleted when no taxed goods are left.

/// Why the e-receipt can't follow these returns, the new one among them; none: it can. `filings`: the sale's.
std::optional<QString> returnFilingBlock(const LocalReceipt& sale,
                                         const std::vector<SaleReturnRecord>& returns,
                                         const std::vector<FiscalFiling>& filings, bool tillFiles);

/// What a return that is yet to be posted has to do about the sale's e-receipt.
ReturnFilingState newReturnFilingState(const std::vector<FiscalFiling>& filings, const QString& saleId);

/// The e-receipt couldn't follow: the money has to stay in the drawer.
struct UnfiledReturn {
    QString text;
    /// The service may have done it all the same, and a person has to look.
    bool mayStand = false;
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

    /// `shown` gets the receipt that replaces another one.
    ReturnFiling(Database& database, const Host& host, ReceiptFiler& filer, PosApiClient& service,
                 Filings& filings, Turns& turns, Observable<std::optional<FiledReceipt>>& shown)
        : database_(database),
          host_(host),
          filer_(filer),
          service_(service),
          filings_(filings),
          turns_(turns),
          shown_(shown) {}

    Task<Outcome> file(FileReturnCommand command);

  private:
    struct Attempt;
    Task<Outcome> replace(Attempt attempt);
    Task<Outcome> withdraw(Attempt attempt);
    Outcome keep(const Attempt& attempt, ReturnFilingState state, const QString& receiptId,
                 const QString& date);

    Database& database_;
    const Host& host_;
    ReceiptFiler& filer_;
    PosApiClient& service_;
    Filings& filings_;
    Turns& turns_;
    Observable<std::optional<FiledReceipt>>& shown_;
};

}  // namespace zeq
