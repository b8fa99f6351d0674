/*
 * Makes a sale's e-receipt follow a return, either by filing a receipt for the goods kept or by
 * having the standing one deleted. ReturnFiling::file first looks through the sale's filings for
 * what earlier tries of the same return reached and resumes there, and only then starts a new try.
 * Each try has its own key, made from the return's id, and the filing rows under these keys are
 * the memory that survives a restart. A success ends in keep(), which commits the acceptance and
 * the message to the server together. Any UnfiledReturn means that no money may be paid out yet.
 */
#include "app/fiscal/return_filing.h"

#include <algorithm>
#include <ranges>

#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/checkout/sale_returns.h"
#include "app/core/literals.h"
#include "app/fiscal/corrections.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/sale_remainder.h"

namespace zeq {

namespace {

// For a whole return of an organisation's receipt, which would need a deletion.
const QString organisationText =
    u"Байгууллагын (B2B) баримтыг бүхэлд нь буцаах боломжгүй: B2B баримтыг устгадаггүй. Хэсгийг нь буцааж "
    u"болно; бүгдийг нь буцаах бол эхлээд татварын албанд хандаж баримтыг хүчингүй болгуулна уу."_s;
// For a partial return while the till files no receipts: its replacement couldn't be issued.
const QString notFilingText =
    u"Энэ борлуулалтын И-баримт бүртгэгдсэн ч касс одоо И-баримт гаргахгүй байна. Хэсгийг нь "
    u"буцаах засварын баримт гаргах боломжгүй: бүгдийг нь буцаах, эсвэл И-баримтыг дахин асаана уу."_s;

const QString unkeptText =
    u"Энэ борлуулалтын байгууллагын баримтыг касс хадгалаагүй. И-баримтын жагсаалтад «Дахин илгээх» дарсны, "
    u"эсвэл татварын алба хүчингүй болгосны дараа буцаана уу."_s;

UnfiledReturn noAnswer() {
    const QString text =
        u"И-баримт програмд илгээсэн буцаалтын хариу ирсэнгүй. Баримт бүртгэгдсэн эсэхийг %1 хаягаар шалгана уу. Мөнгө буцаагдаагүй."_s
            .arg(eReceiptPageAddress());
    return {text};
}

// A filing without a buyer's number was made out to a consumer, and gives no organisation.
std::optional<ReceiptBuyer> organisationOf(const FiscalFiling& filing) {
    if (!filing.row.buyerTin) return {};
    return ReceiptBuyer{*filing.row.buyerTin, filing.row.buyerName.value_or(QString()), {}, true};
}

/// What the till has the number of has been answered: only its commit failed.
bool isUnanswered(const FiscalFiling& filing) {
    return filing.state == FilingState::sending ||
           (filing.state == FilingState::unknown && filing.receiptId.isEmpty());
}

// The first try has the return's id as its key, later ones add '~' and a number. Requiring the '~'
// keeps return "R1" from claiming "R12" or its tries. The sale's own filing is never an attempt.
bool isAttemptOf(const FiscalFiling& filing, const QString& returnId) {
    return filing.kind != FilingKind::sale &&
           (filing.key == returnId || filing.key.startsWith(returnId + u'~'));
}

}  // namespace

ReturnFilingState newReturnFilingState(const std::vector<FiscalFiling>& filings) {
    if (filings.empty()) return ReturnFilingState::notFiled;
    const SaleReceipt receipt = saleReceiptOf(filings);
    if (receipt.canBeReplaced()) return ReturnFilingState::pending;
    return receipt.standing == SaleReceipt::deleted ? ReturnFilingState::deleted
                                                    : ReturnFilingState::originalNotAccepted;
}

// Relies on the filings being newest first. The pointer leads into the caller's vector and lasts
// no longer than that.
const FiscalFiling* unansweredTryOf(const QString& returnId, const std::vector<FiscalFiling>& filings) {
    const auto found = std::ranges::find_if(filings, [&](const FiscalFiling& filing) {
        return isAttemptOf(filing, returnId) && isUnanswered(filing);
    });
    return found == filings.end() ? nullptr : &*found;
}

// An unanswered try outweighs everything else, as its outcome may still change the receipt.
// Refused tries count for nothing. After that a single try that still counts makes it filed, even
// beside an annulled one. A checked deletion counts as filed too, since there "gone" is what the
// return wanted.
ReturnProgress returnProgressOf(const QString& returnId, const std::vector<FiscalFiling>& filings) {
    if (unansweredTryOf(returnId, filings)) return ReturnProgress::unanswered;
    ReturnProgress progress = ReturnProgress::none;
    for (const FiscalFiling& filing : filings) {
        if (!isAttemptOf(filing, returnId) || filing.state == FilingState::refused) continue;
        const bool isGone = filing.state == FilingState::checked && filing.kind != FilingKind::deletion;
        if (!isGone) return ReturnProgress::filed;
        progress = ReturnProgress::annulled;
    }
    return progress;
}

/// One try to have the e-receipt follow a return.
struct ReturnFiling::Attempt {
    FileReturnCommand command;
    QString key;
    /// Stands at the service until now, and since when.
    QString receiptId;
    // Sent along with receiptId when the service is asked to delete it.
    QString date;
    /// The one that the server knows: another may have taken its place without the till's knowledge.
    QString knownId;
    std::optional<ReceiptBuyer> buyer;
    /// All of the sale, this one among them.
    std::vector<SaleReturnRecord> returns;
};

// The amount is what this return takes back in taxed goods, not the total of the receipt that
// goes.
NewDeletion ReturnFiling::deletionOf(const Attempt& attempt) {
    const FileReturnCommand& command = attempt.command;
    return {attempt.key, command.sale.id, attempt.receiptId, taxedAmountOf(command.record, command.sale)};
}

Task<ReturnFiling::Outcome> ReturnFiling::file(FileReturnCommand command) {
    // Taken before the filings are read, so that this try sees what the one before it in the queue
    // wrote. It is held until the coroutine ends, across the requests to the service.
    const Turn turn(turns_);
    co_await turn.came;
    const LocalReceipt& sale = command.sale;
    const SaleReturnRecord& record = command.record;
    const std::vector<FiscalFiling> filings = filings_.ofSale(sale.id);
    const SaleReceipt current = saleReceiptOf(filings);
    // Only untaxed goods come back, so the e-receipt stays as it is.
    if (taxedAmountOf(record, sale).isZero()) co_return record.reversal;
    // The server has to learn of a sale's first receipt before it hears that another replaced it.
    if (!current.filing && current.left) co_return UnfiledReturn{unkeptText};
    if (!current.filing) co_return record.reversal;

    const FiscalFiling& standing = *current.atService();
    Attempt attempt{.receiptId = standing.receiptId,
                    .date = standing.filedAt,
                    .knownId = current.filing->receiptId,
                    .buyer = organisationOf(standing),
                    .returns = SaleReturns(database_).ofSale(sale.id)};
    attempt.returns.push_back(record);
    // Earlier returns count: of 2 pieces sold, one returned before and one now leave no line, and
    // the receipt has to be deleted, not replaced.
    const bool isWhole = remainingReturnableLines(sale, attempt.returns).empty();
    // `sale` and `record` refer into the command that is moved away here, so the code below goes
    // through attempt.command.
    attempt.command = std::move(command);
    int attempts = 0;
    // Filings come newest first, so this walks the tries from the oldest on. Refused tries and
    // annulled replacements are passed over but still counted, because the count numbers the next
    // key.
    for (const FiscalFiling& earlier : std::views::reverse(filings)) {
        if (!isAttemptOf(earlier, attempt.command.record.id)) continue;
        ++attempts;
        const bool isDeletion = earlier.kind == FilingKind::deletion;
        const auto reached = isDeletion ? ReturnFilingState::deleted : ReturnFilingState::amended;
        if (earlier.state == FilingState::accepted) co_return reached;
        // Whatever is resumed below is written to that earlier try's row, not to a new one.
        attempt.key = earlier.key;
        // It has been answered, and the till couldn't write that down.
        if (earlier.state == FilingState::unknown && !earlier.receiptId.isEmpty())
            co_return keep(attempt, reached, earlier.receiptId, earlier.filedAt);
        // Somebody has seen that it is gone.
        if (earlier.state == FilingState::checked && isDeletion)
            co_return keep(attempt, reached, attempt.receiptId, toUtc8DateTimeText(earlier.row.updatedAt));
        if (!isUnanswered(earlier)) continue;
        // An unanswered replacement isn't sent again from here: a person has to check it. An
        // unanswered deletion is asked for again under its old key.
        if (!isDeletion) co_return noAnswer();
        co_return co_await withdraw(std::move(attempt), true);
    }
    // The sale's receipt went in another way.
    if (current.standing == SaleReceipt::deleted) co_return ReturnFilingState::deleted;
    // By now this can only be about a filing that isn't a try of this return. Until its fate is
    // known, nobody can say which receipt to replace.
    if (current.unanswered) co_return UnfiledReturn{unansweredCorrectionText()};
    // Nothing is left there to be deleted.
    const bool isGone = isWhole && current.standing == SaleReceipt::annulled;
    // With nothing to delete, the rule about organisations' receipts doesn't apply.
    const auto block = isGone ? std::nullopt : blockReason(attempt, isWhole);
    if (block) co_return UnfiledReturn{*block};
    const QString& id = attempt.command.record.id;
    // After tries "R" and "R~2" the count is 2 and the new key is "R~3". Reusing a key would mix
    // two tries in one row.
    attempt.key = attempts == 0 ? id : id + u'~' + QString::number(attempts + 1);
    if (isGone) {
        // The service isn't asked, but the row has to exist before keep() can accept it by its
        // key.
        filings_.beginDeletion(deletionOf(attempt), now());
        co_return keep(attempt, ReturnFilingState::deleted, attempt.receiptId, toUtc8DateTimeText(now()));
    }
    co_return co_await (isWhole ? withdraw(std::move(attempt), false) : replace(std::move(attempt)));
}

// A whole return to a consumer passes even when the till files no receipts, since a deletion
// issues nothing new.
std::optional<QString> ReturnFiling::blockReason(const Attempt& attempt, bool isWhole) const {
    if (isWhole && attempt.buyer) return organisationText;
    if (!isWhole && !tillFilesReceipts(host_)) return notFilingText;
    return {};
}

// The new receipt covers what is left after all returns, this one included, and keeps the
// organisation as its buyer. A refusal passes on its own sentence; an acceptance is left for
// keep() to note.
Task<ReturnFiling::Outcome> ReturnFiling::replace(Attempt attempt) {
    const LocalReceipt& sale = attempt.command.sale;
    FilingRequest request = requestForKept(*host_.answer(CatalogProductsQuery{}), sale,
                                           remainingReturnableLines(sale, attempt.returns), attempt.returns);
    request.key = attempt.key;
    request.buyer = attempt.buyer;
    request.replacedReceiptId = attempt.receiptId;
    auto outcome = co_await filer_.file(std::move(request));
    if (const auto* refusal = std::get_if<Refusal>(&outcome)) {
        co_return UnfiledReturn{refusal->text};
    }
    const FiledReceipt& filed = std::get<FiledReceipt>(outcome);
    co_return keep(attempt, ReturnFilingState::amended, filed.receiptId, filed.date);
}

Task<std::optional<PosApiFailure>> ReturnFiling::askToDelete(const Attempt& attempt) {
    try {
        co_await service_.withdraw(attempt.receiptId, attempt.date);
        co_return std::nullopt;
    } catch (const PosApiFailure& failure) {
        co_return failure;
    } catch (...) {
        // An unexpected error doesn't prove that the request never arrived, so it is reported and
        // then treated as no answer, not as a refusal.
        reportFailure(std::current_exception(), u"delete a receipt"_s);
    }
    co_return PosApiFailure(PosApiFailureKind::noAnswer);
}

// Asks at most twice: a new try is repeated once if the first request got no answer, a resumed one
// is asked once. Only a clear refusal of the very first request closes the try as refused.
Task<ReturnFiling::Outcome> ReturnFiling::withdraw(Attempt attempt, bool isAsked) {
    // A till that dies before the answer must know that it asked.
    if (!isAsked) filings_.beginDeletion(deletionOf(attempt), now());
    auto failed = co_await askToDelete(attempt);
    // Asking for the same again does no harm, and its answer spares a person the look.
    if (!isAsked && failed && failed->reason() == PosApiFailureKind::noAnswer) {
        isAsked = true;
        failed = co_await askToDelete(attempt);
    }
    if (!failed)
        co_return keep(attempt, ReturnFilingState::deleted, attempt.receiptId, toUtc8DateTimeText(now()));
    // Whatever it says now, the first answer stays unknown: it may refuse because the receipt has gone.
    if (isAsked) {
        filings_.loseSight(attempt.key, u"no answer"_s, now());
        co_return noAnswer();
    }
    // The receipt still stands here, so the try is closed and a later one starts under a new key.
    const QString text = fiscalFailureText(*failed);
    filings_.refuse(attempt.key, text, now());
    co_return UnfiledReturn{text};
}

/// The service has done it: the till and the server learn of it together.
ReturnFiling::Outcome ReturnFiling::keep(const Attempt& attempt, ReturnFilingState state,
                                         const QString& receiptId, const QString& date) {
    const bool isReplaced = state == ReturnFilingState::amended;
    // The server is told the number it knows, which may differ from the one just replaced or
    // deleted. A deletion names no replacement.
    const Reversal reversal{attempt.command.orderId,
                            isReplaced ? ReversalMethod::amended : ReversalMethod::deleted, attempt.knownId,
                            isReplaced ? receiptId : QString(), date};
    try {
        // Both or neither: an acceptance without the queued message would leave the server with
        // the old receipt, and file() would take the return for done.
        database_.transaction([&] {
            filings_.accept(attempt.key, receiptId, date, now());
            queueReversalRecord(database_, attempt.command.sale, attempt.command.record, reversal);
        });
        return state;
    } catch (...) {
        const auto error = std::current_exception();
        reportFailure(error, u"keep a return's e-receipt"_s);
        // Written outside the transaction that failed. With the receipt's number kept, the next
        // file() finds a try that was answered and only repeats keep(), without asking the service
        // again.
        filings_.leaveBehind(attempt.key, receiptId, date, u"filed, not kept: "_s + typeNameOf(error), now());
        return UnfiledReturn{
            u"И-баримт бүртгэгдсэн ч касс үүнийг хадгалж чадсангүй. Дахин оролдоно уу. Мөнгө буцаагдаагүй."_s};
    }
}

}  // namespace zeq
