#pragma once

#include "app/checkout/payment.h"
#include "app/database/database.h"
#include "app/fiscal/pos_api_receipt.h"

namespace zeq {

/// What a filed receipt shows on paper.
struct FiledReceipt {
    /// The sale's id, or a correction's key.
    QString key;
    QString merchantName;
    QString merchantTin;
    QString receiptId;
    QString date;
    QString qrData;
    QString lottery;
    PosApiReceipt receipt;
    std::optional<ReceiptBuyer> buyer;
};

// A roll may end in the middle of a code, and the service tells code and lottery number once: the till keeps
// what receipts show for a day. The evening's last one may fail while the drawer is counted already.

void keepFiledReceipt(Database& database, const FiledReceipt& filed);
/// With what stands on paper. None: its day is over.
std::optional<FiledReceipt> keptFiledReceipt(Database& database, const QString& key);
/// Only their codes lead to them for good.
void forgetFiledReceipts(Database& database, Instant before);
/// The SQL query for the keys of receipts that show this code, such as "?1".
QByteArray filingsWithCode(const QByteArray& code);

}  // namespace zeq
