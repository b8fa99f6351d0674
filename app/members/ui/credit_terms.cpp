/*
 * Lets a member's credit terms be edited without writing them at once: what is switched or typed
 * gathers in terms_ over the live profile, edited() tells the form around it, and save() sends it
 * when that form asks. Both fields are filled from refresh(), which runs again when the profile or
 * the signed-in person changes.
 */
#include "app/members/ui/credit_terms.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/marks/label.h"

namespace zeq {

CreditTerms::CreditTerms(const MembersDesk& desk, const MemberProfile& member)
    : desk_(desk),
      id_(member.id),
      terms_(presentIn(desk.members.members().profiles(), member)),
      enabled_(settingSwitch(u"member-credit-enabled"_s, u"Кредитээр авах эрхтэй"_s,
                             u"Асаавал кассанд төлбөрийн үлдэгдлийг гишүүний кредитэд бичнэ."_s,
                             [this](bool on) { allow(on); })),
      limit_(new AmountField(
          u"member-credit-limit"_s,
          {.label = u"Кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s})),
      note_(noteText({}, u"member-credit-note"_s)),
      refresh_(this, [this] { refresh(); }) {
    connect(limit_, &AmountField::amountEdited, this, [this](Tugriks limit) {
        terms_.set(&MemberProfile::creditLimit, limit);
        emit edited();
        refresh_.ask();
    });
    column(this)->gap(12).add(enabled_).add(limit_).add(note_);
    if (creditTermsRefusal(*desk.signedIn()).isEmpty()) desk.members.loanPolicy().startReading();
    refresh_.watch(desk.members.members().profiles());
    refresh_.watch(desk.signedIn());
    refresh();
}

// Empty means that the terms may be edited. A missing right is named before the level, as it holds
// for every member.
QString CreditTerms::lock(const MemberProfile& member) const {
    const QString refusal = creditTermsRefusal(*desk_.signedIn());
    if (!refusal.isEmpty() || !member.tierId) return refusal;
    return u"Зээлийн нөхцөлийг «%1» түвшин тогтооно."_s.arg(desk_.tierName(member.tierId));
}

// Starts from the limit in the profile, not from a typed one, so switching off again also undoes
// the limit that switching on had suggested.
void CreditTerms::allow(bool mayOwe) {
    const Tugriks known = terms_.present().creditLimit;
    terms_.set(&MemberProfile::loanEnabled, mayOwe);
    terms_.set(&MemberProfile::creditLimit, mayOwe ? desk_.firstLimit(known) : known);
    emit edited();
    refresh_.ask();
}

void CreditTerms::refresh() {
    const QString lock = this->lock(terms_.value());
    // A level that was given meanwhile rules over what was typed.
    if (!lock.isEmpty()) terms_.clear();
    // Read after the clearing, so that locked fields show the record and not the dropped edits.
    const MemberProfile member = terms_.value();
    enabled_->setOn(member.loanEnabled);
    limit_->setAmount(member.creditLimit);
    enabled_->setEnabled(lock.isEmpty());
    limit_->setEnabled(lock.isEmpty());
    // A limit of 0 means no limit, which is worth a warning only where it can still be changed.
    const bool isEndless = lock.isEmpty() && member.loanEnabled && member.creditLimit.isZero();
    note_->setText(isEndless ? endlessCreditText : lock);
    setShown(note_, isEndless || !lock.isEmpty());
}

Task<std::optional<Refusal>> CreditTerms::save() {
    const MemberProfile member = terms_.value();
    if (terms_.isEmpty() || !lock(member).isEmpty()) co_return std::nullopt;
    // Taken before the wait: edits made while the save is under way get past this mark and stay
    // unsaved instead of being cleared with the others.
    const int last = terms_.number();
    auto refusal =
        co_await desk_.members.editing().saveCreditTerms(id_, member.loanEnabled, member.creditLimit);
    if (!refusal) terms_.clearUntil(last);
    co_return refusal;
}

}  // namespace zeq
