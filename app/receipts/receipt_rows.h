#pragma once

#include "app/checkout/sale_history.h"
#include "app/core/host.h"

namespace zeq {

/// A kept sale as lists show and search it.
struct KeptSaleRow {
    LocalReceipt sale;
    /// Whose sale it is; empty: nobody's, or of a member who isn't known here.
    QString member;
    QString phone;
    /// The codes of its goods, and of its e-receipt when that is searched.
    QStringList codes;
    /// What the buyer got back.
    Tugriks returned;
};

/// Newest first. A search for numbers, e-receipts, goods and members is answered by the database; one that
/// may mean a cashier goes through all.
struct ReceiptRowsQuery : HostQuery<std::vector<KeptSaleRow>> {
    int length = 200;
    /// In small letters; empty: nothing is searched.
    QString search = {};
    const LocalReceipt* behind = nullptr;
    std::optional<DateRange> days = {};
    /// What was to be paid, from the first sum to the second.
    std::optional<std::pair<Tugriks, Tugriks>> due = {};
};
std::vector<KeptSaleRow> readReceiptRows(Database& database, const Host& host,
                                         const ReceiptRowsQuery& wanted);

/// A row is found when one of them contains what is searched.
QStringList searchTextsOf(const KeptSaleRow& row);

}  // namespace zeq
