#include "app/kitchen/ui/unsent_lines.h"

#include "app/core/literals.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

enum class UnsentChoice { send, skip };

KitButton* choiceButton(const QString& key, const QString& label, KitButtonTone tone, Work work) {
    auto* button = new KitButton(key, label, tone);
    button->whenPressed(std::move(work));
    return button;
}

QWidget* unsentDialog(const Answer<UnsentChoice>& answer) {
    auto* send = choiceButton(u"kitchen-unsent-send"_s, u"Илгээх"_s, KitButtonTone::primary,
                              [answer] { answer(UnsentChoice::send); });
    send->setAutofocus(true);
    const QList<QWidget*> buttons{
        choiceButton(u"kitchen-unsent-back"_s, u"Буцах"_s, KitButtonTone::secondary,
                     [answer] { answer.dismiss(); }),
        choiceButton(u"kitchen-unsent-skip"_s, u"Илгээхгүй"_s, KitButtonTone::secondary,
                     [answer] { answer(UnsentChoice::skip); }),
        send};
    return new KitDialogFrame(u"kitchen-unsent-dialog"_s, u"Илгээгээгүй мөр байна"_s, nullptr, buttons);
}

}  // namespace

// Only the order of an open table is sent before it is paid.
Task<> ticketsPrinted(const Host& host) {
    if (!*host.answer(KitchenSendingQuery{})) co_return;
    const auto& dispatch = host.answer(KitchenDispatchQuery{});
    const Pending<Done> over;
    const Watch printing = dispatch.watch([&] {
        if (!dispatch->busy) over.give({});
    });
    if (dispatch->busy) co_await over;
}

Task<bool> sendOrderToKitchen(const QWidget* from, const Host& host, std::vector<StockShortage> accepted) {
    const auto shortages = stockShortagesCheck(host, *host.answer(CurrentOrderState{}));
    if (!shortages.empty() && shortages != accepted) {
        Question question{.title = u"Үлдэгдэл хүрэхгүй"_s,
                          .confirm = u"Захиалах"_s,
                          .message = shortagesText(shortages),
                          .cancel = u"Буцах"_s,
                          .key = u"kitchen-short"_s,
                          .cancelKey = u"kitchen-short-back"_s,
                          .confirmButtonKey = u"kitchen-short-order"_s};
        if (!co_await ask(from, std::move(question))) co_return false;
    }
    co_return co_await host.carryOut(SendTableOrderToKitchenCommand());
}

Task<bool> confirmUnsentKitchenLines(const QWidget* from, const Host& host) {
    co_await ticketsPrinted(host);
    if (!host.answer(UnsentKitchenLinesQuery{})) co_return true;
    const std::function<QWidget*(const Answer<UnsentChoice>&)> build = unsentDialog;
    const auto choice = co_await showAppDialog<UnsentChoice>(from, build);
    if (choice != UnsentChoice::send) co_return choice.has_value();
    co_return co_await sendOrderToKitchen(from, host);
}

}  // namespace zeq
