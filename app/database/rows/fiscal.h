#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// The filing of a sale or a return with the tax service. The total is whole tugriks, its taxes are
/// hundredths.
struct FiscalFilingRow {
    QString saleId;
    QString day;
    QString billIdSuffix;
    QString state;
    QString receiptType;
    std::optional<QString> ddtd;
    std::optional<QString> filedAt;
    Tugriks totalAmount;
    Hundredths totalVat;
    Hundredths totalCityTax;
    std::optional<QString> error;
    Instant createdAt;
    Instant updatedAt;
    QString registration;
    QString kind = QStringLiteral("sale");
    std::optional<QString> originSaleId;
    std::optional<QString> inactiveId;
    std::optional<QString> buyerTin;
    std::optional<QString> buyerName;
    bool operator==(const FiscalFilingRow&) const = default;
};

/// What a filed receipt shows on paper, until the day is closed.
struct FiscalPaperRow {
    /// The filing's.
    QString key;
    QString paper;
    bool operator==(const FiscalPaperRow&) const = default;
};

/// What is left of a paper afterwards: the beginning of its code, by which a scanner finds its sale.
struct FiscalReceiptCodeRow {
    /// The filing's.
    QString key;
    QString code;
    bool operator==(const FiscalReceiptCodeRow&) const = default;
};

/// Whether and how this till files receipts. One row.
struct FiscalTerminalSettingsRow {
    qint64 id = 1;
    QString filing;
    QString outagePolicy;
    std::optional<QString> branchId;
    QString identity;
    Instant fetchedAt;
    QString registration;
    QString creditSale;
    bool operator==(const FiscalTerminalSettingsRow&) const = default;
};

/// For whom this till files in a branch that has no taxpayer of its own, as the server last told it there.
struct FiscalIdentityRow {
    QString branchId;
    QString identity;
    bool operator==(const FiscalIdentityRow&) const = default;
};

/// The classification code that belongs to a barcode; none: there is no such code.
struct FiscalBarcodeCodeRow {
    QString barcode;
    std::optional<QString> code;
    Instant checkedAt;
    bool operator==(const FiscalBarcodeCodeRow&) const = default;
};

/// What a product was last sold with.
struct FiscalSoldCodeRow {
    QString productId;
    std::optional<QString> code;
    std::optional<QString> taxProductCode;
    bool operator==(const FiscalSoldCodeRow&) const = default;
};

}  // namespace zeq
