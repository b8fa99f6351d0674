#pragma once

#include <variant>

#include "app/checkout/e_receipt.h"
#include "app/fiscal/fiscal_issue.h"

namespace zeq {

struct NetworkIdentity {
    QString ipAddress;
    QString macAddress;
};

/// All that a receipt is made from.
struct ReceiptBuildInput {
    std::vector<FiledLine> lines;
    std::vector<PaymentTender> tenders;
    std::optional<ReceiptBuyer> buyer;
    StampCodes stamps;
    MerchantFiscalSettings merchant;
    NetworkIdentity network;
    CatalogFiscalCodes codes;
    std::vector<TaxCategory> taxes;
    std::optional<QSet<QString>> officialTaxProducts;
    /// Of a correction.
    std::optional<QString> replacedReceiptId;
    std::optional<QString> reportMonth;
    /// Sales need the stamps of their goods; corrections don't.
    bool requiresStamps = true;
};

/// The receipt, or the first thing that the tax service would refuse.
std::variant<PosApiReceipt, FiscalProblem> buildPosApiReceipt(const ReceiptBuildInput& input,
                                                              const QString& billIdSuffix);

}  // namespace zeq
