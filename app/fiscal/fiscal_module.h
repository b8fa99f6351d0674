#pragma once

#include "app/checkout/e_receipt.h"
#include "app/fiscal/filings.h"
#include "app/fiscal/pos_api_client.h"
#include "app/fiscal/receipt_builder.h"
#include "app/server/module_api.h"

namespace zeq {

/// What a filed receipt shows on paper.
struct FiledReceipt {
    QString merchantName;
    QString merchantTin;
    QString receiptId;
    QString date;
    QString qrData;
    QString lottery;
    PosApiReceipt receipt;
    std::optional<ReceiptBuyer> buyer;
};
/// The receipt that this run of the program filed under the key; none: another run did, or nobody.
struct FiledReceiptQuery : HostQuery<std::optional<FiledReceipt>> {
    QString key;
};
struct FiscalFilingsQuery : HostQuery<const Live<std::vector<FiscalFiling>>&> {};

/// Files the sales of a till with the tax service on this PC, and keeps what became of each.
class FiscalModule {
  public:
    FiscalModule(Database& database, Host& host, ModuleApiClient api, HttpClient& http,
                 QString serviceAddress = QStringLiteral("http://localhost:7080"));

    TillModule module();

    PosApiClient& service() { return service_; }
    Filings& filings() { return filings_; }
    const Live<FiscalTerminalSettings>& settings() const { return settings_; }

    /// Fetches what the server decides of this till, and the codes of barcodes that have none.
    Task<> refresh();

    /// The merchant with what the service knows of it. Throws a PosApiFailure.
    Task<MerchantFiscalSettings> resolveMerchant(MerchantFiscalSettings merchant);

  private:
    using Filed = std::variant<SaleFiling, Refusal>;

    MerchantFiscalSettings merchantOf(const QString& branchId) const;
    ReceiptBuildInput inputFor(const SaleToFile& sale, MerchantFiscalSettings merchant) const;
    Task<Filed> fileSale(FileSaleCommand command);
    Task<Filed> send(SaleToFile sale, ReceiptBuildInput input, PosApiReceipt checked);
    Task<bool> withdraw(WithdrawFilingCommand command);
    Task<> lookUpClassifications();

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    PosApiClient service_;
    Filings filings_;
    Live<FiscalTerminalSettings> settings_;
    Live<CatalogFiscalCodes> codes_;
    Live<std::vector<FiscalFiling>> allFilings_;
    NetworkIdentity network_;
    std::map<QString, FiledReceipt> filed_;
};

}  // namespace zeq
