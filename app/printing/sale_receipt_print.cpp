/*
 * Shows a completed sale's receipt and starts its printing as a flow, so the caller doesn't wait
 * for the printer. show() fetches and keeps the sheet, printAgain() makes sure there is a printer,
 * and print() awaits the answer and turns it into the state.
 */
#include "app/printing/sale_receipt_print.h"

#include "app/core/literals.h"

namespace zeq {

void SaleReceiptPrint::show(const LocalReceipt& receipt, const std::optional<FiscalReceipt>& record) {
    if (shown_ && shown_->receipt.id == receipt.id) return;
    shown_ = host_.answer(ReceiptSheetQuery{{}, receipt, record});
    state_.set({});
    printAgain();
}

void SaleReceiptPrint::printAgain() {
    if (!shown_ || *state_ == ReceiptPrintState::printing) return;
    if (!host_.answer(ReceiptPrinterQuery{}).value()) {
        state_.set(ReceiptPrintState::noPrinter);
        return;
    }
    state_.set(ReceiptPrintState::printing);
    flows_.start(print(*shown_), u"print a receipt"_s);
}

Task<> SaleReceiptPrint::print(ReceiptSheet sheet) {
    // Taken before the sheet is moved away; it tells after the wait whether this receipt still
    // shows.
    const QString id = sheet.receipt.id;
    PrintReceiptCommand command{{}, std::move(sheet)};
    const PrintAnswer problem = co_await host_.carryOut(std::move(command));
    // A newer receipt may have taken its place.
    if (!shown_ || shown_->receipt.id != id) co_return;
    problem_ = problem;
    state_.set(problem ? ReceiptPrintState::failed : ReceiptPrintState::printed);
}

}  // namespace zeq
