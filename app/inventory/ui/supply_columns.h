/*
 * Gives lists of supply records their common leading columns and search texts. Both turn the ids
 * in a record into names through the desk, at the time a cell or text is asked for.
 */
#pragma once

#include "app/inventory/ui/stock_desk.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

/// What purchase orders and consignments are known by, number, supplier and storage, and `more` behind it.
template <class Record>
std::vector<ListColumn> supplyColumns(const StockDesk& desk, std::vector<ListColumn> more) {
    // The cells hold their own copy of the desk, so the columns may outlive the one passed in.
    std::vector<ListColumn> columns{
        {.key = QStringLiteral("reference"),
         .label = QStringLiteral("Дугаар"),
         .cell = [](const Record& record) { return toneTextCell(record.reference); },
         .filter = FilterKind::none},
        {.key = QStringLiteral("supplier"),
         .label = QStringLiteral("Нийлүүлэгч"),
         .cell = [desk](const Record& record) { return toneTextCell(desk.supplierName(record.supplierId)); },
         .filter = FilterKind::list},
        {.key = QStringLiteral("storage"),
         .label = QStringLiteral("Агуулах"),
         .cell = [desk](const Record& record) { return toneTextCell(desk.storageName(record.storageId)); },
         .filter = FilterKind::list,
         .giveWay = 2}};
    std::ranges::move(more, std::back_inserter(columns));
    return columns;
}

// Searches by the supplier's name instead of the id, which nobody sees; the storage isn't
// searched.
template <class Record>
QStringList supplyTexts(const StockDesk& desk, const Record& record) {
    return {record.reference, desk.supplierName(record.supplierId), record.note};
}

}  // namespace zeq
