#pragma once

#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/core/names.h"
#include "app/fiscal/pos_api_values.h"
#include "app/sale/order_line.h"

namespace zeq {

enum class PosApiTaxType { vatAble, vatFree, vatZero, notVat };
enum class PosApiBarcodeType { gs1, isbn, undefined };
enum class PosApiPaymentCode { cash, paymentCard, bankTransfer, bankTransferQpay };
template <>
std::span<const Name<PosApiTaxType>> namesOf<PosApiTaxType>();
template <>
std::span<const Name<PosApiBarcodeType>> namesOf<PosApiBarcodeType>();
template <>
std::span<const Name<PosApiPaymentCode>> namesOf<PosApiPaymentCode>();

struct PosApiLocation {
    QString latitude;
    QString longitude;
    qint64 accuracy = 0;
    QString ipAddress;
    QString macAddress;
};

struct PosApiReceiptItem {
    QString name;
    QString barcode;
    PosApiBarcodeType barcodeType = PosApiBarcodeType::undefined;
    QString classificationCode;
    /// Only of goods without VAT.
    std::optional<QString> taxProductCode;
    QString measureUnit;
    ScaledDecimal quantity;
    ScaledDecimal unitPrice;
    Tugriks total;
    Hundredths vat;
    Hundredths cityTax;
    /// Scanned codes of excise stamps.
    QStringList stamps;
};

/// The lines of one tax type.
struct PosApiSubReceipt {
    PosApiTaxType taxType = PosApiTaxType::vatAble;
    Tugriks total;
    Hundredths vat;
    Hundredths cityTax;
    std::vector<PosApiReceiptItem> items;
};

struct PosApiPayment {
    PosApiPaymentCode code = PosApiPaymentCode::cash;
    Tugriks amount;
};

/// What the tax service gets to file. `toJsonText` is its exact form: the order of the keys, bare numbers
/// with two decimals, and keys that are absent rather than empty.
struct PosApiReceipt {
    QString branchNo;
    QString districtCode;
    QString merchantTin;
    QString posNo;
    /// Of an organisation: it makes the receipt a "B2B_RECEIPT".
    std::optional<QString> customerTin;
    std::optional<QString> consumerNo;
    /// The receipt that this one replaces.
    std::optional<QString> inactiveId;
    std::optional<QString> reportMonth;
    QString billIdSuffix;
    PosApiLocation location;
    std::vector<PosApiSubReceipt> receipts;
    std::vector<PosApiPayment> payments;

    QString type() const;
    Tugriks total() const;
    Hundredths vat() const;
    Hundredths cityTax() const;
    QByteArray toJsonText() const;
};

struct PosApiReceiptAnswer {
    QString status;
    QString id;
    QString date;
    QString qrData;
    QString lottery;
    QString message;
    /// Of the bill that it answers; empty: not said.
    QString billIdSuffix;

    static PosApiReceiptAnswer fromJson(const Json& answer);
    bool isSuccess() const { return status == QStringLiteral("SUCCESS"); }
};
/// 33 digits.
bool isPosApiReceiptId(const QString& text);

struct PosApiMerchant {
    QString tin;
    QString name;
    std::optional<bool> vatPayer;
    bool operator==(const PosApiMerchant&) const = default;
};
struct PosApiInfo {
    QString operatorName;
    QString operatorTin;
    QString posNo;
    QString version;
    QString workDirectory;
    std::optional<qint64> posId;
    std::optional<Instant> lastSentAt;
    std::optional<qint64> lotteriesLeft;
    std::vector<PosApiMerchant> merchants;
    bool operator==(const PosApiInfo&) const = default;

    static PosApiInfo fromJson(const Json& info);
    bool isRegistered() const { return !operatorTin.isEmpty() && posId; }
    const PosApiMerchant* merchantByTin(const QString& tin) const;
};

}  // namespace zeq
