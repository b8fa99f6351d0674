#include "app/members/ui/credit_terms.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

CreditTerms::CreditTerms(const MembersDesk& desk, const MemberProfile& member)
    : desk_(desk),
      id_(member.id),
      terms_(presentIn(desk.members.members().profiles(), member)),
      enabled_(settingSwitch(u"member-credit-enabled"_s, u"Кредитээр авах эрхтэй"_s,
                             u"Асаавал кассанд төлбөрийн үлдэгдлийг гишүүний кредитэд бичнэ."_s,
                             [this](bool on) {
                                 terms_.set(&MemberProfile::loanEnabled, on);
                                 refresh_.ask();
                             })),
      limit_(new AmountField(
          u"member-credit-limit"_s,
          {.label = u"Кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s})),
      save_(new KitButton(u"member-credit-save"_s, u"Кредитийн нөхцөл хадгалах"_s, KitButtonTone::secondary)),
      reason_(noteText({}, u"member-credit-reason"_s)),
      refresh_(this, [this] { refresh(); }) {
    connect(limit_, &AmountField::amountEdited, this, [this](Tugriks limit) {
        terms_.set(&MemberProfile::creditLimit, limit);
        refresh_.ask();
    });
    column(this)->gap(12).add(enabled_).add(limit_).add(save_).add(reason_);
    refresh_.watch(desk.members.members().profiles());
    refresh_.watch(desk.signedIn());
    refresh();
}

QString CreditTerms::lock(const MemberProfile& member) const {
    const QString refusal = creditTermsRefusal(*desk_.signedIn());
    if (!refusal.isEmpty() || !member.tierId) return refusal;
    return u"Зээлийн нөхцөлийг «%1» түвшин тогтооно."_s.arg(desk_.tierName(member.tierId));
}

void CreditTerms::refresh() {
    const QString lock = this->lock(terms_.value());
    // A level that was given meanwhile rules over what was typed.
    if (!lock.isEmpty()) terms_.clear();
    unsaved_.set(!terms_.isEmpty());
    const MemberProfile member = terms_.value();
    enabled_->setOn(member.loanEnabled);
    limit_->setAmount(member.creditLimit);
    enabled_->setEnabled(lock.isEmpty());
    limit_->setReadOnly(!lock.isEmpty());
    save_->whenPressed(lock.isEmpty() ? Work([this] { return save(); }) : Work());
    reason_->setText(lock);
    setShown(reason_, !lock.isEmpty());
    setShown(save_, lock.isEmpty());
}

Task<> CreditTerms::save() {
    const MemberProfile member = terms_.value();
    const auto refusal =
        co_await desk_.members.editing().saveCreditTerms(id_, member.loanEnabled, member.creditLimit);
    if (!refusal) terms_.clear();
    const QString done = u"Хадгалагдлаа. Энэ кассанд одоо хүчинтэй; сервер рүү удахгүй илгээгдэнэ."_s;
    showNotice(this, refusal ? refusal->text : done, {.isError = refusal.has_value()});
}

}  // namespace zeq
