#pragma once

#include "app/catalog/product_list.h"
#include "app/inventory/transfers.h"

namespace zeq {

/// What came of one line, as a person types it, and what is wrong with it.
struct ArrivalEntry {
    TransferLine line;
    ItemUnit unit = ItemUnit::piece;
    QString quantity;
    QString note = {};
    QString quantityError = {};
    QString noteError = {};
    /// By a person: it stays, whatever arrives elsewhere.
    bool isTyped = false;
};

/// One for each line, also of what has left the catalogue; what is still on its way is filled in.
std::vector<ArrivalEntry> arrivalEntriesOf(const Transfer& transfer, const ProductList& products);
/// Marks what is wrong with each line. None: some line is wrong.
std::optional<std::vector<TransferReceiptLine>> checkArrivals(std::vector<ArrivalEntry>& entries,
                                                              bool isLast);

}  // namespace zeq
