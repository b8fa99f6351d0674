/*
 * Decides whether a member's debt may change and has the journal write it when it may. Debts come
 * from books_ through the live map debts_, and amounts are signed: charges raise the debt,
 * repayments and write-offs lower it. Checks run before anything is written, and a refusal comes
 * back as a LoanFailure. Money awaited from outside takes a longer way: awaitRepayment ties a
 * payment request to the member, and takeArrived, run whenever the payment requests change, turns
 * it into a repayment once confirmed. statement() merges the server's list with the till's own
 * entries.
 */
#include "app/members/credit_ledger.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/rows/credit.h"
#include "app/members/credit_journal.h"
#include "app/server/device_policy.h"
#include "app/server/staff_access.h"

namespace zeq {

CreditLedger::CreditLedger(Database& database, Host& host, const ModuleApiClient& api,
                           const MemberList& members)
    : database_(database),
      host_(host),
      api_(api),
      members_(members),
      books_(database),
      changes_(database, tableSet("local_loan_entries")),
      debts_(database, [this](Database&) { return books_.all(); }),
      payments_(database, tableSet("local_payment_requests")) {
    arrivals_.watch(payments_);
    // The till may have ended between the money and its entry.
    arrivals_.ask();
}

// Whoever isn't in the map owes nothing, so a missing member gives zero and not a failure.
Tugriks CreditLedger::debtOf(const QString& memberId) const {
    const auto debt = debts_->find(memberId);
    return debt == debts_->end() ? Tugriks() : debt->second;
}

std::optional<MemberProfile> CreditLedger::member(const QString& id) const {
    if (auto known = members_.profiles()->find(id)) return known;
    // The list may not have come yet; the terms of credit are always here.
    const auto terms = database_.find<MirrorLoanBalanceRow>(id);
    if (!terms) return {};
    // Such a profile has only the id and the terms of credit; its name stays empty, also in the
    // audit log.
    return MemberProfile{
        .id = id, .loanEnabled = terms->loanEnabled, .creditLimit = Tugriks(terms->creditLimitMinor)};
}

// Writes no entry, but isn't silent: over the limit it publishes an audit event, both when a
// person who isn't an owner is denied and when an owner's reason lets the charge through. A
// missing reason alone is not logged. charge() doesn't repeat these checks, so they have to come
// first.
std::optional<LoanFailure> CreditLedger::checkCharge(const CheckMemberCreditQuery& charge) const {
    if (charge.amount < Tugriks(1)) return LoanFailure::invalidAmount;
    const auto member = this->member(charge.memberId);
    if (!member) return LoanFailure::noMember;
    if (!member->loanEnabled) return LoanFailure::notAllowed;
    if (creditOverLimit(*member, debtOf(charge.memberId), charge.amount).isZero()) return {};
    const QString action = u"loan.over_limit"_s;
    if (!isOwnerSignedIn(host_)) {
        tell(action, charge.memberId, charge.amount, {}, AuditOutcome::denied);
        return LoanFailure::ownerRequired;
    }
    if (charge.approvalReason.trimmed().isEmpty()) return LoanFailure::reasonRequired;
    tell(action, charge.memberId, charge.amount, charge.approvalReason.trimmed());
    return {};
}

void CreditLedger::tell(const QString& action, const QString& memberId, Tugriks amount, const QString& reason,
                        AuditOutcome outcome) const {
    const auto member = this->member(memberId);
    std::vector<std::pair<QString, QString>> details{{u"Кредит"_s, formatMoney(amount)}};
    const bool isOverLimit = action == u"loan.over_limit";
    if (member && isOverLimit) {
        // The debt as it would be after the charge: 80 000 owed and 30 000 more is shown as 110
        // 000. This holds because checkCharge tells of it before the charge is written.
        details.emplace_back(u"Кредитийн үлдэгдэл"_s, formatMoney(debtOf(memberId) + amount));
        details.emplace_back(u"Кредитийн хязгаар"_s, formatMoney(member->creditLimit));
    }
    if (!reason.isEmpty()) details.emplace_back(isOverLimit ? u"Батлах шалтгаан"_s : u"Шалтгаан"_s, reason);
    host_.publish(AuditEvent{{}, action, member ? member->name : QString(), std::move(details), outcome});
}

void CreditLedger::charge(const ChargeMemberCreditChange& charge) {
    chargeMemberCredit(database_, charge);
}

// `amount` is signed. With 50 000 owed, a repayment of 20 000 comes in as -20 000 and leaves a
// balance of 30 000. The id stays empty, as the journal makes it from the time of the entry.
LoanEntry CreditLedger::newEntry(const QString& memberId, Tugriks amount) const {
    const Instant time = now();
    return {.customerId = memberId,
            .amount = amount,
            .balanceAfter = debtOf(memberId) + amount,
            .occurredAt = time,
            .recordedAt = time,
            .actorLabel = host_.answer(CurrentActorQuery{}).name};
}

std::optional<LoanFailure> CreditLedger::repay(const QString& memberId, Tugriks amount,
                                               const PaymentMethod& method) {
    if (amount < Tugriks(1)) return LoanFailure::invalidAmount;
    if (!member(memberId)) return LoanFailure::noMember;
    // Paying more than is owed is refused only here, at the till. Money that arrived by itself
    // goes to writeRepayment directly and skips this.
    if (debtOf(memberId) < amount) return LoanFailure::tooMuch;
    writeRepayment(memberId, amount, method);
    return {};
}

void CreditLedger::writeRepayment(const QString& memberId, Tugriks amount, const PaymentMethod& method) {
    LoanEntry entry = newEntry(memberId, -amount);
    // Arrived money may exceed the debt. With 10 000 owed and 15 000 arrived the entry has the
    // full -15 000, but its balance reads 0 and not -5 000.
    entry.balanceAfter = std::max(entry.balanceAfter, Tugriks());
    entry.methodName = method.name;
    entry.methodId = method.id;
    repayMemberCredit(database_, std::move(entry), readTillBranch(database_).id);
}

PaymentRequest CreditLedger::awaitRepayment(const MemberProfile& member, Tugriks amount,
                                            const PaymentMethod& method) {
    // A waiting request of the same member, method and amount is handed out again, so asking twice
    // doesn't make two requests for one payment. Another amount gets a request of its own.
    const auto waiting = database_.value<QString>(
        "SELECT r.reference FROM awaited_repayments a JOIN local_payment_requests r ON r.reference = "
        "a.reference WHERE a.customer_id = ? AND r.method_id = ? AND r.amount = ? AND r.state = 'waiting'",
        member.id, method.id, amount);
    if (waiting) return *host_.answer(PaymentRequestQuery{{}, *waiting});
    // The request and the row that ties its reference to the member are made in one transaction:
    // without that row takeArrived wouldn't know whose debt to lower.
    return database_.transaction([&] {
        const TakePaymentChange take{{}, method, amount, PaymentPurpose::repayment, member.name};
        PaymentRequest request = host_.write(take);
        database_.put(AwaitedRepaymentRow{request.reference, member.id});
        return request;
    });
}

Tugriks CreditLedger::awaitedFrom(const QString& memberId) const {
    // SUM over no rows is NULL in SQL; COALESCE makes it 0, so there is a value to dereference
    // even when nothing is awaited.
    return *database_.value<Tugriks>(
        "SELECT COALESCE(SUM(r.amount), 0) FROM awaited_repayments a JOIN local_payment_requests r ON "
        "r.reference = a.reference WHERE a.customer_id = ? AND r.state = 'waiting'",
        memberId);
}

void CreditLedger::takeArrived() {
    for (const auto& awaited : database_.all<AwaitedRepaymentRow>()) {
        const auto request = host_.answer(PaymentRequestQuery{{}, awaited.reference});
        // Waiting requests keep their row for a later run. A request that can't be found, or ended
        // without being confirmed, falls through: its row is removed and no repayment is written.
        if (request && request->state == PaymentRequestState::waiting) continue;
        // Removing the row and writing the repayment belong together. Apart, an interruption
        // between them could write the same money twice or lose it.
        database_.transaction([&] {
            database_.remove<AwaitedRepaymentRow>(awaited.reference);
            if (request && request->state == PaymentRequestState::confirmed)
                writeRepayment(awaited.customerId, request->amount,
                               {.id = request->methodId, .name = request->methodName});
        });
    }
}

std::optional<LoanFailure> CreditLedger::writeOff(const QString& memberId, const QString& reason) {
    if (!member(memberId)) return LoanFailure::noMember;
    // The debt is read once and negated, so the entry brings the balance to exactly zero: 50 000
    // owed gives an amount of -50 000.
    const Tugriks debt = debtOf(memberId);
    if (debt < Tugriks(1)) return LoanFailure::nothingOwed;
    const QString action = u"loan.written_off"_s;
    if (!isOwnerSignedIn(host_)) {
        // Attempts by others than owners are logged as denied, without a reason.
        tell(action, memberId, -debt, {}, AuditOutcome::denied);
        return LoanFailure::ownerRequired;
    }
    if (reason.trimmed().isEmpty()) return LoanFailure::reasonRequired;
    LoanEntry entry = newEntry(memberId, -debt);
    entry.reason = reason.trimmed();
    writeOffMemberCredit(database_, api_, std::move(entry));
    tell(action, memberId, -debt, reason.trimmed());
    return {};
}

bool CreditLedger::isRefused(const QString& operationId) const {
    return database_
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE operation_id = ? AND state IN ('rejected', 'blocked', "
            "'aside')",
            operationId)
        .has_value();
}

// Refusals go from what the entry itself rules out, through the person and the reason, to what the
// server knows. An attempt that fails on the entry is therefore not logged as denied.
std::optional<LoanFailure> CreditLedger::reverse(const LoanEntry& reversed, const QString& reason) {
    if (reversed.type == LoanEntryType::reversal) return LoanFailure::reversalOfReversal;
    // An entry from the server's statement has the server's id and the till's operation id, and an
    // earlier reversal may name either, so both are compared. A reversal that the server refused
    // doesn't count, and the entry can be reversed anew.
    const bool isReversed = std::ranges::any_of(entriesOf(reversed.customerId), [&](const LoanEntry& entry) {
        return entry.reversedEntryId &&
               (*entry.reversedEntryId == reversed.id || *entry.reversedEntryId == reversed.operationId) &&
               !isRefused(entry.id);
    });
    if (isReversed) return LoanFailure::alreadyReversed;
    // Taking back a sale of 30 000 with only 10 000 still owed would leave -20 000, so it is
    // refused. A repayment has a negative amount, and taking it back raises the debt.
    if (debtOf(reversed.customerId) < reversed.amount) return LoanFailure::wouldGoNegative;
    const QString action = u"loan.reversed"_s;
    if (!isOwnerSignedIn(host_)) {
        tell(action, reversed.customerId, -reversed.amount, {}, AuditOutcome::denied);
        return LoanFailure::ownerRequired;
    }
    if (reason.trimmed().isEmpty()) return LoanFailure::reasonRequired;
    // The path needs the server's id, while the entry written below keeps the till's.
    const auto serverId = serverIdOfEntry(database_, reversed.id);
    if (!serverId) return LoanFailure::notSentYet;
    LoanEntry entry = newEntry(reversed.customerId, -reversed.amount);
    entry.reason = reason.trimmed();
    entry.saleNumber = reversed.saleNumber;
    // The till's own id, where the entry is its own: the day's cash is counted by it.
    entry.reversedEntryId = reversed.operationId.isEmpty() ? reversed.id : reversed.operationId;
    reverseMemberCredit(database_, api_, std::move(entry), *serverId);
    tell(action, reversed.customerId, -reversed.amount, reason.trimmed());
    return {};
}

// The id is taken by value because it is used again after the wait, when a caller's string may be
// gone.
Task<std::vector<LoanEntry>> CreditLedger::statement(QString memberId) {
    std::vector<LoanEntry> server;
    bool isRead = true;
    try {
        server = co_await readStatement(memberId);
    } catch (const Failure&) {
        isRead = false;
    }
    std::vector<LoanEntry> own = entriesOf(memberId);
    const auto counting = books_.ownEntries();
    // An entry named by books_.ownEntries() stays until the server's list shows it under its
    // operation id, so it appears once. Any other is dropped when the statement was read; when it
    // wasn't, it stays unless the server refused it.
    std::erase_if(own, [&](const LoanEntry& entry) {
        if (counting.contains(entry.id))
            return std::ranges::find(server, entry.id, &LoanEntry::operationId) != server.end();
        return isRead || isRefused(entry.id);
    });
    own.insert(own.end(), server.begin(), server.end());
    co_return own;
}

Task<std::vector<LoanEntry>> CreditLedger::readStatement(QString memberId) {
    const QString path = u"/v1/customers/%1/loan/entries"_s.arg(pathSegment(memberId));
    std::vector<LoanEntry> entries;
    std::optional<QString> cursor;
    // At most five pages of up to 200 are asked for, so no more than 1000 entries if the server
    // keeps to the limit. The loop ends earlier when no further cursor comes.
    for (int page = 0; page < 5; ++page) {
        ApiQuery query;
        query.emplace_back(u"limit"_s, u"200"_s);
        query.emplace_back(u"cursor"_s, cursor);
        const Json answer = co_await api_.get(path, ApiActor::owner, std::move(query));
        if (!answer.contains("entries") || !answer["entries"].is_array())
            throw malformedResponseError(u"entries"_s);
        for (const Json& each : answer["entries"]) {
            // An entry that lacks a needed field or has an unknown type is passed over, and the
            // rest of the statement still shows.
            if (auto entry = loanEntryFromJson(each)) entries.push_back(std::move(*entry));
        }
        cursor = Fields(answer, {}, Fields::lenient).optionalText("next_cursor");
        if (!cursor || cursor->isEmpty()) break;
    }
    // The server names ways to pay by their ids alone.
    const std::vector<PaymentMethod> methods = readPaymentMethods(database_);
    // A method that this till doesn't know leaves the name empty; its id is kept.
    for (LoanEntry& entry : entries) {
        const auto method =
            std::ranges::find(methods, entry.methodId.value_or(QString()), &PaymentMethod::id);
        if (method != methods.end()) entry.methodName = method->name;
    }
    co_return entries;
}

}  // namespace zeq
