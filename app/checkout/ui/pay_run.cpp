#include "app/checkout/ui/pay_run.h"

#include "app/checkout/pay_steps.h"
#include "app/checkout/ui/pay_gate.h"
#include "app/checkout/ui/payment_window.h"
#include "app/checkout/ui/sale_cover.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/sale/sale.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

const QString orderStays = u"Захиалга хэвээр байна.\nТөлбөр аваагүй."_s;

/// A flag that is off again on every way out.
struct Held {
    bool& flag;
    explicit Held(bool& flag) : flag(flag) { flag = true; }
    ~Held() { flag = false; }
};

/// The customer's display shows a payment until it is given up, or confirmed: then the sale takes over.
struct ShownPayment {
    Observable<LastSaleStatus>& status;
    bool isConfirmed = false;
    explicit ShownPayment(Observable<LastSaleStatus>& status) : status(status) {}
    ~ShownPayment() {
        if (!isConfirmed) status.set({});
    }
};

}  // namespace

PayRun::PayRun(QWidget* screen, Host& host, PayHooks hooks)
    : screen_(screen), host_(host), hooks_(std::move(hooks)) {}

void PayRun::tell(const QString& problem) {
    showNotice(screen_, problem, {.isError = true, .persistent = true, .key = payProblemKey});
    hooks_.refocus();
}

Task<> PayRun::payAfterZeroQuestion() {
    const SaleOrder order = *host_.answer(CurrentOrderState{});
    if (isRunning_ || order.lines.empty()) co_return;
    if (priceOrder(order, priceRules(host_)).due.isZero()) {
        Question question{
            .title = u"0 ₮. Зөв үү?"_s, .confirm = u"Зөв"_s, .message = u"Үнэгүй борлуулалт болно."_s};
        const bool isMeant = co_await ask(screen_, std::move(question));
        if (!isMeant) {
            hooks_.refocus();
            co_return;
        }
    }
    co_await pay();
}

Task<> PayRun::pay() {
    if (isRunning_ || host_.answer(CurrentOrderState{})->lines.empty()) co_return;
    const Held running(isRunning_);
    if (host_.answer(LastSaleState{})->isBeingPaid()) {
        // Confirmed on a screen that has gone since: its money must not be taken again.
        tell(u"Өмнөх борлуулалт бүртгэгдэж байна. Түр хүлээнэ үү."_s);
        co_return;
    }
    const bool isWeighed = co_await weighWhatWaits(screen_, host_);
    if (!isWeighed) {
        hooks_.refocus();
        co_return;
    }
    // It is about the last attempt.
    for (const Notice& notice : std::vector(*layerOf(screen_).notices())) {
        if (notice.key == payProblemKey) layerOf(screen_).notices().dismiss(notice.id);
    }
    bool again = true;
    while (again) {
        if (!co_await confirmUnsentKitchenLines(screen_, host_)) co_return;
        co_await host_.carryOut(ParkTableOrderCommand());
        again = co_await tryOnce();
    }
}

Task<bool> PayRun::tryOnce() {
    std::optional<LocalReceipt> receipt;
    std::exception_ptr error;
    QString check;
    try {
        receipt = co_await takeAndKeep();
        // From here on the sale stands, whatever the screen makes of it.
        if (receipt) co_await hooks_.afterSale(*receipt);
    } catch (const PayStepTimeout& timeout) {
        error = std::current_exception();
        check = timeout.check();
    } catch (...) {
        error = std::current_exception();
    }
    if (error) reportFailure(error, u"pay"_s);
    // Otherwise they wait until this order has gone.
    if (receipt) co_await takeNextCodes(screen_, host_);
    if (receipt || !error) co_return false;
    if (!isKeeping_) co_return co_await asksForAnother(check);
    isKeeping_ = false;
    tell(u"Борлуулалт бүртгэгдсэнгүй. Захиалга хэвээр байна."_s);
    co_return false;
}

Task<bool> PayRun::asksForAnother(QString check) {
    const QString why = check.isEmpty() ? QString() : check + u" шалгалт хариу өгсөнгүй.\n"_s;
    const bool again = co_await askPayProblem(screen_, u"pay-not-started"_s, u"Төлбөр эхэлсэнгүй"_s,
                                              why + orderStays, u"Дахин оролдох"_s);
    hooks_.refocus();
    co_return again;
}

Task<std::optional<LocalReceipt>> PayRun::takeAndKeep() {
    const IdleHold staysOpen;
    const SaleOrderController& order = host_.answer(CurrentOrderState{});
    PayGate gate(screen_, host_, busy_);
    SaleOrder checked;
    SaleTotals totals;
    // What was scanned during the checks is paid for, too.
    while (checked.lines != order->lines || checked.discount != order->discount) {
        const bool isWeighed = co_await weighWhatWaits(screen_, host_);
        checked = *order;
        // Somebody took everything out meanwhile.
        if (!isWeighed || checked.lines.empty()) {
            hooks_.refocus();
            co_return std::nullopt;
        }
        totals = priceOrder(checked, priceRules(host_));
        const bool passes = co_await gate.letsThrough(checked, totals);
        if (!passes) {
            hooks_.refocus();
            co_return std::nullopt;
        }
    }
    ShownPayment shown(host_.answer(LastSaleState{}));
    auto payment = co_await takePaymentOf(totals);
    if (!payment) {
        hooks_.refocus();
        co_return std::nullopt;
    }
    // The order has got its stamps and its member meanwhile.
    CompleteSaleCommand sale{{}, *order, totals, std::move(*payment)};
    isKeeping_ = shown.isConfirmed = true;
    coverWhileKept(screen_, host_);
    const SaleOutcome outcome = co_await host_.carryOut(std::move(sale));
    isKeeping_ = false;
    if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) {
        tell(refusal->text);
        co_return std::nullopt;
    }
    co_return std::get<LocalReceipt>(outcome);
}

Task<std::optional<CheckoutPayment>> PayRun::takePaymentOf(SaleTotals totals) {
    auto deposit = hooks_.deposit ? hooks_.deposit() : std::nullopt;
    // What it was more goes back to the guest.
    if (deposit) deposit->amount = std::min(deposit->amount, totals.due);
    const Tugriks rest = totals.due - (deposit ? deposit->amount : Tugriks());
    host_.answer(LastSaleState{}).set({.stage = LastSaleStatus::posting, .due = rest});
    std::optional<CheckoutPayment> payment = CheckoutPayment{};
    if (!deposit || !rest.isZero()) payment = co_await takePayment(screen_, host_, totals, rest);
    if (!payment || !deposit || deposit->amount.isZero()) co_return payment;
    for (const PaymentMethod& method : *host_.answer(PaymentMethodsQuery{})) {
        if (method.enabled && method.kind == deposit->kind && deposit->methodId.isEmpty())
            deposit->methodId = method.id;
    }
    deposit->deposit = true;
    payment->tenders.push_back(std::move(*deposit));
    co_return payment;
}

static Task<> keepAlive(std::shared_ptr<PayRun> run, Task<> (PayRun::*start)()) {
    co_await (run.get()->*start)();
}

PayFlow::PayFlow(QWidget* screen, Host& host, PayHooks hooks)
    : run_(std::make_shared<PayRun>(screen, host, std::move(hooks))) {}

Task<> PayFlow::payCurrentOrder() {
    return keepAlive(run_, &PayRun::pay);
}

Task<> PayFlow::confirmZeroTotalThenPay() {
    return keepAlive(run_, &PayRun::payAfterZeroQuestion);
}

const Observable<bool>& PayFlow::busy() const {
    return run_->busy();
}

}  // namespace zeq
