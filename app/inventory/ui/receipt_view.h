#pragma once

#include "app/inventory/ui/stock_desk.h"

class QWidget;

namespace zeq {

/// A receipt with what people know its parts by.
struct ReceiptRow {
    GoodsReceipt receipt;
    /// Empty: not known, like the others.
    QString supplier;
    QString storage;
    QString branch;
    QString receivedBy;
    /// None: a line has no cost, or the sum has no place in 64 bits.
    std::optional<Tugriks> total;
    /// Names, codes and barcodes of its goods.
    QStringList goods;
};
/// What is said of one that the server has refused.
extern const QString notTaken;
ReceiptRow receiptRowOf(const StockDesk& desk, const GoodsReceipt& receipt);
/// "АПУ 0003": the supplier's third.
QString receiptTitle(const StockDesk& desk, const ReceiptRow& row);

/// Date, place and papers, and what came. With a title it stands above the date.
std::vector<QWidget*> receiptDetails(const StockDesk& desk, const ReceiptRow& row, const QString& title);
Task<> showReceipt(const QWidget* from, const StockDesk& desk, const ReceiptRow& row);

}  // namespace zeq
