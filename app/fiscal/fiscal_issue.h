#pragma once

#include <QSet>
#include <QString>
#include <optional>
#include <vector>

#include "app/catalog/tax.h"
#include "app/fiscal/merchant.h"
#include "app/fiscal/pos_api_receipt.h"

namespace zeq {

/// Why the tax service would refuse a receipt, before it is asked.
enum class FiscalIssue {
    noLocation,
    locationOutsideMongolia,
    noTaxType,
    itemGone,
    noClassificationCode,
    noTaxProductCode,
    taxProductCodeNotOfficial,
    notVatPayer,
    soldWithVat,  // of a sale from before: its taxes stay
    vatRateNotTen,
    cityTaxOnNotVat,
    otherRatedTax,
    backfillNotAllowed,
    noExciseStamp,
    barcodeTooLong,
    empty,
    placeholderBuyer,
    consumerNoShape,
    paymentsShort,
    amendmentPaymentsMismatch,
};

struct FiscalProblem {
    FiscalIssue issue;
    /// The product, payment method or number that it is about.
    QString detail;
    bool operator==(const FiscalProblem&) const = default;
};
/// The sentence for the cashier.
QString ereceiptProblemText(const FiscalProblem& problem);

/// What a line's taxes mean for its receipt.
struct LineTaxProfile {
    std::optional<PosApiTaxType> type;
    BasisPoints vat;
    BasisPoints city;
    BasisPoints other;
    bool operator==(const LineTaxProfile&) const = default;
};
LineTaxProfile lineTaxProfile(const Product& product, const std::vector<TaxCategory>& taxes);

/// What speaks against a line; none: nothing. Products without taxes are never filed, and nothing speaks
/// against them. `official`: the tax service's list of tax product codes; none: it isn't loaded.
std::optional<FiscalProblem> fiscalLineIssue(const Product& product, const CatalogFiscalCodes& codes,
                                             const std::optional<QSet<QString>>& official,
                                             const LineTaxProfile& profile, std::optional<bool> vatPayer);

/// Its first barcode, else its SKU, else its id.
QString itemBarcode(const Product& product);
PosApiBarcodeType barcodeTypeOf(const QString& barcode);

/// Numbers that stand for "nobody in particular".
bool isPlaceholderTaxpayerNumber(const QString& text);
bool isConsumerNumber(const QString& text);

/// Excise stamps by their form, each once: the service refuses all others.
QStringList usableStamps(const QStringList& scanned);

/// What a branch's settings lack for filing, as a sentence; none: nothing.
std::optional<QString> missingMerchantText(const MerchantFiscalSettings& settings);

}  // namespace zeq
