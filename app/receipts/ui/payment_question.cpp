/*
 * Has a person look whether money has moved, and writes down what they say. askAboutPayment and
 * hasMoneyCome take their texts from wordsFor, show them through askWhetherDone and pass the
 * answer to the host, which returns the request as it then stands. takeByPhone builds on this for
 * the current order: it works out what is missing, looks for an unused payment or starts a new
 * request, and ties the request to the order before anybody is asked.
 */
#include "app/receipts/ui/payment_question.h"

#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

// The last three label the buttons, and so the answers: `done` gives true, `givenUp` false, and
// `later` no answer.
struct PaymentWords {
    QString title;
    QString advice;
    QString done;
    /// Empty: it can only be done or wait.
    QString givenUp = {};
    QString later = u"Дараа"_s;
};

/// It has come, and no sale needs it.
bool isSpare(const PaymentRequest& request) {
    return request.purpose == PaymentPurpose::sale && request.state == PaymentRequestState::confirmed;
}

// A refund and a spare payment share the words for sending money back. Only the spare one can also
// be answered with "Ороогүй", as its money may turn out not to be there; a refund leaves that
// label empty and gets no such button.
PaymentWords wordsFor(const Host& host, const PaymentRequest& request) {
    if (request.purpose == PaymentPurpose::refund || isSpare(request)) {
        return {
            request.methodName + u" буцаалт"_s,
            u"Энэ дүнг апп эсвэл терминалаасаа худалдан авагчид буцаан шилжүүлээд «Шилжүүлсэн» дарна уу. Кассаас бэлэн мөнгө бүү өг."_s,
            u"Шилжүүлсэн"_s, isSpare(request) ? u"Ороогүй"_s : QString()};
    }
    const QString advice =
        isWithoutSale(host, request)
            ? u"Захиалга нь өөрөөр төлөгдсөн эсвэл цуцлагдсан. Дэлгүүрийн утас эсвэл терминал дээр энэ мөнгө орсныг шалгана уу: орсон бол худалдан авагчид буцаана."_s
            : u"Дэлгүүрийн утас эсвэл терминал дээр мөнгө орсныг шалгана уу."_s;
    return {request.methodName + u" төлбөр"_s, advice, u"Мөнгө орсон"_s, u"Ороогүй"_s};
}

// Request and words are taken by value: they live in the coroutine until the dialog has ended, so
// `build` may capture them by reference.
Task<std::optional<bool>> askWhetherDone(const QWidget* from, PaymentRequest request, PaymentWords words) {
    const auto build = [&](const Answer<bool>& answer) -> QWidget* {
        const auto button = [](const QString& key, const QString& label, KitButtonTone tone,
                               std::function<void()> work) {
            auto* button = new KitButton(key, label, tone);
            button->whenPressed(std::move(work));
            return button;
        };
        auto* amount =
            new Label(formatMoney(request.amount), {.size = 34, .weight = TextWeight::heavy, .tabular = true},
                      {.alignment = Qt::AlignCenter});
        amount->setObjectName(u"payment-request-amount"_s);
        auto* body = column();
        body->gap(10).add(amount).add(
            paragraph(words.advice, {.size = 15, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter));
        // Two may be of the same amount.
        if (now() - request.startedAt > 1min || !request.detail.isEmpty())
            body->add(paragraph(originOf(request), {.size = 13}, Qt::AlignHCenter));
        QList<QWidget*> actions{button(u"payment-request-later"_s, words.later, KitButtonTone::secondary,
                                       [answer] { answer.dismiss(); })};
        if (!words.givenUp.isEmpty())
            actions += button(u"payment-request-no"_s, words.givenUp, KitButtonTone::secondary,
                              [answer] { answer(false); });
        auto* yes =
            button(u"payment-request-yes"_s, words.done, KitButtonTone::primary, [answer] { answer(true); });
        // The key that has just said that it came doesn't say that it went back, too.
        const bool hasKey = !isSpare(request);
        // The tall layout leaves out the hint only; the key is bound below all the same.
        if (hasKey && screenLayoutOf(from) != ScreenLayout::tall)
            yes->setLabel({.text = words.done, .shortcut = u"F12"_s});
        actions += yes;
        auto* frame = new KitDialogFrame(u"payment-request"_s, words.title, holder(body), actions);
        // Not by the Enter that confirmed the payment: somebody has to look whether the money is there.
        if (hasKey) bindKey(frame, Qt::Key_F12, [yes] { yes->press(); });
        return frame;
    };
    const OverlayOptions options{.name = words.title, .width = 480, .dismissible = false};
    co_return co_await showAppDialog<bool>(from, build, options);
}

}  // namespace

// Compares the reference alone, so a copy of the request with an outdated state still finds its
// entry.
bool isWithoutSale(const Host& host, const PaymentRequest& request) {
    const std::vector<PaymentRequest>& without = *host.answer(MoneyWithoutSaleQuery{});
    return std::ranges::find(without, request.reference, &PaymentRequest::reference) != without.end();
}

// Without a detail the word for its kind is dropped as well, so that no "Баримт №" stands there
// without a number.
QString originOf(const PaymentRequest& request) {
    const QString kind = request.detail.isEmpty()                       ? QString()
                         : request.purpose == PaymentPurpose::refund    ? u"Буцаалт "_s
                         : request.purpose == PaymentPurpose::repayment ? u"Кредит төлөлт "_s
                                                                        : u"Баримт №"_s;
    return withDots({kind + request.detail, formatSlashDateTime(request.startedAt)});
}

Task<PaymentRequest> askAboutPayment(const QWidget* from, const Host& host, PaymentRequest request) {
    // Noted before the dialog, because the answer written below may change what the host counts as
    // without a sale.
    const bool wasWithoutSale = isWithoutSale(host, request);
    const auto done = co_await askWhetherDone(from, request, wordsFor(host, request));
    // `request` is still the copy that the dialog showed, so this branch fits the words the person
    // has answered. "Later" writes nothing here.
    if (isSpare(request)) {
        if (done) request = host.write(NoteMoneySentBackChange{{}, request.reference, *done});
        co_return request;
    }
    // Written even without an answer, unlike above. A waiting payment without a sale that is now
    // confirmed has become spare, so the next call asks for it to be sent back. That call ends in
    // the branch above, so there is no third question.
    request = host.write(CheckPaymentRequestChange{{}, request.reference, done});
    // Whoever has seen it there can send it back at once.
    if (wasWithoutSale && isSpare(request)) co_return co_await askAboutPayment(from, host, request);
    co_return request;
}

// It may come later, whatever the cashier thinks of it now: only who looks afterwards can close it.
Task<bool> hasMoneyCome(const QWidget* from, const Host& host, PaymentRequest request) {
    PaymentWords words = wordsFor(host, request);
    // The label "Ороогүй" moves to the button that only dismisses, and the button for "no"
    // disappears. The answer is then true or none, so this dialog never reports the payment as
    // given up.
    words.later = std::exchange(words.givenUp, {});
    const auto done = co_await askWhetherDone(from, request, std::move(words));
    request = host.write(CheckPaymentRequestChange{{}, request.reference, done});
    co_return request.state == PaymentRequestState::confirmed;
}

Task<bool> takeByPhone(const QWidget* from, const Host& host, PaymentMethod method, Tugriks amount) {
    auto& order = host.answer(CurrentOrderState{});
    // What has come for it already isn't asked for again.
    const Tugriks missing = amount - moneyGiven(*order, method.id);
    // Of 5 000 with 2 000 given by this method, 3 000 is still asked for; with 5 000 or more
    // given, nobody is asked.
    if (missing <= Tugriks()) co_return true;
    // One that is found but not confirmed skips the question below and is used further down in
    // place of a new request.
    auto request = host.answer(UnusedPaymentQuery{{}, method.id, missing, order->requests});
    if (request && request->state == PaymentRequestState::confirmed) {
        Question question{.title = u"Орсон мөнгө байна"_s,
                          .confirm = u"Энэ борлуулалтынх"_s,
                          .message = u"%1 · %2, %3. Борлуулалт нь дуусаагүй."_s.arg(
                              method.name, formatMoney(request->amount), clockText(request->startedAt)),
                          .cancel = u"Өөр төлбөр"_s,
                          .key = u"payment-unused"_s,
                          .dismissible = false};
        if (co_await ask(from, std::move(question))) {
            editOrder(order, addMoneyByPhone, request->reference, method.id, request->amount);
            co_return true;
        }
        // The cashier says that it belongs to something else, so it is dropped and a new request
        // is started below.
        request.reset();
    }
    if (!request) request = host.write(TakePaymentChange{{}, method, missing});
    // Whenever the money comes, it finds its order.
    editOrder(order, addMoneyRequest, request->reference);
    // After a "no" the request isn't taken off the order here.
    if (co_await hasMoneyCome(from, host, *request)) co_return true;
    showNotice(from, method.name + u": төлбөр баталгаажаагүй. Дахин оролдох эсвэл өөр хэрэгслээр төлнө үү."_s,
               {.isError = true});
    co_return false;
}

}  // namespace zeq
