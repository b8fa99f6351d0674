#pragma once

#include <QString>
#include <optional>
#include <variant>
#include <vector>

#include "app/checkout/payment.h"
#include "app/core/error.h"
#include "app/core/host.h"
#include "app/sale/order.h"

namespace zeq {

// A sale's e-receipt is filed first, then the sale is kept, and the receipt is withdrawn when that fails. The
// feature that files receipts handles the three messages below; while none does, a till that files sells no
// taxed goods.

/// A taxed line and what the buyer pays for it, its taxes included.
struct FiledLine {
    OrderLine line;
    Tugriks amount;
    bool operator==(const FiledLine&) const = default;
};

struct SaleToFile {
    /// It is the filing's key, too.
    QString saleId;
    QString branchId;
    std::vector<FiledLine> lines;
    /// Cut to what the lines come to. They fall short of it when credit pays for taxed goods.
    std::vector<PaymentTender> tenders;
    std::optional<ReceiptBuyer> buyer;
    StampCodes stamps;
};

/// The part of a receipt that has one tax type, such as "VAT_ABLE".
struct FiledTaxType {
    QString taxType;
    Tugriks total;
    Hundredths vat;
    Hundredths cityTax;
    bool operator==(const FiledTaxType&) const = default;
};

/// A receipt that the tax service has registered.
struct SaleFiling {
    QString saleId;
    /// "B2C_RECEIPT" or "B2B_RECEIPT".
    QString receiptType;
    QString receiptId;
    /// As the service wrote it, and the moment that it means.
    QString dateText;
    Instant date;
    Tugriks total;
    Hundredths vat;
    Hundredths cityTax;
    /// In the receipt's order.
    std::vector<FiledTaxType> taxTypes;
    std::optional<QString> buyerTaxpayerNumber;
    bool operator==(const SaleFiling&) const = default;
};

/// Files the sale, or tells the cashier why it can't be filed; the sale isn't kept then.
struct FileSaleCommand : HostCommand<std::variant<SaleFiling, Refusal>> {
    SaleToFile sale;
};

/// The sale is being kept: the filing counts as accepted with it. An error keeps neither.
struct AcceptFilingChange : HostChange<> {
    SaleFiling filing;
};

/// The sale could not be kept, for this reason (an error's type name). Answers whether the receipt is gone.
struct WithdrawFilingCommand : HostCommand<bool> {
    SaleFiling filing;
    QString reason;
};

}  // namespace zeq
