/*
 * Shows one sale's e-receipt with the steps its state allows. setReceipt() fills all parts from
 * the row it is given and keeps a copy. The actions use only the id of that copy and read the
 * sale's filings again, since these may have changed after the row was made. Correcting and
 * sending again are left to the CorrectionPanel inside, which setReceipt() moves to the same sale.
 */
#include "app/fiscal/ui/e_receipt_detail.h"

#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

namespace {

// A refusal is shown with the service's reason, or with general advice if it gave none. States
// that ask nothing of the cashier give an empty text.
QString noticeOf(const FiscalReceipt& receipt) {
    switch (receipt.state) {
        case FiscalReceiptState::rejected:
            return receipt.error.isEmpty() ? u"И-баримт татгалзсан. Шалтгааныг засаад дахин илгээнэ үү."_s
                                           : u"Татгалзсан: "_s + receipt.error;
        case FiscalReceiptState::pending:
            return u"И-баримт илгээгдэж байна."_s;
        case FiscalReceiptState::unknown:
            return u"Илгээсэн ч хариу ирээгүй. Дахин бүү илгээ: төлвийг шалгана уу."_s;
        default:
            return {};
    }
}

}  // namespace

// The default covers what is still open, such as pending and unknown. A state added later would
// show as needing care, not as fine.
Tone toneOf(FiscalReceiptState state) {
    switch (state) {
        case FiscalReceiptState::accepted:
            return Tone::good;
        case FiscalReceiptState::notFiled:
        case FiscalReceiptState::deleted:
            return Tone::plain;
        case FiscalReceiptState::rejected:
            return Tone::problem;
        default:
            return Tone::care;
    }
}

EReceiptDetail::EReceiptDetail(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      amount_(new KitListHero(u"ebarimt-amount"_s, u"Татвартай дүн"_s)),
      head_(new RowTile(u"ebarimt-inspector"_s, rowStyles::list, {})),
      notice_(new KitMessageBanner(u"ebarimt-notice"_s)),
      facts_(new FactList(u"ebarimt"_s)),
      corrections_(new CorrectionPanel(host)),
      annulled_(
          new KitButton(u"ebarimt-annulled"_s, u"Татварын алба хүчингүй болгосон"_s, KitButtonTone::quiet)) {
    annulled_->setCompact(true);
    annulled_->whenPressed([this] { return noteAnnulled(); });
    column(this)
        ->insets(0, 0, 0, 10)
        .gap(14)
        .add(amount_)
        .add(head_)
        .add(notice_)
        .add(facts_)
        .add(corrections_)
        .add(annulled_)
        .stretch();
}

void EReceiptDetail::setReceipt(const FiscalReceipt& receipt) {
    receipt_ = receipt;
    amount_->setFigure({.value = formatMoney(receipt.amount), .key = u"ebarimt-amount-value"_s});
    head_->setContent({.title = u"Баримт №"_s + receipt.number,
                       .subtitle = formatSlashDateTime(receipt.time) + u" · "_s + labelOf(receipt.kind),
                       .mark = {.icon = KitIconName::receipt, .colourKey = ColourKey(0), .size = 40},
                       .value = labelOf(receipt.state),
                       .tone = toneOf(receipt.state)});
    notice_->setText(noticeOf(receipt), toneOf(receipt.state));
    // A filing without an answer may be registered already, so it offers a check and no second
    // sending. The last branch clears the action, because the same banner serves the next receipt
    // and would keep the old one's button.
    if (receipt.state == FiscalReceiptState::unknown)
        notice_->setAction(u"ebarimt-action"_s, u"Төлөв шалгах"_s, [this] { return checkState(); });
    else if (receipt.state == FiscalReceiptState::rejected)
        notice_->setAction(u"ebarimt-action"_s, u"Дахин илгээх"_s, [this] { return corrections_->resend(); });
    else
        notice_->setAction({}, {}, {});
    std::vector<FactRow> facts{
        {u"НӨАТ"_s, formatMoney(receipt.vat)},
        {u"НХАТ"_s, formatMoney(receipt.cityTax)},
        {u"Сүүлд илгээсэн"_s, receipt.createdAt ? formatSlashDateTime(*receipt.createdAt) : u"—"_s},
        {u"Оролдлого"_s, QString::number(receipt.attempts) + u" удаа"_s}};
    if (!receipt.buyerName.isEmpty()) facts.push_back({u"Авагч"_s, receipt.buyerName});
    if (!receipt.receiptId.isEmpty()) facts.push_back({u"ДДТД"_s, receipt.receiptId});
    facts_->setFacts(facts);
    // The receipt's id is the sale's id, here as in the queries for filings.
    corrections_->setSale(receipt.id);
    // Nobody else can annul an organisation's.
    setShown(annulled_, organisationsReceipt().has_value());
}

// Gives the organisation's receipt that stands at the service, provided no filing of the sale is
// still unanswered. The order of the tests matters: atService() is followed only once the receipt
// is known to stand. The result is a copy, as the filings it comes from end with this call.
std::optional<FiscalFiling> EReceiptDetail::organisationsReceipt() const {
    const auto own = host_.answer(FilingsOfSaleQuery{{}, receipt_.id});
    const SaleReceipt current = saleReceiptOf(own);
    const bool stands = current.left || current.standing == SaleReceipt::inForce;
    if (!stands || current.unanswered || current.atService()->row.receiptType != u"B2B_RECEIPT") return {};
    return *current.atService();
}

Task<> EReceiptDetail::checkState() {
    // Has to stay a named local: unanswered points into it and is used until the question is
    // answered.
    const auto own = host_.answer(FilingsOfSaleQuery{{}, receipt_.id});
    const FiscalFiling* unanswered = saleReceiptOf(own).unanswered;
    if (unanswered) co_await askWhatIsRegistered(this, host_, *unanswered);
}

Task<> EReceiptDetail::noteAnnulled() {
    // Looked up anew, as the receipt may have changed since the button was shown; then nothing is
    // asked.
    const auto annulled = organisationsReceipt();
    if (!annulled) co_return;
    Question question{.title = u"Татварын алба хүчингүй болгосон уу?"_s,
                      .confirm = u"Хүчингүй болгосон"_s,
                      .message = u"ДДТД %1 · %2. Дараа нь барааг бүгдийг нь буцааж болно."_s.arg(
                          annulled->receiptId, formatMoney(annulled->row.totalAmount)),
                      .danger = true,
                      .key = u"ebarimt-annulled-question"_s};
    // Kept before the question opens, because setReceipt() may put another sale in receipt_ while
    // it waits. The note must go to the sale that was asked about.
    const QString saleId = receipt_.id;
    if (co_await ask(this, std::move(question))) host_.write(NoteAnnulledReceiptChange{{}, saleId});
}

}  // namespace zeq
