#include "app/members/ui/credit_terms.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/kit_button.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/notices.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

CreditTerms::CreditTerms(const MembersDesk& desk, const MemberProfile& member)
    : desk_(desk),
      member_(member),
      enabled_(switchRow(u"member-credit-enabled"_s, u"Кредитээр авах эрхтэй"_s,
                         u"Асаавал кассанд төлбөрийн үлдэгдлийг гишүүний кредитэд бичнэ."_s,
                         [this](bool on) {
                             member_.loanEnabled = on;
                             refresh_.ask();
                         })),
      limit_(new AmountField(
          u"member-credit-limit"_s,
          {.label = u"Кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s})),
      save_(new KitButton(u"member-credit-save"_s, u"Кредитийн нөхцөл хадгалах"_s, KitButtonTone::secondary)),
      reason_(noteText({}, u"member-credit-reason"_s)),
      refresh_(this, [this] { refresh(); }) {
    limit_->setAmount(member.creditLimit);
    column(this)->gap(12).add(enabled_).add(limit_).add(save_).add(reason_);
    refresh_.watch(desk.signedIn());
    refresh();
}

QString CreditTerms::lock() const {
    const QString refusal = creditTermsRefusal(*desk_.signedIn());
    if (!refusal.isEmpty() || !member_.tierId) return refusal;
    return u"Зээлийн нөхцлийг «%1» түвшин тогтооно."_s.arg(desk_.tierName(member_.tierId));
}

void CreditTerms::refresh() {
    const QString lock = this->lock();
    enabled_->setOn(member_.loanEnabled);
    enabled_->setEnabled(lock.isEmpty());
    limit_->setReadOnly(!lock.isEmpty());
    save_->whenPressed(lock.isEmpty() ? Work([this] { return save(); }) : Work());
    reason_->setText(lock);
    setShown(reason_, !lock.isEmpty());
    setShown(save_, lock.isEmpty());
}

Task<> CreditTerms::save() {
    QString problem;
    try {
        problem = co_await desk_.members.editing().saveCreditTerms(member_.id, member_.loanEnabled,
                                                                   limit_->amount());
    } catch (...) {
        problem = describeWriteError(std::current_exception());
    }
    if (!problem.isEmpty()) {
        showNotice(this, problem, {.isError = true});
    } else {
        showNotice(this, u"Хадгалагдлаа. Энэ кассанд одоо хүчинтэй; сервер рүү дараалалаар илгээгдэнэ."_s);
    }
}

}  // namespace zeq
