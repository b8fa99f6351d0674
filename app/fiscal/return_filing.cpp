#include "app/fiscal/return_filing.h"

#include <algorithm>
#include <ranges>

#include "app/checkout/checkout_texts.h"
#include "app/checkout/sale_returns.h"
#include "app/core/literals.h"
#include "app/fiscal/corrections.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/sale_remainder.h"

namespace zeq {

namespace {

const QString organisationText =
    u"Байгууллагын (B2B) баримтыг бүхэлд нь буцаах боломжгүй: B2B баримтыг устгадаггүй. Хэсгийг нь буцааж "
    u"болно; бүгдийг нь буцаах бол эхлээд татварын албанд хандаж баримтыг хүчингүй болгуулна уу."_s;
const QString notFilingText =
    u"Энэ борлуулалтын И-баримт бүртгэгдсэн ч касс одоо И-баримт гаргахгүй байна. Хэсгийг нь "
    u"буцаах засварын баримт гаргах боломжгүй: бүгдийг нь буцаах, эсвэл И-баримтыг дахин асаана уу."_s;

UnfiledReturn noAnswer() {
    const QString text =
        u"И-баримт програмд илгээсэн буцаалтын хариу ирсэнгүй. Баримт бүртгэгдсэн эсэхийг %1 хаягаар шалгана уу. Мөнгө буцаагдаагүй."_s
            .arg(eReceiptPageAddress());
    return {text, true};
}

std::optional<ReceiptBuyer> organisationOf(const FiscalFiling& filing) {
    if (!filing.row.buyerTin) return {};
    return ReceiptBuyer{*filing.row.buyerTin, filing.row.buyerName.value_or(QString()), {}, true};
}

bool isAttemptOf(const FiscalFiling& filing, const QString& returnId) {
    return filing.kind != FilingKind::sale &&
           (filing.key == returnId || filing.key.startsWith(returnId + u'~'));
}

}  // namespace

std::optional<QString> returnFilingBlock(const LocalReceipt& sale,
                                         const std::vector<SaleReturnRecord>& returns,
                                         const std::vector<FiscalFiling>& filings, bool tillFiles) {
    const FiscalFilingSummary summary = fiscalFilingSummary(sale.id, filings);
    if (summary.receiptId.isEmpty() || summary.deleted) return {};
    if (summary.correctionPending) return unansweredCorrectionText();
    const bool isWhole = remainingReturnableLines(sale, returns).empty();
    if (isWhole && organisationOf(*saleFilingFor(sale.id, filings))) return organisationText;
    if (!isWhole && !tillFiles) return notFilingText;
    return {};
}

ReturnFilingState newReturnFilingState(const std::vector<FiscalFiling>& filings, const QString& saleId) {
    const FiscalFiling* filing = saleFilingsLatest(saleId, filings);
    if (!filing) return ReturnFilingState::notFiled;
    return filing->state == FilingState::accepted ? ReturnFilingState::pending
                                                  : ReturnFilingState::originalNotAccepted;
}

/// One try to have the e-receipt follow a return.
struct ReturnFiling::Attempt {
    FileReturnCommand command;
    QString key;
    /// In force until now, and when the service registered it.
    QString receiptId;
    QString date;
    std::optional<ReceiptBuyer> buyer;
    /// All of the sale, this one among them.
    std::vector<SaleReturnRecord> returns;
};

Task<ReturnFiling::Outcome> ReturnFiling::file(FileReturnCommand command) {
    const Turn turn(turns_);
    co_await turn.came;
    const LocalReceipt& sale = command.sale;
    const SaleReturnRecord& record = command.record;
    const std::vector<FiscalFiling> filings = filings_.ofSale(sale.id);
    const FiscalFiling* own = saleFilingsLatest(sale.id, filings);
    if (!own || own->state != FilingState::accepted || taxedAmountOf(record, sale).isZero())
        co_return record.reversal;

    int attempts = 0;
    for (const FiscalFiling& earlier : std::views::reverse(filings)) {
        if (!isAttemptOf(earlier, record.id)) continue;
        ++attempts;
        if (earlier.state == FilingState::accepted) {
            co_return earlier.kind == FilingKind::deletion ? ReturnFilingState::deleted
                                                           : ReturnFilingState::amended;
        }
        if (earlier.state == FilingState::sending || earlier.state == FilingState::unknown)
            co_return noAnswer();
    }
    Attempt attempt{.key = attempts == 0 ? record.id : record.id + u'~' + QString::number(attempts + 1),
                    .returns = SaleReturns(database_).ofSale(sale.id)};
    attempt.returns.push_back(record);
    if (const auto block = returnFilingBlock(sale, attempt.returns, filings, tillFilesReceipts(host_)))
        co_return UnfiledReturn{*block};
    const FiscalFiling& current = *saleFilingFor(sale.id, filings);
    attempt.receiptId = current.receiptId;
    attempt.date = current.filedAt;
    attempt.buyer = organisationOf(current);
    const bool isWhole = remainingReturnableLines(sale, attempt.returns).empty();
    attempt.command = std::move(command);
    co_return co_await (isWhole ? withdraw(std::move(attempt)) : replace(std::move(attempt)));
}

Task<ReturnFiling::Outcome> ReturnFiling::replace(Attempt attempt) {
    const LocalReceipt& sale = attempt.command.sale;
    FilingRequest request =
        requestForKept(sale, remainingReturnableLines(sale, attempt.returns), attempt.returns);
    request.key = attempt.key;
    request.buyer = attempt.buyer;
    request.replacedReceiptId = attempt.receiptId;
    auto outcome = co_await filer_.file(std::move(request));
    if (const auto* refusal = std::get_if<Refusal>(&outcome)) {
        const std::vector<FiscalFiling> filings = filings_.ofSale(sale.id);
        const auto own = std::ranges::find(filings, attempt.key, &FiscalFiling::key);
        co_return UnfiledReturn{refusal->text, own != filings.end() && own->state == FilingState::unknown};
    }
    const FiledReceipt& filed = std::get<FiledReceipt>(outcome);
    Outcome kept = keep(attempt, ReturnFilingState::amended, filed.receiptId, filed.date);
    if (std::holds_alternative<ReturnFilingState>(kept)) shown_.set(filed);
    co_return kept;
}

Task<ReturnFiling::Outcome> ReturnFiling::withdraw(Attempt attempt) {
    const LocalReceipt& sale = attempt.command.sale;
    const Tugriks amount = taxedAmountOf(attempt.command.record, sale);
    // A till that dies before the answer must know that it asked.
    filings_.beginDeletion({attempt.key, sale.id, attempt.receiptId, amount}, now());
    std::optional<PosApiFailure> failed;
    try {
        co_await service_.withdraw(attempt.receiptId, attempt.date);
    } catch (const PosApiFailure& failure) {
        failed = failure;
    } catch (...) {
        reportFailure(std::current_exception(), u"delete a receipt"_s);
        failed = PosApiFailure(PosApiFailureKind::noAnswer);
    }
    if (!failed)
        co_return keep(attempt, ReturnFilingState::deleted, attempt.receiptId, toUtc8DateTimeText(now()));
    if (failed->reason() == PosApiFailureKind::noAnswer) {
        filings_.loseSight(attempt.key, u"no answer"_s, now());
        co_return noAnswer();
    }
    const QString text = fiscalFailureText(*failed);
    filings_.refuse(attempt.key, text, now());
    co_return UnfiledReturn{text};
}

/// The service has done it: the till and the server learn of it together.
ReturnFiling::Outcome ReturnFiling::keep(const Attempt& attempt, ReturnFilingState state,
                                         const QString& receiptId, const QString& date) {
    const bool isReplaced = state == ReturnFilingState::amended;
    const Reversal reversal{attempt.command.orderId,
                            isReplaced ? ReversalMethod::amended : ReversalMethod::deleted, attempt.receiptId,
                            isReplaced ? receiptId : QString(), date};
    try {
        database_.transaction([&] {
            filings_.accept(attempt.key, receiptId, date, now());
            queueReversalRecord(database_, attempt.command.sale, attempt.command.record, reversal);
        });
        return state;
    } catch (...) {
        const auto error = std::current_exception();
        reportFailure(error, u"keep a return's e-receipt"_s);
        filings_.leaveBehind(attempt.key, receiptId, date, u"filed, not kept: "_s + typeNameOf(error), now());
        return noAnswer();
    }
}

}  // namespace zeq
