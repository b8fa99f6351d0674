/*
 * Prints a sale's receipt once more: the host's answer to a query becomes the sheet, the sheet
 * goes out in a print command, and the result is worded for the cashier.
 */
#include "app/printing/paper_prints.h"

#include "app/core/literals.h"

namespace zeq {

QString PrintedAgain::notice() const {
    if (problem) return notPrintedText(*problem);
    return isCopy ? u"Баримтын хуулбар хэвлэгдлээ."_s : u"Баримт дахин хэвлэгдлээ."_s;
}

Task<PrintedAgain> printReceiptAgain(const Host& host, LocalReceipt receipt,
                                     std::optional<FiscalReceipt> record) {
    const ReceiptSheetQuery query{{}, std::move(receipt), std::move(record)};
    PrintReceiptCommand command{{}, host.answer(query)};
    // Set before the command is moved away below, where the sheet could no longer be read.
    const bool isCopy = command.sheet.copy = !command.sheet.filing;
    const PrintAnswer problem = co_await host.carryOut(std::move(command));
    co_return PrintedAgain{problem, isCopy};
}

}  // namespace zeq
