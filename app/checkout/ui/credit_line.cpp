/*
 * Puts a part of the payment on the chosen member's credit, and lets an owner approve an amount
 * above the limit. What is typed goes straight into the payment model; the model's entries are
 * watched, and each change brings the amount back into the field and redraws the rest. Captions,
 * badges and the approval part are worked out anew from the entries and the summary, so the widget
 * holds no amounts of its own.
 */
#include "app/checkout/ui/credit_line.h"

#include <QResizeEvent>

#include "app/core/text.h"
#include "app/kit/layout/scroll_box.h"

namespace zeq {

// approvalPart() also sets reason_ and approve_, while the members are still being initialised.
// Both must stay without an initialiser that would run after that of approval_, or the pointers
// would be overwritten.
CreditLine::CreditLine(PaymentDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      row_(new TenderRow({.fieldKey = u"payment-loan"_s,
                          .fullKey = u"payment-loan-full"_s,
                          .clearKey = u"payment-loan-clear"_s,
                          .icon = KitIconName::wallet,
                          .label = u"Кредит"_s,
                          .shortcut = u"F5"_s})),
      state_(kitBadge({})),
      refused_(paragraph(u"Хязгаар хэтрэх кредитийг зөвхөн эзэмшигч батална. Дүнг багасгах эсвэл эзэмшигчээр "
                         u"нэвтэрнэ үү."_s,
                         {.size = 13, .colour = &SurfaceTheme::inkMuted})),
      approval_(approvalPart()),
      refresh_(this, [this] { refresh(); }) {
    refused_->setObjectName(u"payment-loan-refused"_s);
    auto* more = column();
    more->insets(56, 0, 10, 0).gap(6).add(state_, 0, Qt::AlignLeft).add(refused_).add(approval_);
    column(this)->gap(4).add(row_).add(more);
    PaymentModel& model = desk.model;
    connect(row_->field(), &AmountField::amountEdited, this,
            [&model](Tugriks amount) { model.setCredit(amount); });
    row_->whenFilled([&model] { model.payRest(byCredit); });
    row_->whenCleared([&model] { model.setCredit({}); });
    // At once: the field's text follows each key.
    model.entries().watch(this, [this] { row_->setAmount(desk_.model.entries()->credit); });
    row_->setAmount(model.entries()->credit);
    refresh_.watch(model.entries());
    refresh();
}

// It is the last of the ways to pay: what it has to say would come up below the edge of their list.
void CreditLine::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // A change of width alone doesn't move what lies below, so nobody is told.
    if (event->size().height() == event->oldSize().height()) return;
    emit heightChanged();
    // Scrolling is only for growth with a message to show: after shrinking, or with the badge
    // hidden, the list stays where the cashier left it.
    if (event->size().height() < event->oldSize().height() || state_->isHidden()) return;
    // After the list has got its height.
    const auto reveal = [this] {
        revealInScrollArea(this, {{}, lookOf(this).units(QSizeF(size()))});
        // In a low window with large letters not all of it has room.
        if (row_->field()->hasFocus()) revealInScrollArea(row_->field(), row_->field()->box());
    };
    // Queued with this widget as its context, so the call is dropped if the widget is gone by
    // then.
    QMetaObject::invokeMethod(this, reveal, Qt::QueuedConnection);
}

QWidget* CreditLine::approvalPart() {
    reason_ = new KitTextField(u"payment-loan-reason"_s, {.label = u"Батлах шалтгаан"_s});
    approve_ = new KitButton(u"payment-loan-approve"_s, u"Эзэн батлах"_s, KitButtonTone::tonal);
    // Each edit has to go through refresh(), since the button's work holds a copy of the reason.
    connect(reason_, &KitTextField::textEdited, this, &CreditLine::refresh);
    connect(reason_, &KitTextField::submitted, approve_, &Control::press);
    auto* all = zeq::row();
    all->gap(8).add(reason_, 1).add(approve_);
    return holder(all);
}

bool CreditLine::isUsable() const {
    const auto& member = desk_.model.entries()->member;
    return desk_.allowsCredit && member && member->loanEnabled;
}

// The refusals are tested in the same order as in isUsable(), so a usable line always gets to the
// debt and the limit. The first that applies is the one shown.
QString CreditLine::caption() const {
    const auto& member = desk_.model.entries()->member;
    if (!desk_.allowsCredit) return u"И-баримт төлсөн дүнгээр гардаг тул энэ касс кредитээр зарахгүй."_s;
    if (!member) return u"Гишүүн сонгоно"_s;
    if (!member->loanEnabled) return u"Энэ гишүүний зэрэглэлд кредит алга."_s;
    const PaymentSummary& summary = *desk_.model.summary();
    // A limit of zero stands for no limit at all, not for no credit.
    const QString limit =
        member->creditLimit.isZero() ? u"хязгааргүй"_s : u"хязгаар "_s + formatMoney(member->creditLimit);
    // The debt without this payment: with 50 000 owed afterwards and 20 000 of it on credit now,
    // 30 000 is shown.
    return u"Өр "_s + formatMoney(summary.debtAfter - summary.credit) + u" · "_s + limit;
}

void CreditLine::refresh() {
    const bool isUsable = this->isUsable();
    row_->setUsable(isUsable);
    row_->setCaption(caption(), isUsable ? u"payment-loan-line"_s : u"payment-loan-off"_s);
    // A reason belongs to one member's debt and must not wait in the field for the next one.
    if (!desk_.model.entries()->member) reason_->setText({});
    refreshLimit(*desk_.model.summary());
}

void CreditLine::refreshLimit(const PaymentSummary& summary) {
    const bool isOver = summary.overLimit > Tugriks();
    // The reason alone isn't enough: it counts as approval only while an owner is at the desk.
    const bool isApproved = isOver && desk_.isOwner && summary.reasonGiven;
    if (isApproved) {
        state_->setObjectName(u"payment-loan-approved"_s);
        state_->setText(u"Эзэмшигч баталсан."_s, Tone::good);
    } else if (isOver) {
        state_->setObjectName(u"payment-loan-over"_s);
        state_->setText(u"Хязгаараас "_s + formatMoney(summary.overLimit) + u" хэтэрнэ."_s, Tone::problem);
    } else {
        state_->setObjectName(u"payment-loan-warn"_s);
        state_->setText(u"Энэ гишүүн кредитийн хязгаартаа хүрнэ."_s, Tone::care);
    }
    // The text for a nearly reached limit is set above in the remaining case too, but stays hidden
    // unless the summary warns.
    setShown(state_, isOver || summary.limitWarning);
    setShown(refused_, isOver && !desk_.isOwner);
    setShown(approval_, isOver && desk_.isOwner && !isApproved);
    const QString reason = reason_->text();
    // A reason of nothing but spaces leaves the button without work. Otherwise the text is
    // captured as it is now, untrimmed.
    approve_->whenPressed(
        reason.trimmed().isEmpty() ? Work() : Work([this, reason] { desk_.model.approveOverLimit(reason); }));
}

}  // namespace zeq
