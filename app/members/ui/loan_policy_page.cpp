#include "app/members/ui/loan_policy_page.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

LoanPolicyPage::LoanPolicyPage(const MembersDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      policy_([&desk = desk.members.loanPolicy()] { return desk.policy()->value_or(LoanPolicy()); }),
      problem_(new KitMessageBanner(u"loan-policy-unread"_s)),
      form_(makeForm()),
      refresh_(this, [this] { refresh(); }) {
    auto* body = new InspectorBody;
    body->add(problem_).add(form_);
    auto* scroll = new ScrollBox(body);
    scroll->setObjectName(u"loan-policy-scroll"_s);
    column(this)->add(scroll, 1);
    refresh_.watch(desk.members.loanPolicy().policy());
    refresh_.watch(desk.members.loanPolicy().problem());
    refresh_.watch(desk.signedIn());
    refresh();
}

QWidget* LoanPolicyPage::makeForm() {
    limit_ = new AmountField(
        u"loan-policy-limit"_s,
        {.label = u"Анхны кредитийн хязгаар"_s, .hint = u"0 бол хязгааргүй"_s, .suffix = u"₮"_s});
    connect(limit_, &AmountField::amountEdited, this, [this](Tugriks limit) {
        policy_.set(&LoanPolicy::defaultLimit, limit);
        refresh_.ask();
    });
    warns_ = settingSwitch(u"loan-policy-warn"_s, u"Хязгаарт хүрэхэд анхааруулах"_s,
                           u"Кассир анхааруулга харна; борлуулалт зогсохгүй."_s, [this](bool on) {
                               policy_.set(&LoanPolicy::warnsAtLimit, on);
                               refresh_.ask();
                           });
    save_ = new KitButton(u"loan-policy-save"_s, u"Өөрчлөлт хадгалах"_s);
    reason_ = noteText({}, u"loan-policy-save-reason"_s);
    auto* all = column();
    all->gap(14)
        .add(noteText(u"Цаашдын кредитэд үйлчилнэ; одоогийн үлдэгдэл өөрчлөгдөхгүй."_s))
        .add(limit_)
        .add(warns_)
        .add(noteText(u"Хязгаар хэтрэх, буцаалт, тэглэлтийг эзэмшигч батална."_s, u"loan-policy-approver"_s))
        .add(save_, 0, Qt::AlignLeft)
        .add(reason_)
        .stretch();
    return holder(all);
}

void LoanPolicyPage::showEvent(QShowEvent* event) {
    desk_.members.loanPolicy().startReading();
    QWidget::showEvent(event);
}

void LoanPolicyPage::refresh() {
    const bool isKnown = desk_.members.loanPolicy().policy()->has_value();
    const QString problem = memberReadNotice(*desk_.members.loanPolicy().problem());
    problem_->setText(isKnown ? QString() : problem, NoticeTone::problem);
    setShown(form_, isKnown);
    if (!isKnown) return;
    const QString refusal = desk_.refusal();
    const LoanPolicy policy = policy_.value();
    limit_->setAmount(policy.defaultLimit);
    warns_->setOn(policy.warnsAtLimit);
    save_->whenPressed(refusal.isEmpty() && !policy_.isEmpty() ? Work([this] { save(); }) : Work());
    reason_->setText(refusal);
    setShown(reason_, !refusal.isEmpty());
}

void LoanPolicyPage::save() {
    const QString problem = desk_.members.loanPolicy().save(policy_.value());
    if (problem.isEmpty()) policy_.clear();
    refresh_.ask();
    showNotice(this, problem.isEmpty() ? u"Кредитийн бодлого хадгалагдлаа."_s : problem,
               {.isError = !problem.isEmpty()});
}

}  // namespace zeq
