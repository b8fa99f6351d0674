#pragma once

#include "app/checkout/sale_history.h"
#include "app/database/table_changes.h"
#include "app/fiscal/classification_rows.h"
#include "app/fiscal/corrections.h"
#include "app/fiscal/items_for_sale.h"
#include "app/fiscal/reference_data.h"
#include "app/fiscal/return_filing.h"
#include "app/fiscal/service_health.h"

namespace zeq {

/// The receipt of the last sale, which this run of the program filed. Whoever starts the next sale empties
/// it.
struct LastFiledSaleQuery : HostQuery<Observable<std::optional<FiledReceipt>>&> {};
/// What the paper of the sale's present receipt shows, code and lottery number included. None: there is no
/// such receipt, or it is of an earlier day.
struct FiledReceiptQuery : HostQuery<std::optional<FiledReceipt>> {
    QString saleId;
};
/// A sale's own filing and its corrections, newest first.
struct FilingsOfSaleQuery : HostQuery<std::vector<FiscalFiling>> {
    QString saleId;
};
/// By a part of the ДДТД, or by the code on the paper while its day lasts; none: too many have it.
struct SalesWithReceiptQuery : HostQuery<std::optional<QStringList>> {
    QString part;
};
/// What digits mean among kept sales: a sale's number, and from eight on its e-receipt, too. None: too many
/// have it.
std::optional<SaleMatch> saleMatchOf(const Host& host, const QString& digits);
/// Those whose e-receipt may be refused, unanswered or void.
struct SalesWithTroubleQuery : HostQuery<QStringList> {};
/// Those whose answer never came, newest first. While they can't be read, nothing may be filed.
struct UnansweredFilingsQuery : HostQuery<const Live<std::vector<FiscalFiling>>&> {};
/// What became of a correction after its page had gone, with whoever asked, or the whole program.
struct UntoldCorrection {
    LocalReceipt sale;
    QString text;
    /// The new receipt counts, and may be on no paper.
    bool isFiled = false;
    bool operator==(const UntoldCorrection&) const = default;
};
/// Whoever tells them empties it.
struct UntoldCorrectionsState : HostQuery<Observable<std::vector<UntoldCorrection>>&> {};
/// The sales whose receipts somebody has corrected since then.
struct CorrectedSalesQuery : HostQuery<QStringList> {
    Instant since;
};
/// Tells that something was filed or answered.
struct FilingChangesQuery : HostQuery<const TableChanges&> {};
/// Somebody has looked at the service's own page for what never got an answer. What was registered there
/// without a sale that knows of it has been annulled there.
struct SettleFilingChange : HostChange<> {
    QString key;
    bool isRegistered = false;
};
struct FilingSettledEvent : HostEvent {};
/// The tax office has annulled an organisation's receipt: only it can.
struct NoteAnnulledReceiptChange : HostChange<> {
    QString saleId;
};
/// Who files the receipts of this till's branch; none: the till doesn't file.
struct CurrentMerchantSettingsQuery : HostQuery<std::optional<MerchantFiscalSettings>> {};
/// Tells that somebody may have changed who files, and where.
struct MerchantChangesQuery : HostQuery<const TableChanges&> {};
struct FiscalServiceStatusQuery : HostQuery<ServiceStatus&> {};
struct FiscalReferenceDataQuery : HostQuery<FiscalReferenceData&> {};

/// Files the sales of a till with the tax service on this PC, and keeps what became of each.
class FiscalModule {
  public:
    FiscalModule(Database& database, Host& host, ModuleApiClient api, HttpClient& http,
                 const TaxServicePlace& place);

    TillModule module();

    PosApiClient& service() { return service_; }
    Filings& filings() { return filings_; }
    const Live<FiscalTerminalSettings>& settings() const { return settings_; }

    /// Fetches what the server decides of this till, and the codes of barcodes that have none.
    Task<> refresh();

  private:
    using Filed = std::variant<SaleFiling, Refusal>;

    MerchantFiscalSettings merchantOf(const QString& branchId) const;
    std::optional<MerchantFiscalSettings> currentMerchant() const;
    Task<Filed> fileSale(FileSaleCommand command);
    /// Left there for the same organisation this month.
    std::optional<QString> receiptToReplace(const SaleToFile& sale) const;
    Task<bool> withdraw(WithdrawFilingCommand command);
    /// The service has registered a receipt after all that nobody waits for any more.
    Task<> endLate(QString key, PosApiReceiptAnswer answer);
    /// The service's state changes with each receipt.
    template <class T>
    Task<T> refreshedAfter(Task<T> task) {
        T outcome = co_await std::move(task);
        status_.refresh();
        co_return outcome;
    }
    std::optional<FiledReceipt> filedReceipt(const QString& saleId) const;
    Task<> forgetPapers();
    Task<ClassificationRows> readClassifications();
    Task<> lookUpClassifications();
    Task<std::vector<QString>> barcodesToLookUp(size_t most);

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    PosApiClient service_;
    Filings filings_;
    ReceiptFiler filer_;
    /// Of what changes filed receipts.
    Turns changes_;
    Corrections corrections_;
    Live<FiscalTerminalSettings> settings_;
    Live<std::vector<FiscalFiling>> unanswered_;
    TableChanges filingChanges_;
    TableChanges merchantChanges_;
    TableChanges classificationChanges_;
    Live<ItemsForSale> itemsForSale_;
    Observable<std::optional<FiledReceipt>> lastSale_;
    Observable<std::vector<UntoldCorrection>> untoldCorrections_;
    ReturnFiling returns_;
    FiscalReferenceData reference_;
    ServiceStatus status_;
    /// When the last search for barcodes without a code found none, and of which catalogue.
    std::pair<quint64, QDate> lookedUp_;
    Flows flows_;
};

}  // namespace zeq
