#pragma once

#include "app/printing/receipt_printing.h"

namespace zeq {

enum class ReceiptPrintState { noPrinter, printing, printed, failed };

/// Prints the receipt of the sale that was just completed, once, and tells the register how that goes. The
/// sale never waits for it; what didn't print can be printed again.
class SaleReceiptPrint {
  public:
    explicit SaleReceiptPrint(const Host& host) : host_(host) {}

    /// None: no receipt shows.
    const Observable<std::optional<ReceiptPrintState>>& state() const { return state_; }
    /// Of what failed.
    PrintAnswer problem() const { return problem_; }
    bool hasFailed() const { return *state_ == ReceiptPrintState::failed; }

    /// A completed sale's receipt shows from now on.
    void show(const LocalReceipt& receipt, const std::optional<FiscalReceipt>& record);
    void printAgain();

  private:
    Task<> print(ReceiptSheet sheet);

    const Host& host_;
    std::optional<ReceiptSheet> shown_;
    PrintAnswer problem_;
    Observable<std::optional<ReceiptPrintState>> state_;
    Flows flows_;
};

}  // namespace zeq
