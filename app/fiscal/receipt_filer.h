#pragma once

#include "app/fiscal/filings.h"
#include "app/fiscal/pos_api_client.h"
#include "app/fiscal/receipt_builder.h"

namespace zeq {

/// What the sale and the server keep of it.
SaleFiling saleFilingOf(const FiledReceipt& filed, const QString& saleId);

/// Its number begins with who filed it: the taxpayer in 12 digits, the branch in 3.
bool isFiledBy(const QString& receiptId, const QString& merchantTin);

/// A receipt to file.
struct FilingRequest {
    QString key;
    /// Of a correction.
    QString originSaleId = {};
    QString branchId;
    std::vector<FiledLine> lines;
    std::vector<PaymentTender> tenders;
    std::optional<ReceiptBuyer> buyer;
    StampCodes stamps = {};
    std::optional<QString> replacedReceiptId = {};
    std::optional<QString> reportMonth = {};
    bool requiresStamps = true;
};

/// Builds receipts, has the tax service register them, and notes what became of each. That one is accepted is
/// for its caller to note, together with what it is kept for.
class ReceiptFiler {
  public:
    /// The service has registered what counted as unanswered, or as not registered.
    using Late = std::function<void(const QString& key, const PosApiReceiptAnswer& answer)>;
    ReceiptFiler(Database& database, const Host& host, PosApiClient& service, Filings& filings, Late late)
        : database_(database), host_(host), service_(service), filings_(filings), late_(std::move(late)) {}

    /// Or the sentence that tells why not.
    Task<std::variant<FiledReceipt, Refusal>> file(FilingRequest request);

    /// The merchant with what the service knows of it. Throws a PosApiFailure.
    Task<MerchantFiscalSettings> resolveMerchant(MerchantFiscalSettings merchant,
                                                 std::optional<QString> replacedReceiptId = {});

  private:
    Task<> findNetwork();
    ReceiptBuildInput inputFor(const FilingRequest& request, MerchantFiscalSettings merchant) const;
    Task<std::variant<FiledReceipt, Refusal>> send(FilingRequest request, MerchantFiscalSettings merchant,
                                                   PosApiReceipt receipt, CatalogFiscalCodes codes);
    void settle(const QString& key, const PosApiFailure& failure, const QString& reason);
    void settleLate(const QString& key, const std::variant<PosApiReceiptAnswer, PosApiFailure>& answer);

    Database& database_;
    const Host& host_;
    PosApiClient& service_;
    Filings& filings_;
    Late late_;
    NetworkIdentity network_;
};

}  // namespace zeq
