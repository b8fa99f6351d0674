/*
 * Joins the till's tax receipt work into one module and connects it to the host. module() leads
 * commands, changes, queries and events to the methods here or to the parts that file, correct and
 * return; `filings_` is the record they share. A sale goes through fileSale to `filer_`, and an
 * answer that comes too late returns through a callback to endLate, which withdraws the receipt or
 * notes it as left behind. After each pull, refresh() fetches the settings and then looks up
 * classification codes for barcodes that lack one.
 */
#include "app/fiscal/fiscal_module.h"

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/catalog/new_item_tax.h"
#include "app/checkout/checkout_texts.h"
#include "app/checkout/sale_returns.h"
#include "app/core/slices.h"
#include "app/core/text.h"
#include "app/database/read_beside.h"
#include "app/fiscal/filing_checks.h"
#include "app/sale/business_day.h"
#include "app/sync/sync_messages.h"

namespace zeq {

// Several parts hold references to others or callbacks that capture `this`, so the module has to
// stay at its address for as long as they live.
FiscalModule::FiscalModule(Database& database, Host& host, ModuleApiClient api, HttpClient& http,
                           const TaxServicePlace& place)
    : database_(database),
      host_(host),
      api_(std::move(api)),
      service_(http, place.address, place.limits),
      filings_(database),
      filer_(database, host, service_, filings_,
             [this](const QString& key, const PosApiReceiptAnswer& answer) {
                 // The callback can't wait, so endLate runs as a flow of its own. It takes key and
                 // answer by value, because the references given here may be gone before it ends.
                 flows_.start(endLate(key, answer), u"end a late receipt"_s);
             }),
      corrections_(database, host, filer_, filings_, changes_),
      settings_(database, loadFiscalTerminalSettings),
      unanswered_(database, [this](Database&) { return filings_.unanswered(); }),
      filingChanges_(database, tableSet("fiscal_filings")),
      merchantChanges_(database, tableSet("mirror_branches")),
      classificationChanges_(database, tableSet("mirror_products") | tableSet("mirror_barcodes") |
                                           tableSet("mirror_product_categories") |
                                           tableSet("fiscal_barcode_codes")),
      itemsForSale_(
          database,
          [this](Database& from) { return readItemsForSale(from, *host_.answer(CatalogProductsQuery{})); }),
      returns_(database, host, filer_, service_, filings_, changes_),
      reference_(api_),
      status_(
          service_,
          [this] {
              // Asked again at each call instead of being stored, since branch and settings can
              // change while the till runs. Empty when this till doesn't file.
              const auto merchant = currentMerchant();
              return merchant ? merchant->merchantTin : QString();
          },
          place) {}

// Handlers that return `auto&` hand out the module's own member, which goes on changing; the
// others work out their answer for each question.
TillModule FiscalModule::module() {
    TillModule module{u"fiscal"_s};
    module.roots = {u"/v1/fiscal"_s, u"/v1/fiscal-terminal"_s, u"/v1/ebarimt"_s, u"/v1/ebarimt-terminal"_s};
    module.handlers = {
        carriesOut<FileSaleCommand>([this](FileSaleCommand command) { return fileSale(std::move(command)); }),
        carriesOut<WithdrawFilingCommand>(
            [this](WithdrawFilingCommand command) { return withdraw(std::move(command)); }),
        carriesOut<CorrectReceiptCommand>([this](CorrectReceiptCommand command) {
            return refreshedAfter(corrections_.carryOut(std::move(command)));
        }),
        carriesOut<FileReturnCommand>(
            [this](FileReturnCommand command) { return refreshedAfter(returns_.file(std::move(command))); }),
        writes<AcceptFilingChange>([this](const AcceptFilingChange& change) {
            filings_.accept(change.filing.saleId, change.filing.receiptId, change.filing.dateText, now());
        }),
        writes<SettleFilingChange>([this](const SettleFilingChange& change) {
            // The event comes after the write, so whoever hears it and reads the filings finds the
            // new state.
            filings_.settleSeen(change.key, change.isRegistered, now());
            host_.publish(FilingSettledEvent{});
        }),
        writes<NoteAnnulledReceiptChange>(
            [this](const NoteAnnulledReceiptChange& change) { corrections_.noteAnnulled(change.saleId); }),
        answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return settings_; }),
        answers<CatalogFiscalCodesQuery>(
            [this](auto& query) { return readCatalogFiscalCodes(database_, query); }),
        answers<MerchantSettingsQuery>([this](auto& query) { return merchantOf(query.branchId); }),
        carriesOut<ReadClassificationRowsCommand>(
            [this](ReadClassificationRowsCommand) { return readClassifications(); }),
        answers<ClassificationChangesQuery>([this](auto&) -> auto& { return classificationChanges_; }),
        answers<ItemClassificationQuery>(
            [this](auto& item) { return readItemClassification(database_, item); }),
        answers<FiledReceiptQuery>([this](auto& query) { return filedReceipt(query.saleId); }),
        answers<FilingsOfSaleQuery>([this](auto& query) { return filings_.ofSale(query.saleId); }),
        answers<SalesWithReceiptQuery>([this](auto& query) { return filings_.salesWithReceipt(query.part); }),
        answers<SalesWithTroubleQuery>([this](auto&) { return filings_.salesWithTrouble(); }),
        answers<UnansweredFilingsQuery>([this](auto&) -> auto& { return unanswered_; }),
        answers<UntoldCorrectionsState>([this](auto&) -> auto& { return untoldCorrections_; }),
        answers<CorrectedSalesQuery>(
            [this](auto& query) { return filings_.salesCorrectedSince(query.since); }),
        answers<FilingChangesQuery>([this](auto&) -> auto& { return filingChanges_; }),
        answers<MerchantChangesQuery>([this](auto&) -> auto& { return merchantChanges_; }),
        answers<CurrentMerchantSettingsQuery>([this](auto&) { return currentMerchant(); }),
        answers<LastFiledSaleQuery>([this](auto&) -> auto& { return lastSale_; }),
        answers<FiscalServiceStatusQuery>([this](auto&) -> auto& { return status_; }),
        answers<PaysVatQuery>([this](auto&) { return paysVat(host_); }),
        answers<ItemsForSaleQuery>([this](auto&) -> auto& { return itemsForSale_; }),
        answers<FiscalReferenceDataQuery>([this](auto&) -> auto& { return reference_; }),
        hears<PullEnded>([this](PullEnded) { return refresh(); }),
        hears<DayClosedEvent>([this](DayClosedEvent) { return forgetPapers(); }),
    };
    return module;
}

// A branch that isn't among the settings gets default ones with empty fields, not an error.
MerchantFiscalSettings FiscalModule::merchantOf(const QString& branchId) const {
    return merchantSettingsByBranch(database_, *settings_).value(branchId);
}

// None when the till doesn't file or has no branch yet, so callers needn't tell these cases from
// each other.
std::optional<MerchantFiscalSettings> FiscalModule::currentMerchant() const {
    const QString branch = host_.answer(CurrentBranchQuery{})->id;
    if (!settings_->tillFiles() || branch.isEmpty()) return {};
    return merchantOf(branch);
}

// Weighs all filings of the sale and answers only if one is in force. The paper is then looked up
// by that filing's key, which needn't be the sale's id.
std::optional<FiledReceipt> FiscalModule::filedReceipt(const QString& saleId) const {
    const auto filings = filings_.ofSale(saleId);
    const SaleReceipt receipt = saleReceiptOf(filings);
    if (receipt.standing != SaleReceipt::inForce) return {};
    return keptFiledReceipt(database_, receipt.filing->key);
}

// The products are fetched before the reading starts and travel inside the lambda, so the work on
// the second database doesn't have to ask the host.
Task<ClassificationRows> FiscalModule::readClassifications() {
    return readBeside(database_, [products = *host_.answer(CatalogProductsQuery{})](Database& beside) {
        return readClassificationRows(beside, products);
    });
}

Task<> FiscalModule::forgetPapers() {
    // Counts 24 hours back from now, not from the start of the day: a receipt from an hour before
    // closing is kept.
    forgetFiledReceipts(database_, now() - 24h);
    // The till may have gone to another branch with its day.
    co_await refresh();
}

// Looks for a receipt that was left at the service and whose place this sale's can take. It must
// have the same buyer, come from a sale and not a return, be filed by the same merchant, and be no
// month older. The first match wins; a sale without a buyer never replaces one.
std::optional<QString> FiscalModule::receiptToReplace(const SaleToFile& sale) const {
    const QString merchant = merchantOf(sale.branchId).merchantTin;
    for (const FiscalFiling& filing : *unanswered_) {
        const bool isSameBuyer = sale.buyer && filing.row.buyerTin == sale.buyer->taxpayerNumber;
        const bool isOfSale = filing.originSaleId.isEmpty();
        if (isSameBuyer && isOfSale && isLeftThere(filing) && isFiledBy(filing.receiptId, merchant) &&
            monthsBetween(filing.createdAt, now()) == 0)
            return filing.receiptId;
    }
    return {};
}

// Files in at most two attempts under the same key, the sale's id. Refusals go back as text for
// the cashier; only a success sets `lastSale_`.
Task<FiscalModule::Filed> FiscalModule::fileSale(FileSaleCommand command) {
    const SaleToFile sale = std::move(command.sale);
    // The sale may be the one that stands there already: somebody has to look first.
    if (const int unanswered = unansweredFilingsCount(host_))
        co_return Refusal{notSoldText(unansweredReceiptsText(unanswered))};
    FilingRequest request{.key = sale.saleId,
                          .branchId = sale.branchId,
                          .lines = sale.lines,
                          .tenders = sale.tenders,
                          .buyer = sale.buyer,
                          .stamps = sale.stamps,
                          .replacedReceiptId = receiptToReplace(sale)};
    // Copied before the request is moved into the first attempt, as the second one needs it whole.
    FilingRequest plain = request;
    auto outcome = co_await filer_.file(std::move(request));
    // Read after the attempt, so it shows the state this attempt left. Only `refused` permits
    // another try: with `unknown` a receipt may already stand there, and a second would double it.
    const auto refused = filings_.find(sale.saleId);
    // Whatever became of the one that is left there, the organisation gets its receipt.
    if (plain.replacedReceiptId && std::holds_alternative<Refusal>(outcome) && refused &&
        refused->state == FilingState::refused) {
        plain.replacedReceiptId.reset();
        outcome = co_await filer_.file(std::move(plain));
    }
    if (const auto* refusal = std::get_if<Refusal>(&outcome)) {
        // The count was zero when this sale began. If it isn't now, something went unanswered in
        // the meantime, and the cashier also reads how to cancel it there.
        const bool mayStandThere = unansweredFilingsCount(host_) > 0;
        co_return Refusal{
            notSoldText(mayStandThere ? refusal->text + u' ' + cancelThereText() : refusal->text)};
    }
    const FiledReceipt& filed = std::get<FiledReceipt>(outcome);
    lastSale_.set(filed);
    status_.refresh();
    co_return saleFilingOf(filed, sale.saleId);
}

// True when the service has deleted the receipt, false when it still stands there and is only
// noted as left behind. A failed call isn't passed on to the caller: it is reported and treated
// like a receipt that can't be deleted.
Task<bool> FiscalModule::withdraw(WithdrawFilingCommand command) {
    const SaleFiling filing = std::move(command.filing);
    const QString reason = command.reason;
    const auto known = filings_.find(filing.saleId);
    bool isGone = false;
    // `isGone` is set only after the await, so an exception leaves it false. A filing that isn't
    // known here is tried as well, since nothing says it is an organisation's.
    try {
        // An organisation's is never deleted.
        if (!known || known->row.receiptType != u"B2B_RECEIPT") {
            co_await service_.withdraw(filing.receiptId, filing.dateText);
            isGone = true;
        }
    } catch (...) {
        reportFailure(std::current_exception(), u"withdraw a receipt"_s);
    }
    // It may be an earlier one.
    if (*lastSale_ && (*lastSale_)->key == filing.saleId) lastSale_.set({});
    if (isGone) {
        filings_.annul(filing.saleId, reason, now());
        co_return true;
    }
    // Number and date are kept with the filing, so that a later receipt can name this one and
    // replace it.
    filings_.leaveBehind(filing.saleId, filing.receiptId, filing.dateText, reason, now());
    co_return false;
}

// Handles an answer for which the filer no longer waited: the receipt exists at the service
// although the till went on without it. It is withdrawn, left behind for a return to pick up, or
// ignored if the filing has been settled since.
Task<> FiscalModule::endLate(QString key, PosApiReceiptAnswer answer) {
    const Turn turn(changes_);
    // Corrections and returns queue on `changes_` too. The filing is looked up only once the turn
    // has come, because those before may have changed it; the turn is held until this ends.
    co_await turn.came;
    const auto filing = filings_.find(key);
    if (!filing) co_return;
    const bool isOfReturn = filing->kind == FilingKind::amendment && !isCorrection(*filing);
    const bool isOrganisations = filing->row.receiptType == u"B2B_RECEIPT";
    // Somebody has seen it there, where nobody could annul it: by its number the next can take its place.
    const bool isSeen = filing->state == FilingState::checked && isOrganisations && !isOfReturn;
    // A filing that has a receipt number is settled and stays untouched. Without a number,
    // `unknown` and `refused` are open, and `checked` only for an organisation's receipt that
    // isn't of a return.
    const bool isOpen = filing->receiptId.isEmpty() && (filing->state == FilingState::unknown ||
                                                        filing->state == FilingState::refused || isSeen);
    // An answer carrying another suffix than the row doesn't belong to this filing. One without a
    // suffix is accepted.
    if (!isOpen || (!answer.billIdSuffix.isEmpty() && answer.billIdSuffix != filing->row.billIdSuffix))
        co_return;
    // Withdrawing needs a date, so the present time stands in when the answer has none.
    const QString date = answer.date.isEmpty() ? toUtc8DateTimeText(now()) : answer.date;
    const QString reason = u"answered too late"_s;
    // Relies on the keys of a return's filings beginning with the id of its record. As a lambda it
    // reads the database only when the condition below gets that far.
    const auto isUnfinished = [&] {
        return std::ranges::any_of(SaleReturns(database_).unfinished(), [&](const UnfinishedReturn& begun) {
            return key.startsWith(begun.record.id);
        });
    };
    // Whoever made the return goes on with it.
    if (isOfReturn && (filing->state == FilingState::unknown || (isOrganisations && isUnfinished()))) {
        // No withdrawal and no event: the number and date are enough for the return to continue
        // with this receipt.
        filings_.leaveBehind(key, answer.id, date, reason, now());
        co_return;
    }
    // Only a refused filing of an organisation's return that is no longer unfinished gets here.
    // From now on the receipt is noted under the key that partFromReturn gives.
    if (isOfReturn && isOrganisations) key = filings_.partFromReturn(*filing);
    SaleFiling late{.saleId = key, .receiptId = answer.id, .dateText = date};
    co_await withdraw({{}, std::move(late), reason});
    // Published whatever withdraw answered, as the filing has changed in both cases.
    host_.publish(FilingSettledEvent{});
}

// Fewer than eight digits are taken as a sale number only: seven give a match without sale ids,
// eight also search the receipts. None means that the host had no answer, which differs from
// finding nothing.
std::optional<SaleMatch> saleMatchOf(const Host& host, const QString& digits) {
    constexpr int leastOfReceiptId = 8;
    SaleMatch match{.number = digits};
    if (digits.size() < leastOfReceiptId) return match;
    auto sales = host.answer(SalesWithReceiptQuery{{}, digits});
    if (!sales) return {};
    match.saleIds = *std::move(sales);
    return match;
}

// Quiet: what fails is asked again after the next pull.
Task<> FiscalModule::refresh() {
    try {
        // Comes first, because the settings decide whether classifications are looked up at all.
        // If it fails, the steps after it are skipped until the next pull.
        saveFiscalTerminalSettings(database_, co_await api_.get(u"/v1/fiscal-terminal/settings"_s), now());
        if (!*status_.health()) status_.refresh();
        if (settings_->tillFiles()) co_await lookUpClassifications();
    } catch (const Failure&) {
    }
}

// Walks the barcodes in portions of 500 row ids and stops once `most` are found. With 1200 as the
// last id it reads 1–500, 501–1000 and 1001–1500; gaps only make a portion smaller.
Task<std::vector<QString>> FiscalModule::barcodesToLookUp(size_t most) {
    constexpr qint64 portion = 500;
    // An empty table has no MAX, so 0 stands in and the loop never runs. Rows added during the
    // walk beyond this id wait for the next search.
    const qint64 last = database_.value<qint64>("SELECT MAX(rowid) FROM mirror_barcodes").value_or(0);
    std::vector<QString> barcodes;
    Slices slices;
    for (qint64 from = 0; from < last && barcodes.size() < most; from += portion) {
        // Those of products without a code of their own, not asked for within a week.
        Rows rows = database_.query(
            "SELECT DISTINCT trim(b.code) FROM mirror_barcodes b CROSS JOIN mirror_products p "
            "ON p.id = b.product_id LEFT JOIN fiscal_barcode_codes c ON c.barcode = trim(b.code) "
            "WHERE b.rowid > ? AND b.rowid <= ? AND trim(COALESCE(p.classification_code, '')) = '' "
            "AND length(trim(b.code)) BETWEEN 1 AND 48 AND (c.barcode IS NULL OR c.checked_at <= ?) LIMIT ?",
            from, from + portion, now() - 7 * 24h, most - barcodes.size());
        while (rows.next())
            barcodes.push_back(rows.get<QString>(0));
        // Pauses between portions, so that a large catalogue doesn't hold up the till in one long
        // stretch.
        co_await slices.next();
    }
    co_return barcodes;
}

// Asks for at most 5 × 200 = 1000 barcodes in one go. With 1100 open, the next refresh asks for
// the other 100, then finds nothing and marks the search as done.
Task<> FiscalModule::lookUpClassifications() {
    constexpr int perCall = 200, mostCalls = 5;
    // The search goes through the whole catalogue.
    const std::pair present(database_.writesTo(tableSet("mirror_products") | tableSet("mirror_barcodes")),
                            today());
    // Skips the search while neither table was written and the day is the same. The day belongs to
    // the pair because answers grow a week old without any write. The pair is taken before the
    // search, so a write during it leads to a new one.
    if (lookedUp_ == present) co_return;
    for (int call = 0; call < mostCalls; ++call) {
        const std::vector<QString> barcodes = co_await barcodesToLookUp(perCall);
        if (barcodes.empty()) {
            lookedUp_ = present;
            co_return;
        }
        Json question;
        question["barcodes"] = barcodes;
        const Json answer = co_await api_.post(u"/v1/fiscal-terminal/barcode-classifications"_s, question);
        QHash<QString, QString> codes;
        for (const Fields& entry : Fields(answer, {}, Fields::lenient).optionalObjects("classifications")) {
            const QString code = entry.optionalText("classification_code").value_or(QString());
            // An entry without a well-formed code counts as no answer for its barcode.
            if (isClassificationCode(code))
                codes.insert(entry.optionalText("barcode").value_or(QString()), code);
        }
        // Each barcode asked for is written, with no code if none came. Otherwise the next round
        // would find the same ones again and never reach the rest.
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
