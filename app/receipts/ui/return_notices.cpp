/*
 * Turns two observable lists, returns that were resumed and corrections nobody has been told of,
 * into notices on the screen. The constructor watches both lists and asks for a first refresh, so
 * entries that were there before it are told too. Each refresh runs tell(), which empties the
 * lists as it reads them, so that an entry is told once.
 */
#include "app/receipts/ui/return_notices.h"

#include <QWidget>

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/kit/overlays/notices.h"
#include "app/receipts/ui/unprinted_receipts.h"

namespace zeq {

ReturnNotices::ReturnNotices(const Host& host, QWidget* screen)
    : QObject(screen),
      host_(host),
      resumed_(host.answer(ResumedReturnsState{})),
      corrections_(host.answer(UntoldCorrectionsState{})),
      screen_(screen),
      refresh_(screen, [this] { tell(); }) {
    refresh_.watch(resumed_);
    refresh_.watch(corrections_);
    refresh_.ask();
}

void ReturnNotices::tell() {
    // Copied before the list is emptied, because set({}) would take away the entries the loop
    // still has to go through. Emptying a watched list can bring another refresh, which then finds
    // nothing to tell.
    const std::vector<SaleReturnRecord> finished = *resumed_;
    resumed_.set({});
    for (const SaleReturnRecord& record : finished)
        tellReturn(record);
    const std::vector<UntoldCorrection> corrections = *corrections_;
    corrections_.set({});
    for (const UntoldCorrection& correction : corrections) {
        const QString key = u"correction-"_s + correction.sale.id;
        // A filed correction comes with an offer of its receipt; one that isn't filed has none to
        // offer and stays up as an error.
        if (correction.isFiled)
            offerReceipt(screen_, host_, correction.sale, correction.text, key);
        else
            showNotice(screen_, correction.text, {.isError = true, .persistent = true, .key = key});
    }
}

void ReturnNotices::tellReturn(const SaleReturnRecord& record) {
    const QString key = u"return-"_s + record.id;
    QString text = u"Өмнө эхэлсэн буцаалт %1 дууслаа: %2."_s.arg(record.number, refundsText(record));
    // What is sent by phone stands among the money to send back until it has gone: asked after here as well,
    // it would go twice.
    const auto isSentByHand = [](const RefundPayment& refund) {
        return refund.status == RefundPaymentStatus::waiting;
    };
    // A record without refunds leaves the sentence out too, since all_of() holds for an empty
    // list.
    if (!std::ranges::all_of(record.refunds, isSentByHand)) text += u" Мөнгө өгсөн эсэхээ шалгана уу."_s;
    // The sale is looked up only when the reversal amended it. If it isn't in the history either,
    // the plain notice below is shown without an offer to print.
    const auto sale = record.reversal == ReturnFilingState::amended
                          ? host_.answer(SaleHistoryQuery{}).find(record.saleId)
                          : std::nullopt;
    if (!sale) return showNotice(screen_, text, {.persistent = true, .key = key});
    // The paper that the customer has is void.
    const QString paper = u" №%1: үлдсэн барааны шинэ баримт гараагүй бол хэвлэнэ үү."_s.arg(sale->number);
    offerReceipt(screen_, host_, *sale, text + paper, key);
}

}  // namespace zeq
