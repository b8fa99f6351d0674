/*
 * Prepares the entries for taking in a transfer and checks what was typed into them. Each entry
 * starts with the quantity still in transit, and `checkArrivals` tries it by the rules of
 * `takeArrival`.
 */
#include "app/inventory/transfer_arrivals.h"

#include "app/core/text.h"
#include "app/inventory/entry_lines.h"

namespace zeq {

std::vector<ArrivalEntry> arrivalEntriesOf(const Transfer& transfer, const ProductList& products) {
    std::vector<ArrivalEntry> entries;
    for (const TransferLine& line : transfer.lines) {
        const Product* product = products.find(line.productId);
        entries.push_back(
            {line, product ? product->unit : ItemUnit::piece, formatThousandths(line.inTransit())});
        // What isn't known may have been sold by weight.
        if (!product && line.inTransit().value % 1000 != 0) entries.back().unit = ItemUnit::kilogram;
    }
    return entries;
}

std::optional<std::vector<TransferReceiptLine>> checkArrivals(std::vector<ArrivalEntry>& entries,
                                                              bool isLast) {
    std::vector<TransferReceiptLine> arrived;
    // Old errors go first, and a wrong entry doesn't end the loop, so each gets its own message.
    for (ArrivalEntry& entry : entries) {
        entry.quantityError.clear();
        entry.noteError.clear();
        const auto quantity = parseQuantityThousandths(entry.quantity, entry.unit);
        if (!quantity) {
            entry.quantityError = wrongQuantityText();
            continue;
        }
        // Tried on a copy: the entry's line keeps its numbers, and the same check can run again.
        TransferLine line = entry.line;
        const auto refusal = takeArrival(line, *quantity, entry.note, isLast);
        if (refusal) (refusal->field == u"note" ? entry.noteError : entry.quantityError) = refusal->text;
        if (!refusal) arrived.push_back({entry.line.productId, *quantity, entry.note});
    }
    // Equal counts mean that nothing was refused. No entries at all give an empty list, not null.
    return arrived.size() == entries.size() ? std::optional(std::move(arrived)) : std::nullopt;
}

}  // namespace zeq
