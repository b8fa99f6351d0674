/*
 * Files a receipt with the tax service and keeps the record of the filing in step with what became
 * of it. file gathers the merchant's settings, the network identity and the catalogue's codes, and
 * has the receipt built. send then records the filing, hands the document to the service and marks
 * the record as answered, refused or lost from sight. An answer can also come through the callback
 * given to the service, which does its own recording. network_ is kept from one filing to the
 * next.
 */
#include "app/fiscal/receipt_filer.h"

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/core/machine_facts.h"
#include "app/database/preview_tables.h"

namespace zeq {

using Kind = PosApiFailureKind;

SaleFiling saleFilingOf(const FiledReceipt& filed, const QString& saleId) {
    const PosApiReceipt& receipt = filed.receipt;
    SaleFiling filing;
    filing.saleId = saleId;
    filing.receiptType = receipt.type();
    filing.receiptId = filed.receiptId;
    filing.dateText = filed.date;
    // The service's own text is kept beside the parsed moment. If it can't be read, the current
    // time stands in.
    filing.date = parseUtc8DateTime(filed.date).value_or(now());
    filing.total = receipt.total();
    filing.vat = receipt.vat();
    filing.cityTax = receipt.cityTax();
    for (const auto& part : receipt.receipts)
        filing.taxTypes.push_back({wireText(part.taxType), part.total, part.vat, part.cityTax});
    filing.buyerTaxpayerNumber = receipt.customerTin;
    return filing;
}

ReceiptBuildInput ReceiptFiler::inputFor(const FilingRequest& request,
                                         MerchantFiscalSettings merchant) const {
    ReceiptBuildInput input;
    input.lines = request.lines;
    input.tenders = request.tenders;
    input.buyer = request.buyer;
    input.stamps = request.stamps;
    input.merchant = std::move(merchant);
    input.network = network_;
    // The products of all lines go into one query, so the host is asked once.
    CatalogFiscalCodesQuery codes;
    for (const FiledLine& filed : request.lines)
        codes.add(filed.line.product);
    input.codes = host_.answer(codes);
    input.taxes = *host_.answer(TaxCategoriesQuery{});
    input.replacedReceiptId = request.replacedReceiptId;
    input.reportMonth = request.reportMonth;
    input.requiresStamps = request.requiresStamps;
    return input;
}

// A receipt's id begins with the filer's number, padded with zeros to twelve digits: 1234567 is
// looked for as "000001234567". A longer number is cut to its first twelve.
bool isFiledBy(const QString& receiptId, const QString& merchantTin) {
    return receiptId.startsWith(merchantTin.left(12).rightJustified(12, u'0'));
}

/// A receipt gives way only to one of the same company, which the branch may have left since.
static void keepFilerOf(const QString& receiptId, const PosApiInfo& info, MerchantFiscalSettings& merchant) {
    const auto isOf = [&](const QString& tin) { return isFiledBy(receiptId, tin); };
    if (isOf(merchant.merchantTin)) return;
    const auto filer = std::ranges::find_if(info.merchants, isOf, &PosApiMerchant::tin);
    // If no registered merchant fits, the settings stay as they are and the receipt is filed under
    // the branch's own number.
    if (filer == info.merchants.end()) return;
    merchant.merchantTin = filer->tin;
    // The three digits after the filer's twelve become the branch number, so that it goes with the
    // replaced company number.
    merchant.branchNo = receiptId.mid(12, 3);
}

Task<MerchantFiscalSettings> ReceiptFiler::resolveMerchant(MerchantFiscalSettings merchant,
                                                           std::optional<QString> replacedReceiptId) {
    const PosApiInfo info = co_await service_.info();
    // Must come before the lookup, as it may change the number that is looked up.
    if (replacedReceiptId) keepFilerOf(*replacedReceiptId, info, merchant);
    // Points into info, which has to stay alive as long as known is used.
    const PosApiMerchant* known = info.merchantByTin(merchant.merchantTin);
    if (!known) throw PosApiFailure(Kind::merchantNotRegistered, merchant.merchantTin);
    // The branch's own number wins, and the service's fills a gap. With neither, the service
    // counts as not activated.
    if (merchant.posNo.isEmpty()) merchant.posNo = info.posNo;
    if (merchant.posNo.isEmpty()) throw PosApiFailure(Kind::notActivated);
    if (merchant.merchantName.isEmpty()) merchant.merchantName = known->name;
    // What the service says about VAT overrides the settings, but only if it says anything.
    if (known->vatPayer) merchant.vatPayer = known->vatPayer;
    co_return merchant;
}

Task<> ReceiptFiler::findNetwork() {
    // A preview's receipts reach nobody, and tell nothing of this PC.
    if (hasPreviewTables(database_)) {
        network_ = {u"192.168.1.20"_s, u"00:00:00:00:00:00"_s};
        co_return;
    }
    // The service runs on this PC: without a network the last address does, or the PC's own.
    QString address = readLocalAddress();
    if (address.isEmpty()) address = network_.ipAddress.isEmpty() ? u"127.0.0.1"_s : network_.ipAddress;
    // With an unchanged address the MAC address read earlier is kept, and isn't read again.
    if (address == network_.ipAddress) co_return;
    network_.ipAddress = address;
    network_.macAddress = co_await readMacAddress();
}

// Nothing is recorded before the receipt has passed its own check and the service has shown that it works.
Task<std::variant<FiledReceipt, Refusal>> ReceiptFiler::file(FilingRequest request) {
    MerchantFiscalSettings merchant = host_.answer(MerchantSettingsQuery{{}, request.branchId});
    if (const auto missing = missingMerchantText(merchant)) co_return Refusal{*missing};
    co_await findNetwork();
    QString refusal;
    // Only a PosApiFailure becomes a refusal here. Other exceptions aren't caught.
    try {
        merchant = co_await resolveMerchant(merchant, request.replacedReceiptId);
    } catch (const PosApiFailure& failure) {
        refusal = fiscalFailureText(failure);
    }
    if (!refusal.isEmpty()) co_return Refusal{refusal};
    ReceiptBuildInput input = inputFor(request, merchant);
    // Built with an empty suffix, as a check: the real one comes from filings_.begin in send.
    auto checked = buildPosApiReceipt(input, {});
    if (auto* problem = std::get_if<FiscalProblem>(&checked)) {
        // Other taxes in the catalogue don't change what was sold.
        if (problem->issue == FiscalIssue::notVatPayer && !request.originSaleId.isEmpty())
            problem->issue = FiscalIssue::soldWithVat;
        co_return Refusal{ereceiptProblemText(*problem)};
    }
    co_return co_await send(std::move(request), std::move(merchant),
                            std::get<PosApiReceipt>(std::move(checked)), std::move(input.codes));
}

Task<std::variant<FiledReceipt, Refusal>> ReceiptFiler::send(FilingRequest request,
                                                             MerchantFiscalSettings merchant,
                                                             PosApiReceipt receipt,
                                                             CatalogFiscalCodes codes) {
    // Both are needed: a replaced receipt without an origin sale is recorded as a sale.
    const bool isCorrection = request.replacedReceiptId && !request.originSaleId.isEmpty();
    const FilingKind kind = isCorrection ? FilingKind::amendment : FilingKind::sale;
    const NewFiling filing{request.key, request.originSaleId, kind, receipt, request.buyer, std::move(codes)};
    // Has to come before the receipt is copied into filedBy and written as JSON, so that both
    // carry the suffix.
    receipt.billIdSuffix = filings_.begin(filing, now());
    // What belongs on the paper, however late the answer comes.
    const auto filedBy = [prepared =
                              FiledReceipt{.key = request.key,
                                           .merchantName = merchant.merchantName,
                                           .merchantTin = merchant.merchantTin,
                                           .receipt = receipt,
                                           .buyer = request.buyer}](const PosApiReceiptAnswer& answer) {
        // Works on a copy, because filedBy may be called both here and from the callback.
        FiledReceipt filed = prepared;
        filed.receiptId = answer.id;
        // Whoever replaces or deletes it needs its date.
        filed.date = answer.date.isEmpty() ? toUtc8DateTimeText(now()) : answer.date;
        filed.qrData = answer.qrData;
        filed.lottery = answer.lottery;
        return filed;
    };
    // The service may have it from here on: every way out says what became of it.
    std::optional<PosApiFailure> failed;
    QString reason;
    try {
        const QByteArray document = receipt.toJsonText();
        const PosApiReceiptAnswer answer =
            co_await service_.file(document, [this, key = request.key, filedBy](const auto& answer) {
                // The callback holds its own copies of the key and of filedBy, so it needs nothing
                // from this coroutine's frame, but the filer itself must still be alive. The
                // answer is recorded before settleLate passes it on.
                if (const auto* filed = std::get_if<PosApiReceiptAnswer>(&answer))
                    filings_.answered(filedBy(*filed));
                settleLate(key, answer);
            });
        // An answer that names another bill says nothing about this one, so it is treated as no
        // answer and never recorded as this receipt's. An answer without a suffix is accepted.
        if (!answer.billIdSuffix.isEmpty() && answer.billIdSuffix != receipt.billIdSuffix)
            throw PosApiFailure(Kind::noAnswer, u"the answer is bill %1's"_s.arg(answer.billIdSuffix));
        FiledReceipt filed = filedBy(answer);
        filings_.answered(filed);
        co_return filed;
    } catch (const PosApiFailure& failure) {
        failed = failure;
        reason = failure.text();
    } catch (...) {
        // An unknown exception doesn't show that the service has nothing, so it counts as no
        // answer and not as a refusal.
        failed = PosApiFailure(Kind::noAnswer);
        reason = typeNameOf(std::current_exception());
    }
    settle(request.key, *failed, reason);
    co_return Refusal{fiscalFailureText(*failed)};
}

// Decides between refused and unknown. A service that isn't running or activated, or that rejected
// the receipt, ends the filing as refused, and a rejection keeps the failure's own text. Any other
// failure leaves open whether the receipt was filed, so the record is only lost from sight. A new
// failure kind lands there too unless it gets a case.
void ReceiptFiler::settle(const QString& key, const PosApiFailure& failure, const QString& reason) {
    switch (failure.reason()) {
        case Kind::notRunning:
        case Kind::notActivated:
            return filings_.refuse(key, fiscalFailureText(failure), now());
        case Kind::rejected:
            return filings_.refuse(key, reason, now());
        default:
            // The record gets a reason even when the failure carried no text.
            filings_.loseSight(key, reason.isEmpty() ? u"PosApiNoAnswer"_s : reason, now());
    }
}

// A late receipt goes to late_, and its record was already written by the callback. A late failure
// changes only the record, and late_ isn't called.
void ReceiptFiler::settleLate(const QString& key,
                              const std::variant<PosApiReceiptAnswer, PosApiFailure>& answer) {
    if (const auto* filed = std::get_if<PosApiReceiptAnswer>(&answer)) return late_(key, *filed);
    filings_.settleSeen(key, false, now());
}

}  // namespace zeq
