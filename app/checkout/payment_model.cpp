/*
 * Works out how a sale is being paid while the cashier enters amounts, credit, points and a
 * member. Each change copies the entries, edits the copy and sets it back whole, and the summary
 * is computed from them. One way of paying may be the `rest`, which take() refits to what the
 * others leave open. Beside the entries, `given_` remembers money that is already here, so that a
 * reset can enter it again. buildCheckoutPayment turns the entries into tenders once the summary
 * allows it.
 */
#include "app/checkout/payment_model.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

// No member, or a member without an entry, gives an empty value: no debt, no points.
template <class Value>
Value valueOf(const std::map<QString, Value>& values, const std::optional<MemberProfile>& member) {
    const auto found = member ? values.find(member->id) : values.end();
    return found == values.end() ? Value() : found->second;
}

Tugriks pointsWorth(const PaymentTerms& terms, qint64 points) {
    return terms.program ? Tugriks(terms.program->pointValue.value * points) : Tugriks();
}

/// What was entered for the methods that pass the test.
template <class Test>
Tugriks sumMethodAmounts(const PaymentTerms& terms, const PaymentEntries& entries, Test test) {
    Tugriks sum;
    for (const PaymentMethod& method : terms.methods) {
        // `at` relies on resetPaymentAmounts having made an entry for each method of the terms.
        if (test(method)) sum += entries.amounts.at(method.id);
    }
    return sum;
}

bool isCash(const PaymentMethod& method) {
    return method.kind == PaymentKind::cash;
}

// A sale that is partly paid with points earns none.
bool earnsPoints(const PaymentTerms& terms, const PaymentEntries& entries) {
    const auto& program = terms.program;
    return entries.pointsUsed == 0 && program && program->active && program->unitAmount > Tugriks() &&
           program->pointsPerUnit > 0 && entries.member && entries.member->pointsEnabled;
}

std::optional<MemberProfile> findMemberById(const PaymentTerms& terms, const std::optional<QString>& id) {
    return id ? terms.members.find(*id) : std::nullopt;
}

}  // namespace

PaymentSummary computePaymentSummary(const PaymentTerms& terms, const PaymentEntries& entries) {
    PaymentSummary summary;
    const Tugriks cash = sumMethodAmounts(terms, entries, isCash);
    const Tugriks others = sumMethodAmounts(terms, entries, std::not_fn(isCash)) + entries.credit;
    summary.due = terms.total - pointsWorth(terms, entries.pointsUsed);
    // Cash comes last: it fills what the other ways and the credit leave open, and just its
    // surplus is change. For 10 000 with 4 000 by card and 10 000 in cash, the room is 6 000, so 6
    // 000 applies and 4 000 is change.
    const Tugriks room = std::max(summary.due - others, Tugriks());
    summary.cashApplied = std::min(cash, room);
    summary.applied = others + summary.cashApplied;
    summary.missing = std::max(summary.due - summary.applied, Tugriks());
    summary.over = std::max(summary.applied - summary.due, Tugriks());
    summary.change = std::max(cash - room, Tugriks());
    // It isn't change that somebody gave a card for.
    const bool isSpare = cash > Tugriks() && summary.cashApplied.isZero();
    // With 10 000 by card for a sale of 10 000, another 5 000 in cash pays nothing. It is shown as
    // too much instead of as change, and `isSpare` blocks the confirmation below.
    if (isSpare && summary.over.isZero()) summary.over = std::exchange(summary.change, {});

    summary.pointsUsed = entries.pointsUsed;
    summary.pointsDiscount = terms.total - summary.due;
    summary.earnsPoints = earnsPoints(terms, entries);
    if (summary.earnsPoints) summary.pointsEarned = loyaltyPointsFor(*terms.program, terms.total);

    const Tugriks debt = valueOf(terms.debts, entries.member);
    const Tugriks limit = entries.member ? entries.member->creditLimit : Tugriks();
    summary.credit = entries.credit;
    summary.debtAfter = debt + entries.credit;
    summary.memberCredit = entries.member && entries.member->loanEnabled;
    summary.reasonGiven = entries.approvalReason.has_value();
    // Limits matter just for members who may borrow. For others the credit stays in the sums, but
    // canConfirm refuses it.
    if (summary.memberCredit && entries.credit > Tugriks()) {
        summary.overLimit = creditOverLimit(*entries.member, debt, entries.credit);
        summary.limitWarning = terms.warnAtLimit && limit > Tugriks() && summary.debtAfter >= limit;
    }
    // The sum must fit exactly, since too much by card can't be given back as change. Credit needs
    // a member who may borrow, and a reason once it passes the limit.
    summary.canConfirm = summary.applied == summary.due && !isSpare &&
                         (entries.credit.isZero() || summary.memberCredit) &&
                         (summary.overLimit.isZero() || summary.reasonGiven);
    return summary;
}

// Both lambdas read `terms_`, and the summary reads `entries_`, so the members have to be
// initialised in that order.
PaymentModel::PaymentModel(PaymentTerms terms, const std::optional<QString>& memberId)
    : terms_(std::move(terms)),
      entries_([&] {
          PaymentEntries entries{.member = findMemberById(terms_, memberId)};
          resetPaymentAmounts(entries);
          return entries;
      }()),
      summary_([this] { return computePaymentSummary(terms_, *entries_); }, entries_) {}

Tugriks PaymentModel::amountOf(const QString& methodId) const {
    const auto amount = entries_->amounts.find(methodId);
    if (amount == entries_->amounts.end()) {
        throw Failure(FailureKind::argument, u"pay"_s, u"no such method: "_s + methodId);
    }
    return amount->second;
}

void PaymentModel::setAmount(const QString& methodId, Tugriks amount) {
    // Called for its exception: an unknown method would otherwise get a new entry in the map.
    amountOf(methodId);
    PaymentEntries entries = *entries_;
    // An amount typed for the rest is meant as it stands, so it stops being refitted. Typed for
    // another way, it moves the rest: with 10 000 due and cash as the rest, 4 000 by card leaves 6
    // 000 in cash.
    if (entries.rest == methodId) entries.rest.reset();
    enter(entries, methodId, amount);
    take(std::move(entries));
}

void PaymentModel::enter(PaymentEntries& entries, const QString& way, Tugriks amount) {
    Tugriks& entered = way == byCredit ? entries.credit : entries.amounts[way];
    // Another amount on credit needs another approval.
    if (way == byCredit && amount != entered) entries.approvalReason.reset();
    entered = amount;
}

void PaymentModel::take(PaymentEntries entries) {
    // It never falls below what is here already.
    if (entries.rest)
        enter(entries, *entries.rest,
              std::max(remainingFor(entries, *entries.rest), givenBy(entries, *entries.rest)));
    entries_.set(std::move(entries));
}

// Lets `way` cover what the others leave open. If they leave nothing, the entries are cleared down
// to the money already here; if that alone covers the sale, even this is cleared. With 10 000 by
// card and nothing given, choosing cash clears the card and puts 10 000 on cash.
void PaymentModel::payRest(const QString& way) {
    PaymentEntries entries = *entries_;
    // Has to read the entered amounts before the steps below overwrite them.
    forgetReturned();
    // A part that is here already stays.
    if (entries.rest) enter(entries, *entries.rest, givenBy(entries, *entries.rest));
    // The others cover it all: the customer has changed his mind.
    if (remainingFor(entries, way).isZero()) {
        resetPaymentAmounts(entries);
        enterGiven(entries);
    }
    if (remainingFor(entries, way).isZero()) {
        // Cash and card money is taken as handed back to the customer and forgotten. QR money
        // stays in `given_`.
        std::erase_if(given_, [this](const auto& each) { return isHandedBack(each.first); });
        resetPaymentAmounts(entries);
    }
    entries.rest = way;
    take(std::move(entries));
}

void PaymentModel::takeMoney(const std::map<QString, Tugriks>& given) {
    given_ = given;
    PaymentEntries entries = *entries_;
    // Without this, the next change would refit the old rest over the amounts entered here.
    entries.rest.reset();
    enterGiven(entries);
    entries_.set(std::move(entries));
}

// An entry lowered below what was given means that the difference went back: 5 000 given and 2 000
// entered leaves 2 000. A raised entry doesn't add to what was given. QR money is left alone, as
// the till can't hand it back.
void PaymentModel::forgetReturned() {
    for (auto& [method, amount] : given_) {
        if (isHandedBack(method)) amount = std::min(amount, entries_->amounts.at(method));
    }
}

bool PaymentModel::isHandedBack(const QString& methodId) const {
    const auto method = std::ranges::find(terms_.methods, methodId, &PaymentMethod::id);
    return method != terms_.methods.end() && !isQrPayment(method->kind);
}

const std::map<QString, Tugriks>& PaymentModel::leaveOnlyGiven() {
    forgetReturned();
    // The copy keeps takeMoney from assigning `given_` to itself.
    takeMoney(std::map(given_));
    return given_;
}

// How much of the money already here counts for `way`. QR money counts up to what is still due:
// with 10 000 due, 7 000 and 6 000 by two QR methods count as 7 000 and 3 000. Other money counts
// in full, as its surplus can be handed back, and doesn't lessen what QR may cover. Credit matches
// no method and gives zero.
Tugriks PaymentModel::givenBy(const PaymentEntries& entries, const QString& way) const {
    // What came by the first ones counts first; the rest goes back after the sale.
    Tugriks left = terms_.total - pointsWorth(terms_, entries.pointsUsed);
    for (const PaymentMethod& method : terms_.methods) {
        const auto known = given_.find(method.id);
        const Tugriks given = known == given_.end() ? Tugriks() : known->second;
        const bool isBack = isHandedBack(method.id);
        const Tugriks counts = isBack ? given : std::min(given, left);
        if (method.id == way) return counts;
        if (!isBack) left -= counts;
    }
    return {};
}

// givenBy looks at the points and not at the amounts, so the amounts can be overwritten one by
// one. The points have to be set before.
void PaymentModel::enterGiven(PaymentEntries& entries) const {
    for (auto& [method, amount] : entries.amounts)
        amount = givenBy(entries, method);
}

std::vector<Tugriks> likelyCash(Tugriks due) {
    constexpr size_t most = 6;
    const auto above = [due](qint64 note) {
        // Rounds up to a multiple of the note; a sum of zero is treated as 1, so that no
        // suggestion is zero.
        return (std::max<qint64>(due.value, 1) + note - 1) / note * note;
    };
    std::set<qint64> sums;
    for (const qint64 note : {1'000, 5'000, 10'000, 20'000, 50'000, 100'000})
        sums.insert(above(note));
    // Several notes may round to the same sum, so steps of 10 000 fill the gaps. For 12 300 the
    // notes give 13 000, 15 000, 20 000, 50 000 and 100 000; 20 000 is there already, and 30 000
    // becomes the sixth. The set keeps them ascending.
    for (qint64 sum = above(10'000); sums.size() < most; sum += 10'000)
        sums.insert(sum);
    std::vector<Tugriks> all;
    for (const qint64 sum : sums)
        all.emplace_back(sum);
    return all;
}

// What `way` would have to pay if the others stay as they are; its own amount is left out. Never
// negative, even if the others pay too much.
Tugriks PaymentModel::remainingFor(const PaymentEntries& entries, const QString& way) const {
    Tugriks others =
        sumMethodAmounts(terms_, entries, [&](const PaymentMethod& method) { return method.id != way; });
    if (way != byCredit) others += entries.credit;
    return std::max(terms_.total - pointsWorth(terms_, entries.pointsUsed) - others, Tugriks());
}

void PaymentModel::setCredit(Tugriks amount) {
    // The same amount again must not end the credit's role as the rest.
    if (amount == entries_->credit) return;
    PaymentEntries entries = *entries_;
    if (entries.rest == byCredit) entries.rest.reset();
    enter(entries, byCredit, amount);
    take(std::move(entries));
}

void PaymentModel::setPaymentMember(const std::optional<QString>& memberId) {
    // Comes first, while the old amounts are still there to compare with. The entries then start
    // afresh, since credit, approval and points belong to the member.
    forgetReturned();
    PaymentEntries entries{.member = findMemberById(terms_, memberId)};
    resetPaymentAmounts(entries);
    enterGiven(entries);
    entries_.set(std::move(entries));
}

// Also gives each method its entry, which the lookups with `at` need. Member and points stay.
void PaymentModel::resetPaymentAmounts(PaymentEntries& entries) const {
    for (const PaymentMethod& method : terms_.methods)
        entries.amounts[method.id] = Tugriks();
    entries.credit = Tugriks();
    entries.approvalReason.reset();
    entries.rest.reset();
}

qint64 PaymentModel::usablePoints() const {
    const auto& member = entries_->member;
    const auto& program = terms_.program;
    if (!program || !program->active || program->pointValue <= Tugriks() || !member || !member->pointsEnabled)
        return 0;
    const qint64 points =
        std::min(valueOf(terms_.pointsBalances, member), terms_.total.value / program->pointValue.value);
    return points > 0 && points >= program->minRedeemPoints ? points : 0;
}

void PaymentModel::setPointsUse(qint64 points) {
    forgetReturned();
    PaymentEntries entries = *entries_;
    // Other points change what is due, so the old amounts and the credit are dropped, and the
    // money already here is counted anew against the new sum.
    entries.pointsUsed = std::clamp<qint64>(points, 0, usablePoints());
    resetPaymentAmounts(entries);
    enterGiven(entries);
    entries_.set(std::move(entries));
}

// Refuses a blank reason, and one that no credit over the limit calls for. The approval holds
// until enter() sees another credit amount.
bool PaymentModel::approveOverLimit(const QString& reason) {
    if (reason.trimmed().isEmpty() || summary_->overLimit.isZero()) return false;
    PaymentEntries entries = *entries_;
    entries.approvalReason = reason.trimmed();
    entries_.set(std::move(entries));
    return true;
}

std::optional<CheckoutPayment> PaymentModel::buildCheckoutPayment() const {
    const PaymentSummary& summary = *summary_;
    if (!summary.canConfirm) return {};
    CheckoutPayment payment{.pointsUsed = summary.pointsUsed,
                            .pointsValue = summary.pointsDiscount,
                            .pointsEarned = summary.pointsEarned,
                            .credit = summary.credit};
    // A reason left from an approval that is no longer needed isn't passed on.
    if (summary.overLimit > Tugriks()) payment.creditReason = entries_->approvalReason.value_or(QString());
    // Several cash methods share what counts of the cash, the first ones first. What the others took is
    // change of the last one that counts.
    Tugriks cashLeft = summary.cashApplied, spare;
    for (const PaymentMethod& method : terms_.methods) {
        const Tugriks entered = entries_->amounts.at(method.id);
        const Tugriks amount = isCash(method) ? std::min(entered, cashLeft) : entered;
        if (amount <= Tugriks()) {
            if (isCash(method)) spare += entered;
            continue;
        }
        PaymentTender tender{
            .methodId = method.id, .methodName = method.name, .kind = method.kind, .amount = amount};
        if (isCash(method)) {
            tender.received = entered;
            cashLeft -= amount;
        }
        payment.tenders.push_back(std::move(tender));
    }
    // From the back, the first cash tender takes the whole spare sum and the exchange leaves zero
    // for the others. There is such a tender whenever cash is spare, because canConfirm refuses
    // cash that pays nothing.
    for (PaymentTender& tender : std::views::reverse(payment.tenders)) {
        if (tender.received) *tender.received += std::exchange(spare, {});
    }
    return payment;
}

}  // namespace zeq
