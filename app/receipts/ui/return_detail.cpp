/*
 * Shows one return: the sum with its refunds, the returned goods, and the tax receipt filed for
 * it. setReturn keeps a copy of the record, and refresh fills the widgets from it. The record
 * alone isn't enough: the state of a refund and the filed receipt are asked of the host each time,
 * so a change in filings or waiting payments shows without a new setReturn. The code and its facts
 * appear when the receipt on file belongs to this very return.
 */
#include "app/receipts/ui/return_detail.h"

#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/layout/box.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

namespace {

// Without a default, a compiler can warn when a status is added; confirmed leaves the switch for
// the last line.
QString labelOf(RefundPaymentStatus status) {
    switch (status) {
        case RefundPaymentStatus::planned:
            return u"Илгээгээгүй"_s;
        case RefundPaymentStatus::handed:
            return u"Гараар өгсөн"_s;
        case RefundPaymentStatus::waiting:
            return u"Хүлээгдэж буй"_s;
        case RefundPaymentStatus::declined:
            return u"Татгалзсан"_s;
        case RefundPaymentStatus::confirmed:
            break;
    }
    return u"Баталгаажсан"_s;
}

// Both confirmed and returned mean confirmed for a refund, so neither gets an extra word in
// refundLabel.
RefundPaymentStatus statusOf(PaymentRequestState state) {
    switch (state) {
        case PaymentRequestState::waiting:
            return RefundPaymentStatus::waiting;
        case PaymentRequestState::declined:
            return RefundPaymentStatus::declined;
        case PaymentRequestState::confirmed:
        case PaymentRequestState::returned:
            break;
    }
    return RefundPaymentStatus::confirmed;
}

QString filingTextOf(const SaleReturnRecord& record) {
    // A finished return waits for nothing: what came back had no tax.
    return record.reversal == ReturnFilingState::pending
               ? u"Буцсан бараа И-баримтад ороогүй: юу ч илгээхгүй"_s
               : returnFilingText(record.reversal);
}

}  // namespace

ReturnDetail::ReturnDetail(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      amount_(new KitListHero(u"return-amount"_s, u"Буцаасан дүн"_s)),
      head_(new RowTile(u"returns-inspector"_s, rowStyles::list, {})),
      facts_(new FactList(u"return-detail"_s)),
      lines_(new KitSideList(u"return-detail-line"_s, u"Буцсан бараа"_s)),
      code_(new QrCodeBox(u"return-amendment-qr"_s, 200)),
      refresh_(this, [this] { refresh(); }) {
    column(this)
        ->insets(0, 0, 0, 10)
        .gap(14)
        .add(amount_)
        .add(head_)
        .add(facts_)
        .add(lines_)
        .add(code_, 0, Qt::AlignHCenter)
        .stretch();
    refresh_.watch(host.answer(FilingChangesQuery{}));
    refresh_.watch(host.answer(WaitingPaymentsQuery{}));
}

void ReturnDetail::setReturn(const SaleReturnRecord& record) {
    record_ = record;
    refresh();
}

QString ReturnDetail::refundLabel(const RefundPayment& refund) const {
    RefundPaymentStatus status = refund.status;
    // The live request goes before the status in the record, which may be older. Where the host
    // finds none, the recorded status stands. A waiting QPay refund gets its state behind the
    // name; a confirmed one shows the name alone.
    if (const auto request = host_.answer(PaymentRequestQuery{{}, refund.attemptId.value_or(QString())}))
        status = statusOf(request->state);
    const QString name = refund.methodName;
    return status == RefundPaymentStatus::confirmed ? name : name + u" · "_s + labelOf(status);
}

void ReturnDetail::refresh() {
    const auto filed = host_.answer(FiledReceiptQuery{{}, record_.saleId});
    // The receipt on file is looked up by sale, so it may belong to something other than this
    // return. For the id R7 the keys R7 and R7~2 fit, while R71 doesn't, thanks to the sign in
    // between.
    const bool isOwn = filed && (filed->key == record_.id || filed->key.startsWith(record_.id + u'~'));
    amount_->setFigure({.value = formatMoney(record_.amount()), .key = u"return-amount-value"_s});
    std::vector<FactRow> refunds;
    for (const RefundPayment& refund : record_.refunds)
        refunds.push_back({refundLabel(refund), formatMoney(refund.amount)});
    amount_->setFacts(refunds);
    head_->setContent({.title = record_.number,
                       .subtitle = formatSlashDateTime(record_.completedAt) + u" · "_s + record_.actor,
                       .mark = {.icon = KitIconName::returns, .size = 40}});
    std::vector<FactRow> facts{{u"№"_s, record_.saleNumber},
                               {u"Шалтгаан"_s, record_.reason},
                               {u"И-баримт"_s, filingTextOf(record_)}};
    if (isOwn) {
        facts.push_back({u"ДДТД"_s, filed->receiptId});
        // A B2B_RECEIPT shows no lottery number, nor does one that came without.
        if (filed->receipt.type() != u"B2B_RECEIPT" && !filed->lottery.isEmpty())
            facts.push_back({u"Сугалаа"_s, filed->lottery});
    }
    if (record_.pointsReversed > 0) facts.push_back({u"Оноо"_s, groupedDigits(-record_.pointsReversed)});
    facts_->setFacts(facts);
    std::vector<SideListItem> lines;
    for (const ReturnedLine& line : record_.lines) {
        // The number of lines so far is the id: 0 for the first, 1 for the next.
        lines.push_back(
            {.id = QString::number(lines.size()),
             .name = line.name,
             .subtitle = quantityText(line.quantity, line.unit) +
                         (line.restocked ? u" · Агуулахад буцсан"_s : u" · Агуулахад буцаагаагүй"_s),
             .value = formatMoney(line.amount)});
    }
    lines_->setItems(lines);
    setShown(code_, isOwn);
    // isOwn implies that filed holds a value, so it may be read here.
    if (isOwn) code_->setText(filed->qrData);
}

}  // namespace zeq
