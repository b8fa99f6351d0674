#include "app/fiscal/fiscal_module.h"

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/core/machine_facts.h"
#include "app/core/text.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

using Kind = PosApiFailureKind;

SaleFiling filingOf(const SaleToFile& sale, const PosApiReceipt& receipt, const PosApiReceiptAnswer& answer) {
    SaleFiling filing;
    filing.saleId = sale.saleId;
    filing.receiptType = receipt.type();
    filing.receiptId = answer.id;
    filing.dateText = answer.date;
    filing.date = parseUtc8DateTime(answer.date).value_or(now());
    filing.total = receipt.total();
    filing.vat = receipt.vat();
    filing.cityTax = receipt.cityTax();
    for (const auto& part : receipt.receipts) {
        filing.taxTypes.push_back({wireText(part.taxType), part.total, part.vat, part.cityTax});
    }
    filing.buyerTaxpayerNumber = receipt.customerTin;
    return filing;
}

}  // namespace

FiscalModule::FiscalModule(Database& database, Host& host, ModuleApiClient api, HttpClient& http,
                           const TaxServicePlace& place)
    : database_(database),
      host_(host),
      api_(std::move(api)),
      service_(http, place.address, place.limits),
      filings_(database),
      settings_(database, loadFiscalTerminalSettings),
      codes_(database, readCatalogFiscalCodes),
      classifications_(database, readClassificationRows),
      allFilings_(database, [this](Database&) { return filings_.all(); }),
      reference_(api_),
      status_(
          service_,
          [this] {
              const auto merchant = currentMerchant();
              return merchant ? merchant->merchantTin : QString();
          },
          place.authorityHosts) {}

TillModule FiscalModule::module() {
    TillModule module{u"fiscal"_s};
    module.roots = {u"/v1/fiscal"_s, u"/v1/fiscal-terminal"_s, u"/v1/ebarimt"_s, u"/v1/ebarimt-terminal"_s};
    module.handlers = {
        carriesOut<FileSaleCommand>([this](FileSaleCommand command) { return fileSale(std::move(command)); }),
        carriesOut<WithdrawFilingCommand>(
            [this](WithdrawFilingCommand command) { return withdraw(std::move(command)); }),
        writes<AcceptFilingChange>([this](const AcceptFilingChange& change) {
            filings_.accept(change.filing.saleId, change.filing.receiptId, change.filing.dateText, now());
        }),
        writes<MarkFilingCheckedChange>([this](const MarkFilingCheckedChange& change) {
            filings_.markChecked(change.key, u"checked by a person"_s, now());
        }),
        answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return settings_; }),
        answers<CatalogFiscalCodesQuery>([this](auto&) -> auto& { return codes_; }),
        answers<MerchantSettingsQuery>([this](auto& query) { return merchantOf(query.branchId); }),
        answers<ClassificationRowsQuery>([this](auto&) -> auto& { return classifications_; }),
        answers<FiscalFilingsQuery>([this](auto&) -> auto& { return allFilings_; }),
        answers<CurrentMerchantSettingsQuery>([this](auto&) { return currentMerchant(); }),
        answers<LastFiledSaleQuery>([this](auto&) -> auto& { return lastSale_; }),
        answers<LastFiledReturnQuery>([this](auto&) -> auto& { return lastReturn_; }),
        answers<FiscalServiceStatusQuery>([this](auto&) -> auto& { return status_; }),
        answers<FiscalReferenceDataQuery>([this](auto&) -> auto& { return reference_; }),
        hears<PullEnded>([this](PullEnded) { return refresh(); }),
    };
    return module;
}

MerchantFiscalSettings FiscalModule::merchantOf(const QString& branchId) const {
    return merchantSettingsByBranch(database_, *settings_).value(branchId);
}

std::optional<MerchantFiscalSettings> FiscalModule::currentMerchant() const {
    const QString branch = host_.answer(CurrentBranchQuery{})->id;
    if (!settings_->tillFiles() || branch.isEmpty()) return {};
    return merchantOf(branch);
}

ReceiptBuildInput FiscalModule::inputFor(const SaleToFile& sale, MerchantFiscalSettings merchant) const {
    ReceiptBuildInput input;
    input.lines = sale.lines;
    input.tenders = sale.tenders;
    input.buyer = sale.buyer;
    input.stamps = sale.stamps;
    input.merchant = std::move(merchant);
    input.network = network_;
    input.codes = *codes_;
    input.taxes = *host_.answer(TaxCategoriesQuery{});
    return input;
}

Task<MerchantFiscalSettings> FiscalModule::resolveMerchant(MerchantFiscalSettings merchant) {
    const PosApiInfo info = co_await service_.info();
    const PosApiMerchant* known = info.merchantByTin(merchant.merchantTin);
    if (!known) throw PosApiFailure(Kind::merchantNotRegistered, merchant.merchantTin);
    if (merchant.posNo.isEmpty()) merchant.posNo = info.posNo;
    if (merchant.posNo.isEmpty()) throw PosApiFailure(Kind::notActivated);
    if (merchant.merchantName.isEmpty()) merchant.merchantName = known->name;
    if (known->vatPayer) merchant.vatPayer = known->vatPayer;
    co_return merchant;
}

// Nothing is recorded before the receipt has passed its own check and the service has shown that it works.
Task<FiscalModule::Filed> FiscalModule::fileSale(FileSaleCommand command) {
    const SaleToFile sale = std::move(command.sale);
    MerchantFiscalSettings merchant = merchantOf(sale.branchId);
    if (const auto missing = missingMerchantText(merchant)) co_return Refusal{*missing};
    // The sale may be the one that stands there already: somebody has to look first.
    if (const auto unanswered = unansweredSaleFilings(*allFilings_); !unanswered.empty())
        co_return Refusal{unansweredReceiptsText(int(unanswered.size()))};
    if (network_.ipAddress.isEmpty()) {
        network_.ipAddress = readLocalAddress();
        network_.macAddress = co_await readMacAddress();
    }
    QString refusal;
    try {
        merchant = co_await resolveMerchant(merchant);
    } catch (const PosApiFailure& failure) {
        refusal = fiscalFailureText(failure);
    }
    if (!refusal.isEmpty()) co_return Refusal{refusal};
    ReceiptBuildInput input = inputFor(sale, std::move(merchant));
    auto checked = buildPosApiReceipt(input, {});
    if (const auto* problem = std::get_if<FiscalProblem>(&checked))
        co_return Refusal{ereceiptProblemText(*problem)};
    co_return co_await send(sale, std::move(input), std::get<PosApiReceipt>(std::move(checked)));
}

Task<FiscalModule::Filed> FiscalModule::send(SaleToFile sale, ReceiptBuildInput input,
                                             PosApiReceipt checked) {
    checked.billIdSuffix = filings_.begin({sale.saleId, {}, FilingKind::sale, checked, sale.buyer}, now());
    // The service may have it from here on: every way out says what became of it.
    std::optional<PosApiFailure> failed;
    QString reason;
    try {
        const QByteArray document = checked.toJsonText();
        const PosApiReceiptAnswer answer = co_await service_.file(document);
        lastSale_.set(FiledReceipt{sale.saleId, input.merchant.merchantName, input.merchant.merchantTin,
                                   answer.id, answer.date, answer.qrData, answer.lottery, checked,
                                   sale.buyer});
        status_.refresh();
        co_return filingOf(sale, checked, answer);
    } catch (const PosApiFailure& failure) {
        failed = failure;
        reason = failure.text();
    } catch (...) {
        failed = PosApiFailure(Kind::noAnswer);
        reason = typeNameOf(std::current_exception());
    }
    switch (failed->reason()) {
        case Kind::notRunning:
            filings_.refuse(sale.saleId, u"not running"_s, now());
            break;
        case Kind::notActivated:
            filings_.refuse(sale.saleId, u"not activated"_s, now());
            break;
        case Kind::rejected:
            filings_.refuse(sale.saleId, reason, now());
            break;
        default:
            filings_.loseSight(sale.saleId, reason.isEmpty() ? u"PosApiNoAnswer"_s : reason, now());
    }
    co_return Refusal{fiscalFailureText(*failed)};
}

Task<bool> FiscalModule::withdraw(WithdrawFilingCommand command) {
    const SaleFiling filing = std::move(command.filing);
    const QString reason = command.reason;
    bool isGone = false;
    try {
        co_await service_.withdraw(filing.receiptId, filing.dateText);
        isGone = true;
    } catch (...) {
        reportFailure(std::current_exception(), u"withdraw a receipt"_s);
    }
    lastSale_.set({});
    if (isGone) {
        filings_.refuse(filing.saleId, reason, now());
        co_return true;
    }
    // It stands at the service without a sale: somebody has to look, with its id at hand.
    database_.transaction([&] {
        filings_.loseSight(filing.saleId, reason, now());
        database_.run("UPDATE fiscal_filings SET ddtd = ?, filed_at = ? WHERE sale_id = ?", filing.receiptId,
                      filing.dateText, filing.saleId);
    });
    co_return false;
}

// Quiet: what fails is asked again after the next pull.
Task<> FiscalModule::refresh() {
    try {
        const Json answer = co_await api_.get(u"/v1/fiscal-terminal/settings"_s);
        saveFiscalTerminalSettings(database_, answer, now());
        if (settings_->tillFiles()) co_await lookUpClassifications();
    } catch (const Failure&) {
    }
}

Task<> FiscalModule::lookUpClassifications() {
    static const QRegularExpression form(u"[0-9]{7}"_s);
    constexpr int perCall = 200, mostCalls = 5;
    for (int call = 0; call < mostCalls; ++call) {
        // Barcodes of products without a code of their own, not asked for within a week.
        Rows rows = database_.query(
            "SELECT DISTINCT trim(b.code) FROM mirror_barcodes b JOIN mirror_products p ON p.id = "
            "b.product_id "
            "LEFT JOIN fiscal_barcode_codes c ON c.barcode = trim(b.code) "
            "WHERE trim(COALESCE(p.classification_code, '')) = '' AND length(trim(b.code)) BETWEEN 1 AND 48 "
            "AND (c.barcode IS NULL OR c.checked_at <= ?) LIMIT ?",
            now() - 7 * 24h, perCall);
        std::vector<QString> barcodes;
        while (rows.next())
            barcodes.push_back(rows.get<QString>(0));
        if (barcodes.empty()) co_return;
        Json question;
        question["barcodes"] = barcodes;
        const Json answer = co_await api_.post(u"/v1/fiscal-terminal/barcode-classifications"_s, question);
        QHash<QString, QString> codes;
        for (const Fields& entry : Fields(answer, {}, Fields::lenient).optionalObjects("classifications")) {
            const QString code = entry.optionalText("classification_code").value_or(QString());
            if (matchesWhole(form, code))
                codes.insert(entry.optionalText("barcode").value_or(QString()), code);
        }
        database_.transaction([&] {
            for (const QString& barcode : barcodes) {
                const auto code = codes.constFind(barcode);
                database_.put(FiscalBarcodeCodeRow{
                    barcode, code == codes.constEnd() ? std::nullopt : std::optional(*code), now()});
            }
        });
    }
}

}  // namespace zeq
