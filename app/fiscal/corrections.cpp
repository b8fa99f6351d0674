/*
 * Replaces the e-receipt of a sale, files one late or sends one again, and books a receipt that
 * the tax authority has annulled. correct waits for its turn, asks the blocking rule of the
 * command's kind, builds a request for the goods the buyer still has, files it and lets keep store
 * the outcome. The rules rest on what the sale's filings add up to and on calendar months between
 * business days. keep and noteAnnulled each store the filing and the outbox operation in one
 * transaction, so that the server hears of what is stored here.
 */
#include "app/fiscal/corrections.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/checkout/fiscal_receipt.h"
#include "app/checkout/sale_payloads.h"
#include "app/checkout/sale_returns.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/return_filing.h"
#include "app/fiscal/sale_remainder.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

const QString onlyEarlyInMonth = u"Өнгөрсөн сарын баримтыг зөвхөн сарын 1–7-нд засаж, нөхөж бүртгэнэ."_s;
const QString tillFilesNothing = u"Касс одоо И-баримт гаргахгүй байгаа тул засах боломжгүй."_s;

}  // namespace

QString unansweredCorrectionText() {
    return u"Энэ борлуулалтын өмнөх И-баримт буцаалтын хариу ирээгүй. %1 хаягаар шалгасны дараа буцаана уу."_s
        .arg(eReceiptPageAddress());
}

namespace {

// Each kind has its own mark, so its filings are counted by themselves. The second correction for
// an organisation of sale S gets the key "S~amend~2".
QString keyPrefix(const QString& saleId, CorrectionKind kind) {
    switch (kind) {
        case CorrectionKind::organisation:
            return saleId + u"~amend~"_s;
        case CorrectionKind::lateFiling:
            return saleId + u"~backfill~"_s;
        case CorrectionKind::resend:
            break;
    }
    return saleId + u"~resend~"_s;
}

}  // namespace

// Gives the first day of the previous month, but only on days 1 to 7: 5 March gives 1 February, 8
// March gives nothing, and 3 January gives 1 December of the year before.
std::optional<QString> previousMonthCorrectionStart(Instant now) {
    const QDate day = businessDay(now);
    if (day.day() > 7) return {};
    return dayText(QDate(day.year(), day.month(), 1).addMonths(-1));
}

// Counts calendar months, not elapsed time: from 31 January to 1 February is 1. Across a year's
// end, December to January is 12 + 1 - 12 = 1.
int monthsBetween(Instant from, Instant to) {
    const QDate first = businessDay(from), last = businessDay(to);
    return (last.year() - first.year()) * 12 + last.month() - first.month();
}

/// When the sale's receipt was due: what is filed later counts for the sale's own month, too.
static Instant reportedAt(const LocalReceipt& sale, const std::vector<FiscalFiling>& filings) {
    // The sale's first filing bears the sale's id as its key; corrections have longer keys and
    // don't count here.
    const auto own = std::ranges::find(filings, sale.id, &FiscalFiling::key);
    const auto filedAt = own == filings.end() ? std::nullopt : parseUtc8DateTime(own->filedAt);
    // Without such a filing, or without a readable time in it, the time of the sale counts.
    return filedAt.value_or(sale.completedAt);
}

// Needs a receipt that can be corrected, whereas filingBlockReason refuses a sale that has one in
// force.
std::optional<QString> correctionBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale) {
    const SaleReceipt receipt = saleReceiptOf(facts.filings);
    if (receipt.standing == SaleReceipt::none) return u"И-баримт бүртгэгдээгүй тул засах зүйлгүй."_s;
    if (receipt.standing == SaleReceipt::deleted) return u"Энэ баримт хүчингүй болсон."_s;
    if (receipt.unanswered) return unansweredCorrectionText();
    if (!facts.tillFiles) return tillFilesNothing;
    // Counted from the filing, not the sale: one sold on 31 January and filed on 1 February is a
    // February receipt and can be corrected until 7 March.
    const int months = monthsBetween(reportedAt(sale, facts.filings), facts.now);
    if (months > 1) return u"Өмнөх сараас өмнөх баримтыг засах боломжгүй: зөвхөн өнгөрсөн сарынхыг."_s;
    if (months == 1 && !previousMonthCorrectionStart(facts.now)) return onlyEarlyInMonth;
    return {};
}

/// Why a sale without a receipt can't get one, whatever the month.
static std::optional<QString> filingBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale) {
    const SaleReceipt receipt = saleReceiptOf(facts.filings);
    if (receipt.standing == SaleReceipt::inForce) return u"Энэ борлуулалт И-баримтад бүртгэгдсэн."_s;
    if (receipt.standing == SaleReceipt::deleted) return u"Энэ баримт хүчингүй болсон."_s;
    if (sale.credit > Tugriks()) return u"Кредитээр зарсан борлуулалт И-баримтад бүртгэгдэхгүй."_s;
    if (!hasTaxedLines(sale.totals)) return u"Татваргүй бараа зарсан тул И-баримтад бүртгэгдэхгүй."_s;
    // Comes after the reasons that no waiting can change, so nobody is sent to look up an answer
    // for a sale that can't be filed anyway.
    if (receipt.unanswered) return unansweredCorrectionText();
    return {};
}

std::optional<QString> lateFilingBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale) {
    if (const auto reason = filingBlockReason(facts, sale)) return reason;
    // Refuses this month's sales as well as older ones; those of this month belong to
    // resendBlockReason, so at most one of the two ways is open for a sale.
    if (monthsBetween(sale.completedAt, facts.now) != 1)
        return u"Зөвхөн өнгөрсөн сарын борлуулалтыг нөхөж бүртгэнэ."_s;
    if (!previousMonthCorrectionStart(facts.now)) return onlyEarlyInMonth;
    if (!facts.tillFiles) return tillFilesNothing;
    return {};
}

std::optional<QString> resendBlockReason(const CorrectionFacts& facts, const LocalReceipt& sale) {
    if (const auto reason = filingBlockReason(facts, sale)) return reason;
    if (monthsBetween(sale.completedAt, facts.now) != 0)
        return u"Зөвхөн энэ сарын борлуулалтыг дахин илгээнэ."_s;
    if (!facts.tillFiles) return tillFilesNothing;
    return {};
}

static std::optional<QString> blockReason(CorrectionKind kind, const CorrectionFacts& facts,
                                          const LocalReceipt& sale) {
    if (kind == CorrectionKind::organisation) return correctionBlockReason(facts, sale);
    return kind == CorrectionKind::resend ? resendBlockReason(facts, sale)
                                          : lateFilingBlockReason(facts, sale);
}

Task<Corrections::Outcome> Corrections::carryOut(CorrectReceiptCommand command) {
    return runFor(flows_, correct(std::move(command)));
}

Task<Corrections::Outcome> Corrections::correct(CorrectReceiptCommand command) {
    // Everything below is read after the turn has come, so that the filings of a correction that
    // went before are counted.
    const Turn turn(turns_);
    co_await turn.came;
    if (const auto refusal = permissionRefusal(host_, Permission::fiscalRetry)) co_return Refusal{*refusal};
    // The command is held by value in the coroutine, so this reference stays valid across the wait
    // for the filer.
    const LocalReceipt& sale = command.sale;
    const std::vector<FiscalFiling> filings = filings_.ofSale(sale.id);
    const CorrectionFacts facts{tillFilesReceipts(host_), filings, now()};
    if (const auto blocked = blockReason(command.kind, facts, sale)) co_return Refusal{*blocked};

    const SaleReturns allReturns(database_);
    // The receipt in force leaves out goods that aren't booked as back yet.
    for (const UnfinishedReturn& begun : allReturns.unfinished()) {
        // Stops only for a return of this very sale that is filed but not finished; others don't
        // matter here.
        if (begun.record.saleId == sale.id &&
            returnProgressOf(begun.record.id, filings) == ReturnProgress::filed)
            co_return Refusal{unfinishedReturnText()};
    }
    const std::vector<SaleReturnRecord> returns = allReturns.ofSale(sale.id);
    // What has been returned is left out, so the new receipt covers just the rest. With nothing
    // left there is nothing to file.
    const auto kept = remainingReturnableLines(sale, returns);
    if (kept.empty()) co_return Refusal{u"Бүх бараа буцаагдсан тул баримтад үлдэх зүйлгүй."_s};

    const QString prefix = keyPrefix(sale.id, command.kind);
    // The number in the key is one more than the filings of this kind so far, so each attempt gets
    // a key of its own.
    const auto earlier =
        std::ranges::count_if(filings, [&](auto& filing) { return filing.key.startsWith(prefix); });
    FilingRequest request = requestForKept(*host_.answer(CatalogProductsQuery{}), sale, kept, returns);
    request.key = prefix + QString::number(earlier + 1);
    request.buyer = command.buyer;
    // The rule above has already refused days after the 7th, so the month is set here. A resend
    // belongs to the current month and names none.
    if (command.kind == CorrectionKind::lateFiling)
        request.reportMonth = previousMonthCorrectionStart(facts.now);
    const SaleReceipt current = saleReceiptOf(filings);
    // Empty when there was no receipt, which is how keep tells a first filing from a replacement.
    const QString before = current.filing ? current.filing->receiptId : QString();
    if (current.canBeReplaced()) {
        // The receipt that the service is asked to replace; `before` is the one that keep names in
        // the record for the server.
        request.replacedReceiptId = current.atService()->receiptId;
        // A replacement made in the month after the filing has to count for that earlier month.
        if (monthsBetween(reportedAt(sale, filings), facts.now) == 1)
            request.reportMonth = previousMonthCorrectionStart(facts.now);
    }
    // The filer takes its copy over, while key, month and tenders of the original are still needed
    // below.
    FilingRequest sent = request;
    auto outcome = co_await filer_.file(std::move(sent));
    // A refusal goes back before keep, so no operation is queued for it here.
    if (auto* refusal = std::get_if<Refusal>(&outcome)) co_return std::move(*refusal);
    FiledReceipt& filed = std::get<FiledReceipt>(outcome);
    // The receipt is filed by now, so a failure to store it must not look as if nothing had
    // happened. It is noted with its id and date under the request's key, and the person reads the
    // same text as when no answer came.
    try {
        keep(command, before, request, filed);
    } catch (...) {
        const auto error = std::current_exception();
        reportFailure(error, u"keep a corrected receipt"_s);
        filings_.leaveBehind(request.key, filed.receiptId, filed.date,
                             u"filed, not kept: "_s + typeNameOf(error), now());
        co_return Refusal{fiscalFailureText(PosApiFailure(PosApiFailureKind::noAnswer))};
    }
    LocalReceipt shown = newRefundReceipt(sale, kept, request.tenders);
    co_return CorrectedReceipt{std::move(filed), std::move(shown)};
}

// Stores a filed receipt here and queues the news for the server: as a filing when the sale had no
// receipt before, otherwise as a reversal that names the old and the new one.
void Corrections::keep(const CorrectReceiptCommand& command, const QString& before,
                       const FilingRequest& request, const FiledReceipt& filed) {
    const bool isFirst = before.isEmpty();
    Json payload;
    if (isFirst) {
        payload = filedReceiptRecord(saleFilingOf(filed, command.sale.id));
    } else {
        const QString reason = command.kind == CorrectionKind::organisation
                                   ? u"Байгууллагын баримтаар засав"_s
                                   : u"Хүчингүй болсон засварын оронд"_s;
        payload =
            reversalPayload({}, ReversalMethod::amended, before, filed.receiptId, filed.date, {}, reason);
        // The sale's own id at the server is put in when it is known.
        payload["order_id"] = nullptr;
        payload["receipt_type"] = filed.receipt.type();
        if (command.buyer) payload["customer_tin"] = command.buyer->taxpayerNumber;
    }
    if (request.reportMonth) payload["report_month"] = *request.reportMonth;
    // Both or neither: without the transaction a receipt could count as accepted here while the
    // server never hears of it.
    database_.transaction([&] {
        filings_.accept(request.key, filed.receiptId, filed.date, now());
        enqueueOutboxOperation(database_,
                               {.type = isFirst ? u"fiscal.record_filing"_s : u"fiscal.record_reversal"_s,
                                .occurredAt = now(),
                                .payload = payload,
                                .groupId = command.sale.id});
    });
}

// Sends nothing to the tax authority, as the receipt is already void there; it only brings the
// records here and at the server into line.
void Corrections::noteAnnulled(const QString& saleId) {
    const std::vector<FiscalFiling> filings = filings_.ofSale(saleId);
    const SaleReceipt receipt = saleReceiptOf(filings);
    // Such a filing is settled first, and the call ends there without queueing a reversal.
    if (receipt.left) return filings_.settleSeen(receipt.left->key, true, now());
    if (receipt.standing != SaleReceipt::inForce) return;
    // The key has no number, unlike those of corrections, so a sale has one such entry. The same
    // date goes into the filing and the payload.
    const QString key = saleId + u"~annulled"_s, date = toUtc8DateTimeText(now());
    const FiscalFiling& annulled = *receipt.filing;
    Json payload = reversalPayload({}, ReversalMethod::deleted, annulled.receiptId, {}, date,
                                   annulled.row.totalAmount, u"Татварын алба хүчингүй болгосон"_s);
    payload["order_id"] = nullptr;
    database_.transaction([&] {
        // Begun and accepted in one go, because there is no answer to wait for.
        filings_.beginDeletion({key, saleId, annulled.receiptId, annulled.row.totalAmount}, now());
        filings_.accept(key, annulled.receiptId, date, now());
        enqueueOutboxOperation(database_, {.type = u"fiscal.record_reversal"_s,
                                           .occurredAt = now(),
                                           .payload = payload,
                                           .groupId = saleId});
    });
}

}  // namespace zeq
