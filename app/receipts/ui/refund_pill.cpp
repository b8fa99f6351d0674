/*
 * Gathers payment requests that need a person and shows their number on a pill. openMoney is the
 * one source for the pill, for the list in the window and for the press: it joins money without a
 * sale with waiting requests, and gives nothing to staff without a fitting right. The pill follows
 * three host answers and hides when the list is empty. A press asks about a single request
 * directly, and from two on opens a list that closes itself once nothing is left.
 */
#include "app/receipts/ui/refund_pill.h"

#include "app/admin/payment_request.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/core/text.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"
#include "app/receipts/ui/payment_question.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

/// Who only keeps the stock knows no customer, and could close for good what one is owed.
bool mayHandleMoney(const Host& host) {
    using enum Permission;
    // One of the three rights is enough. permissionRefusal gives a reason where a right is
    // lacking, hence the negation.
    return std::ranges::any_of(std::array{ordersCreate, ordersRead, paymentsRefund},
                               [&](Permission right) { return !permissionRefusal(host, right); });
}

/// Oldest first.
std::vector<PaymentRequest> openMoney(const Host& host) {
    if (!mayHandleMoney(host)) return {};
    std::vector<PaymentRequest> open = *host.answer(MoneyWithoutSaleQuery{});
    // Whoever takes a payment asks for it there.
    std::ranges::copy_if(*host.answer(WaitingPaymentsQuery{}), std::back_inserter(open),
                         [](const PaymentRequest& each) { return each.purpose != PaymentPurpose::sale; });
    // Stable, so requests begun at the same moment keep their order: those without a sale first.
    std::ranges::stable_sort(open, {}, &PaymentRequest::startedAt);
    return open;
}

// A refund counts whatever its state. Otherwise a confirmed request goes back, and one in another
// state still has to be checked.
bool isToSendBack(const PaymentRequest& request) {
    return request.purpose == PaymentPurpose::refund || request.state == PaymentRequestState::confirmed;
}

QString pillText(const std::vector<PaymentRequest>& open, ScreenLayout layout) {
    // A narrow head has to hold it beside what else is wrong.
    if (layout == ScreenLayout::tall) return u"Мөнгө: "_s + QString::number(open.size());
    // Of three requests, three to send back read Буцаах, none reads Шалгах, and two name both. The
    // number shown is three in each case.
    const auto back = std::ranges::count_if(open, isToSendBack);
    const QString what = back == std::ssize(open) ? u"Буцаах"_s
                         : back == 0              ? u"Шалгах"_s
                                                  : u"Буцаах, шалгах"_s;
    return what + u" мөнгө: "_s + QString::number(open.size());
}

class OpenMoneyList : public QWidget {
  public:
    OpenMoneyList(const Host& host, Answer<Done> close)
        : host_(host), close_(std::move(close)), rows_(&column(this)->gap(8)) {
        refresh_.watch(host.answer(MoneyWithoutSaleQuery{}));
        refresh_.watch(host.answer(WaitingPaymentsQuery{}));
        refresh();
    }

  private:
    void refresh() {
        const std::vector<PaymentRequest> open = openMoney(host_);
        if (open.empty()) return close_(Done{});
        QStringList keys;
        for (const PaymentRequest& request : open)
            keys << request.reference;
        // The tiles are made bare and filled in the loop below, since a request can change under
        // the same reference.
        rows_.set(keys, [](const QString& key) {
            return new RowTile(u"open-money-"_s + key, rowStyles::setting, {});
        });
        for (const PaymentRequest& request : open) {
            const bool isBack = isToSendBack(request);
            const bool isOfOrder = request.purpose == PaymentPurpose::sale;
            RowTile* row = rows_.at(request.reference);
            row->setContent(
                {.title = request.methodName + u' ' + formatMoney(request.amount),
                 .subtitle = withDots({isOfOrder ? u"Борлуулалтгүй үлдсэн"_s : QString(), originOf(request)}),
                 .mark = {.icon = isBack ? KitIconName::returns : KitIconName::payment},
                 .value = isBack ? u"Буцаан шилжүүлэх"_s : u"Орсныг шалгах"_s,
                 .tone = Tone::care});
            // The request is copied, as the list it came from ends with this call and the press
            // comes later.
            row->whenPressed([row, &host = host_, request] { return askAbout(row, host, request); });
        }
    }
    // The parameter by value puts the request into the coroutine's own frame, so it outlasts the
    // handler, which a refresh replaces.
    static Task<> askAbout(const QWidget* from, const Host& host, PaymentRequest request) {
        co_await askAboutPayment(from, host, std::move(request));
    }

    const Host& host_;
    Answer<Done> close_;
    KeyedRows<RowTile> rows_;
    Refresh refresh_{this, [this] { refresh(); }};
};

Task<> askAboutOpenMoney(const QWidget* from, const Host& host) {
    const std::vector<PaymentRequest> open = openMoney(host);
    if (open.size() == 1) co_await askAboutPayment(from, host, open.front());
    // None is left, or the one was just asked about.
    if (open.size() < 2) co_return;
    const PanelWindow window{.key = u"open-money"_s,
                             .head = {.title = u"Буцаах, шалгах мөнгө"_s, .icon = KitIconName::payment},
                             .width = 680};
    const auto build = [&](const Answer<Done>& answer) {
        return KitPanelWindow::Content{new OpenMoneyList(host, answer)};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace

QWidget* refundPill(const Host& host) {
    Pill* pill = kitStatusPill({}, Tone::care, u"refunds-status"_s);
    pill->whenPressed([pill, &host] { return askAboutOpenMoney(pill, host); });
    const auto refresh = [pill, &host] {
        const std::vector<PaymentRequest> open = openMoney(host);
        pill->setText(pillText(open, screenLayoutOf(pill)), Tone::care);
        pill->setProperty("wanted", !open.empty());
        setShown(pill, !open.empty());
    };
    host.answer(WaitingPaymentsQuery{}).watch(pill, refresh);
    host.answer(MoneyWithoutSaleQuery{}).watch(pill, refresh);
    // Who is signed in matters too, as their rights decide what openMoney gives.
    host.answer(SignedInStaffQuery{}).watch(pill, refresh);
    refresh();
    // A new shape changes the wording, not whether there is money, so the text alone is set.
    whenReshaped(
        pill, [pill, &host] { pill->setText(pillText(openMoney(host), screenLayoutOf(pill)), Tone::care); });
    return pill;
}

}  // namespace zeq
