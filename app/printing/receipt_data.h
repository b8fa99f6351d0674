#pragma once

#include "app/checkout/fiscal_receipt.h"
#include "app/fiscal/filed_receipt.h"
#include "app/printing/paper.h"

namespace zeq {

/// A sale to print, with what its paper says of the shop.
struct ReceiptSheet {
    LocalReceipt receipt;
    /// The branch's, or the merchant's on a corrected e-receipt.
    QString headerName;
    QString shopName;
    QString address;
    QString phone;
    QString merchantTin;
    QString merchantName = {};
    /// How the sale's e-receipt stands; none: the till keeps no record of one.
    std::optional<FiscalReceipt> record;
    /// With its code and lottery number. Copies never show it.
    std::optional<FiledReceipt> filing;
    bool copy = false;
    /// Who owes what was sold on credit.
    QString debtor = {};
};

enum class ReceiptFiscalState { none, other, notFiled, accepted, filed };

struct ReceiptPrintLine {
    QString key;
    QString name;
    QString unitPrice;
    QString quantity;
    QString amount;
    QString note;
    /// 0: none.
    Hundredths cityTax;
    bool filed = false;
};

/// A label and its money.
struct ReceiptAmount {
    QString label;
    Hundredths amount;
};

/// Everything that one receipt shows. Empty texts aren't there.
struct ReceiptPrintData {
    QString title;
    QString headerLine;
    QString sellerName;
    QString address;
    QString phone;
    QString number;
    QString date;
    QString sellerTin;
    QString receiptId;
    bool copy = false;
    QString table;
    QString callNumber;
    QString callLine;
    QString buyerName;
    QString buyerTin;
    std::vector<ReceiptPrintLine> lines;
    std::vector<ReceiptAmount> discounts;
    Hundredths itemsTotal;
    Hundredths payable;
    Hundredths vat;
    Hundredths cityTax;
    std::vector<ReceiptAmount> otherTaxes;
    std::vector<ReceiptAmount> payments;
    std::vector<ReceiptAmount> extras;
    /// Somebody owes a part of it and signs for that.
    bool isOnCredit = false;
    QString debtor;
    ReceiptFiscalState fiscalState = ReceiptFiscalState::none;
    QString fiscalStateText;
    QString lottery;
    std::optional<Hundredths> filedAmount;
    QString qrData;
};

ReceiptPrintData receiptPrintData(const ReceiptSheet& sheet);

/// "1,234,567": the digits of papers that customers keep.
QString commaGrouped(qint64 value);
/// "12,500.00"
QString receiptMoney(Hundredths amount);
/// "1,333.33" for "1333.330".
QString commaGroupedDecimal(const QString& decimal);

}  // namespace zeq
