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
    /// The codes of its goods.
    QStringList codes;
};

/// Newest first. A search for numbers, goods and members is answered by the database; one that may mean a
/// cashier goes through all.
struct ReceiptRowsQuery : HostQuery<std::vector<KeptSaleRow>> {
    int length = 200;
    /// In small letters; empty: nothing is searched.
    QString search = {};
    const LocalReceipt* behind = nullptr;
    std::optional<QDate> firstDay = {};
    std::optional<QDate> lastDay = {};
};
std::vector<KeptSaleRow> readReceiptRows(Database& database, const Host& host,
                                         const ReceiptRowsQuery& wanted);

/// A row is found when one of them contains what is searched.
QStringList searchTextsOf(const KeptSaleRow& row);

}  // namespace zeq
