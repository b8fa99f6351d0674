#include "app/receipts/ui/refund_pill.h"

#include "app/admin/payment_request.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/pill.h"
#include "app/receipts/ui/payment_question.h"

namespace zeq {

static Task<> askAboutOldest(const QWidget* from, const Host& host) {
    const std::vector<PaymentRequest> waiting = *host.answer(WaitingPaymentsQuery{});
    const auto refund = std::ranges::find(waiting, PaymentPurpose::refund, &PaymentRequest::purpose);
    const std::vector<PaymentRequest> spare = *host.answer(MoneyWithoutSaleQuery{});
    if (refund != waiting.end())
        co_await askAboutPayment(from, host, *refund);
    else if (!spare.empty())
        co_await askAboutPayment(from, host, spare.front());
}

QWidget* refundPill(const Host& host) {
    Pill* pill = kitStatusPill({}, Tone::care, u"refunds-status"_s);
    pill->whenPressed([pill, &host] { return askAboutOldest(pill, host); });
    const auto& waiting = host.answer(WaitingPaymentsQuery{});
    const auto& spare = host.answer(MoneyWithoutSaleQuery{});
    const auto refresh = [pill, &waiting, &spare] {
        const auto count = std::ranges::count(*waiting, PaymentPurpose::refund, &PaymentRequest::purpose) +
                           std::ssize(*spare);
        pill->setText(u"Буцаах мөнгө: %1"_s.arg(count), Tone::care);
        pill->setProperty("wanted", count > 0);
        setShown(pill, count > 0);
    };
    waiting.watch(pill, refresh);
    spare.watch(pill, refresh);
    refresh();
    return pill;
}

}  // namespace zeq
