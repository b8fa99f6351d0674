/*
 * Shows one row of the payment list and lets the cashier settle what is still open about it.
 * setPayment keeps the row and fills every part of the panel from it. The button then runs
 * check(), which hands the row's request to askAboutPayment and tells the outcome in a notice.
 * setPayment has to come first: check() reads the request from the kept row.
 */
#include "app/receipts/ui/payment_detail.h"

#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/tables/list_column.h"
#include "app/receipts/ui/payment_question.h"

namespace zeq {

namespace {

struct Guidance {
    QString text;
    Tone tone = Tone::care;
};

// The order of the cases matters: a waiting payment without a sale has to be caught before the
// general waiting case, or the cashier wouldn't be told to give the money back. What matches no
// case gets an empty text.
Guidance guidanceFor(const PaymentListRow& payment) {
    // The sign tells the direction: −2 500 is money going back for a return, while 2 500 that has
    // to go back came in without a sale.
    const bool isRefund = payment.amount < Tugriks();
    if (payment.standing == PaymentStanding::toReturn)
        return {
            isRefund
                ? u"Мөнгийг апп эсвэл терминалаасаа буцаан шилжүүлээд тэмдэглэнэ үү. Кассаас бэлэн мөнгө бүү өг."_s
                : u"Энэ мөнгөөр борлуулалт хийгдээгүй. Апп эсвэл терминалаасаа худалдан авагчид буцаан шилжүүлээд тэмдэглэнэ үү. Кассаас бэлэн мөнгө бүү өг."_s};
    if (payment.standing == PaymentStanding::waiting && payment.isWithoutSale)
        return {
            u"Захиалга нь өөрөөр төлөгдсөн эсвэл цуцлагдсан. Мөнгө орсныг шалгана уу: орсон бол худалдан авагчид буцаана."_s};
    if (payment.standing == PaymentStanding::waiting) return {u"Хариу ирээгүй. Шинээр төлбөр бүү ав."_s};
    if (payment.standing == PaymentStanding::declined)
        return {u"Татгалзсан: мөнгө шилжээгүй."_s, Tone::problem};
    // A dash in place of the receipt's number means that no sale was finished with this money,
    // though it has come.
    if (payment.standing == PaymentStanding::confirmed && payment.reference == u"—")
        return {u"Төлбөр баталгаажсан ч борлуулалт дуусаагүй. Хэрэглэгчээс дахин төлбөр бүү ав."_s};
    return {};
}

}  // namespace

// A standing without a case of its own shows as good, so a new one that needs attention has to be
// added here.
Tone toneOf(PaymentStanding standing) {
    switch (standing) {
        case PaymentStanding::waiting:
        case PaymentStanding::toReturn:
            return Tone::care;
        case PaymentStanding::declined:
            return Tone::problem;
        default:
            return Tone::good;
    }
}

PaymentDetail::PaymentDetail(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      amount_(new KitListHero(u"payment-amount"_s, {})),
      check_(new PanelPrimaryAction(u"payment-check"_s, u"Төлөв шалгах"_s, KitIconName::check)),
      head_(new RowTile(u"payments-inspector"_s, rowStyles::list, {})),
      notice_(new KitMessageBanner(u"payment-notice"_s)),
      attempt_(new KitSideList(u"payment-attempt"_s, u"Оролдлого"_s)) {
    amount_->setAction(check_);
    check_->whenPressed([this] { return check(); });
    column(this)->insets(0, 0, 0, 10).gap(14).add(amount_).add(head_).add(notice_).add(attempt_).stretch();
}

void PaymentDetail::setPayment(const PaymentListRow& payment) {
    payment_ = payment;
    const QString standing = labelOf(payment.standing);
    amount_->setTitle(standing);
    amount_->setFigure({.value = formatMoney(payment.amount), .key = u"payment-amount-value"_s});
    const bool isToReturn = payment.standing == PaymentStanding::toReturn;
    // check() dereferences the request without testing it, so the button may only be shown for a
    // row that has one.
    setShown(check_, payment.request && (isToReturn || payment.standing == PaymentStanding::waiting));
    check_->setLabel(isToReturn ? u"Буцаан шилжүүлэх"_s : u"Төлөв шалгах"_s);
    const bool isLone = payment.reference == u"—";
    head_->setContent({.title = isLone ? payment.method : payment.method + u" · "_s + payment.reference,
                       .subtitle = formatSlashDateTime(payment.time),
                       .mark = {.icon = KitIconName::payment, .size = 40},
                       .value = standing,
                       .tone = toneOf(payment.standing)});
    const Guidance guidance = guidanceFor(payment);
    notice_->setText(guidance.text, guidance.tone);
    // Hidden before the early return, because the list would otherwise still show the steps of the
    // row set before.
    setShown(attempt_, payment.request.has_value());
    if (!payment.request) return;
    const PaymentRequest& request = *payment.request;
    std::vector<SideListItem> steps{{.id = u"started"_s,
                                     .name = u"Эхэлсэн"_s,
                                     .subtitle = request.reference,
                                     .value = formatSlashDateTime(request.startedAt),
                                     .mark = {.icon = KitIconName::payment, .size = 40}}};
    // A request that nobody has checked yet has just the first step.
    if (request.checkedAt) {
        steps.push_back({.id = u"checked"_s,
                         .name = u"Сүүлд шалгасан"_s,
                         .subtitle = standing,
                         .value = formatSlashDateTime(*request.checkedAt),
                         .mark = {.icon = KitIconName::history, .size = 40}});
    }
    attempt_->setItems(steps, QString::number(request.checks) + u" удаа шалгасан"_s);
}

// The request is passed by value, so another row may be set while the dialog is open. The panel
// isn't refilled here: payment_ stays as it was until the next setPayment.
Task<> PaymentDetail::check() {
    const PaymentRequest request = co_await askAboutPayment(this, host_, *payment_.request);
    const bool isConfirmed = request.state == PaymentRequestState::confirmed;
    const bool isRefund = request.purpose == PaymentPurpose::refund;
    // Money has gone out in two cases: a payment that was marked as returned, or a refund that was
    // confirmed. A confirmed payment without a sale gets no notice, since its money still has to
    // go back, and neither does one that is still waiting.
    if (request.state == PaymentRequestState::returned || (isConfirmed && isRefund))
        showNotice(this, u"Мөнгийг буцаан шилжүүлсэн."_s);
    else if (isConfirmed && !isWithoutSale(host_, request))
        showNotice(this, u"Төлбөр баталгаажлаа."_s);
}

}  // namespace zeq
