/*
 * Turns a registered e-receipt into what the sale's paper prints of it. The head fields are taken
 * over from the filing, and the items of its sub-receipts are joined into one list. As these items
 * carry no product ids, productOf() finds them by name among the lines of the local sale.
 */
#include "app/printing/filed_receipt.h"

namespace zeq {

namespace {

// Receipts group their items by tax type and know no product ids: each line takes the next item of its name.
QString productOf(const PosApiReceiptItem& item, std::vector<SaleLineTotals>& lines) {
    const auto line = std::find_if(lines.begin(), lines.end(),
                                   [&](auto& one) { return one.line.product.name == item.name; });
    // The item is still printed, with an empty product id.
    if (line == lines.end()) return {};
    const QString id = line->line.product.id;
    // A used line is dropped so that it can't match twice: of two lines with the same name, the
    // first item gets the first line's id and the second item the second's. The id is copied
    // before, as erasing ends the iterator.
    lines.erase(line);
    return id;
}

}  // namespace

PrintedFiling printedFiling(const FiledReceipt& filed, const LocalReceipt& sale) {
    PrintedFiling printed{.merchantName = filed.merchantName,
                          .merchantTin = filed.merchantTin,
                          .receiptId = filed.receiptId,
                          .date = filed.date,
                          .lottery = filed.lottery,
                          .qrData = filed.qrData,
                          .corporate = filed.receipt.customerTin.has_value(),
                          .buyer = filed.buyer,
                          .total = filed.receipt.total(),
                          .vat = filed.receipt.vat(),
                          .cityTax = filed.receipt.cityTax()};
    // A list of its own, since productOf() uses it up. It is shared by all sub-receipts, as lines
    // of one name may be spread over several.
    std::vector<SaleLineTotals> lines = linesWithTaxCategories(sale.totals);
    for (const PosApiSubReceipt& part : filed.receipt.receipts) {
        for (const PosApiReceiptItem& item : part.items) {
            printed.items.push_back({productOf(item, lines), item.unitPrice.toText(), item.quantity.toText(),
                                     item.total, item.cityTax});
        }
    }
    return printed;
}

}  // namespace zeq
