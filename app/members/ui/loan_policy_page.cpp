/*
 * Edits the business's credit policy. Edits gather in policy_ over the policy last read, refresh()
 * shows the two together, and save() hands them to the loan policy desk. The page follows the
 * policy, the problem of reading it and the signed-in person, so it changes from banner to form by
 * itself once a policy arrives.
 */
#include "app/members/ui/loan_policy_page.h"

#include "app/core/literals.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

// Within the reader, desk is the loan policy's desk and not the parameter of the same name. It
// falls back to a default policy while none is known, which refresh() keeps out of sight.
LoanPolicyPage::LoanPolicyPage(const MembersDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      policy_([&desk = desk.members.loanPolicy()] { return desk.policy()->value_or(LoanPolicy()); }),
      problem_(new KitMessageBanner(u"loan-policy-unread"_s)),
      form_(makeForm()),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(problem_).add(form_, 1).stretch(0);
    refresh_.watch(desk.members.loanPolicy().policy());
    refresh_.watch(desk.members.loanPolicy().problem());
    refresh_.watch(desk.signedIn());
    refresh();
}

SettingsForm* LoanPolicyPage::makeForm() {
    limit_ = new AmountField(
        u"loan-policy-limit"_s,
        {.label = u"Анхны кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s});
    connect(limit_, &AmountField::amountEdited, this, [this](Tugriks limit) {
        policy_.set(&LoanPolicy::defaultLimit, limit);
        refresh_.ask();
    });
    warns_ = settingSwitch(u"loan-policy-warn"_s, u"Хязгаарт хүрэхэд анхааруулах"_s,
                           u"Кассир анхааруулга харна; борлуулалт зогсохгүй."_s, [this](bool on) {
                               // Kept as an edit only; the policy itself stays as it is until
                               // save().
                               policy_.set(&LoanPolicy::warnsAtLimit, on);
                               refresh_.ask();
                           });
    QWidget* approver =
        noteText(u"Хязгаар хэтрэх, буцаалт, тэглэлтийг эзэмшигч батална."_s, u"loan-policy-approver"_s);
    auto* form = new SettingsForm({settingsCard(u"Кредитийн бодлого"_s, {limit_, warns_, approver})},
                                  {u"loan-policy-save"_s, [this] { save(); }});
    form->setCaption(u"Цаашдын кредитэд үйлчилнэ; одоогийн үлдэгдэл өөрчлөгдөхгүй."_s);
    return form;
}

// Reading is asked for when the page is shown, not when it is built, so a page that nobody opens
// doesn't ask for it.
void LoanPolicyPage::showEvent(QShowEvent* event) {
    desk_.members.loanPolicy().startReading();
    QWidget::showEvent(event);
}

void LoanPolicyPage::refresh() {
    // A problem shows only while there is no policy. Once one is known it stays on screen, even if
    // a later reading fails.
    const bool isKnown = desk_.members.loanPolicy().policy()->has_value();
    const QString problem = memberReadNotice(*desk_.members.loanPolicy().problem());
    problem_->setText(isKnown ? QString() : problem, Tone::problem);
    setShown(form_, isKnown);
    // Leaves the hidden fields alone, so default values are never put there as if they were the
    // policy.
    if (!isKnown) return;
    const LoanPolicy policy = policy_.value();
    limit_->setAmount(policy.defaultLimit);
    warns_->setOn(policy.warnsAtLimit);
    form_->setSavable(!policy_.isEmpty(), desk_.refusal());
}

void LoanPolicyPage::save() {
    const QString problem = desk_.members.loanPolicy().save(policy_.value());
    // After a failure the edits stay, so the person can try again without typing them anew.
    if (problem.isEmpty()) policy_.clear();
    refresh_.ask();
    showNotice(this, problem.isEmpty() ? u"Кредитийн бодлого хадгалагдлаа."_s : problem,
               {.isError = !problem.isEmpty()});
}

}  // namespace zeq
