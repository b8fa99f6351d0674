/*
 * Leads one payment from the press on "pay" to the kept sale or to a question about what stopped
 * it. PayFlow starts a coroutine that holds the PayRun; pay() turns away a second payment and
 * repeats tryOnce() for as long as the cashier wants another attempt. Within an attempt,
 * takeAndKeep() covers the window, runs the checks, takes the money and sends the sale. Two things
 * outlast a failed attempt: taken_, with the desk and its entries, and unkept_, which says why a
 * sale whose money was taken wasn't kept.
 */
#include "app/checkout/ui/pay_run.h"

#include "app/catalog/catalog.h"
#include "app/checkout/open_payment.h"
#include "app/checkout/pay_steps.h"
#include "app/checkout/ui/payment_window.h"
#include "app/checkout/ui/sale_cover.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/core/sooner.h"
#include "app/core/text.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/receipts/ui/payment_question.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

const QString moneyGivenKey = u"pay-money-given"_s;
const QString orderStays = u"Захиалга хэвээр байна.\nТөлбөр аваагүй."_s;

/// The till's one payment, from the first check on. It is given up with this object, unless it was confirmed:
/// then the sale takes over.
struct OnePayment {
    Observable<LastSaleStatus>& status;
    explicit OnePayment(Observable<LastSaleStatus>& status) : status(status) {
        status.set({.stage = LastSaleStatus::checking});
    }
    ~OnePayment() {
        // In the stage "keeping" the status is left alone, so pay() goes on refusing a second
        // payment even after the coroutine that began this one has gone.
        if (status->isBeingPaid() && status->stage != LastSaleStatus::keeping) status.set({});
    }
};

/// A counter's order has its number only while it is paid.
OrderSource withoutNumber(const OrderSource& source) {
    // All counter orders become equal this way, so getting a number during payment doesn't look
    // like a change to another order.
    return source.mode == SaleMode::counter ? OrderSource() : source;
}

}  // namespace

// A screen with a deposit keeps its payment in visit_, apart from the TakenPaymentState that other
// screens get from the host. The test reads hooks_ because the parameter has been moved from.
PayRun::PayRun(QWidget* screen, Host& host, PayHooks hooks)
    : screen_(screen),
      host_(host),
      hooks_(std::move(hooks)),
      taken_(hooks_.deposit ? visit_ : host.answer(TakenPaymentState{})) {
    // The next customer has given nothing yet.
    const SaleOrderController& order = host.answer(CurrentOrderState{});
    // Captures the screen and the order instead of `this`, so the watcher doesn't rely on the run
    // still being there.
    order.watch(screen, [screen, &order] {
        if (order->lines.empty() && Stage::windowOf(screen))
            layerOf(screen).notices().keepOnly(moneyGivenKey);
    });
}

bool PayRun::hasLines() const {
    return !host_.answer(CurrentOrderState{})->lines.empty();
}

// Looks from the focused widget up through its parents for a number field that shows an error.
// True makes payWith stop before a payment begins, with the number selected for retyping.
bool PayRun::leadsBackToNumber() {
    for (QWidget* at = QApplication::focusWidget(); at; at = at->parentWidget()) {
        auto* field = qobject_cast<NumberField*>(at);
        if (!field || field->error().isEmpty()) continue;
        field->input()->selectAll();
        QApplication::beep();
        // Whoever presses once more means what stands there, unless that can't be sold.
        field->forgetSlip();
        return true;
    }
    return false;
}

void PayRun::tell(const QString& problem, const QString& key) {
    showNotice(screen_, problem, {.isError = true, .persistent = true, .key = key});
}

void PayRun::forgetProblems() {
    for (const QString& key : {payProblemKey, moneyGivenKey})
        layerOf(screen_).notices().keepOnly(key);
}

// An order with something due passes without a question. It is priced by the same rules as in
// check().
Task<bool> PayRun::confirmZeroTotal() {
    if (!priceOrder(*host_.answer(CurrentOrderState{}), priceRules(host_)).due.isZero()) co_return true;
    Question question{
        .title = u"0 ₮. Зөв үү?"_s, .confirm = u"Зөв"_s, .message = u"Үнэгүй борлуулалт болно."_s};
    co_return co_await ask(screen_, std::move(question));
}

Task<> PayRun::pay(std::optional<Task<bool>> before) {
    const LastSaleStatus& sale = *host_.answer(LastSaleState{});
    // A press during the earlier stages of a payment is ignored without a word; only a sale being
    // kept gets a notice.
    if (sale.isBeingPaid()) {
        // Confirmed on a screen that has gone since: its money must not be taken again.
        if (sale.stage == LastSaleStatus::keeping)
            tell(u"Өмнөх борлуулалт бүртгэгдэж байна. Түр хүлээнэ үү."_s);
        co_return;
    }
    forgetProblems();
    // `before` is handed over on the first round alone: a repeat finds the order in place and the
    // question answered. The attempt's OnePayment has ended by the time tryOnce returns, so an
    // order being paid now belongs to someone else's press.
    while (co_await tryOnce(std::exchange(before, std::nullopt))) {
        // Quick hands have begun anew before the question came.
        if (*host_.answer(OrderBeingPaidQuery{})) co_return;
    }
}

// True asks pay() for another round. The focus goes back to the screen only when there is none.
Task<bool> PayRun::tryOnce(std::optional<Task<bool>> before) {
    std::optional<LocalReceipt> receipt;
    // The error is carried out of the handlers because a coroutine can't await inside a catch
    // block, and the questions below have to.
    std::exception_ptr error;
    QString check;
    try {
        receipt = co_await takeAndKeep(std::move(before));
        if (receipt) co_await endSale(*receipt);
    } catch (const PayStepTimeout& timeout) {
        error = std::current_exception();
        check = timeout.check();
    } catch (...) {
        error = std::current_exception();
    }
    if (error) reportFailure(error, u"pay"_s);
    // The receipt is looked at before the error: if endSale throws, the failure is reported, but
    // the sale is kept and mustn't be offered for payment again.
    if (receipt) {
        forgetProblems();
        // They have waited until this order had gone.
        co_await takeNextCodes(screen_, host_);
        co_return false;
    }
    bool again = false;
    // A text in unkept_ outranks the error, since money was taken by then and the question has to
    // name it.
    if (!unkept_.isEmpty())
        again = co_await asksAboutMoney(std::exchange(unkept_, {}));
    else if (error)
        again = co_await asksForAnother(check);
    if (!again) hooks_.refocus();
    co_return again;
}

QString PayRun::takenText() const {
    // The desk's entries count unless they have to be made anew; otherwise the money noted on the
    // order itself is named.
    const auto payment =
        taken_.desk && !taken_.isEnteredAnew ? taken_.desk->model.buildCheckoutPayment() : std::nullopt;
    if (payment) return openPaymentText(payment->tenders, payment->credit);
    return givenText(*host_.answer(CurrentOrderState{}), *host_.answer(PaymentMethodsQuery{}));
}

// toldOn remembers which run has spoken of the money. The run that asked about it stays silent on
// its next attempt, while a run on another screen tells its cashier once.
void PayRun::tellOfTakenMoney() {
    const QString money = takenText();
    // An order that was put aside comes back without anybody remembering it.
    const bool isKnown = taken_.desk && taken_.toldOn.lock() == self_;
    if (money.isEmpty() || isKnown) return;
    taken_.toldOn = self_;
    tell(paidBeforeText(money), moneyGivenKey);
}

Task<bool> PayRun::asksAboutMoney(QString why) {
    const IdleHold staysOpen;
    const QString money = takenText();
    taken_.toldOn = self_;
    // Without money there is nothing to confirm again, so the reason is shown and no new attempt
    // follows.
    if (money.isEmpty()) {
        tell(why);
        co_return false;
    }
    co_return co_await askPayProblem(
        screen_, u"pay-unkept"_s, money + u" төлж байсан"_s,
        why + u"\nЗахиалга хэвээр байна. Мөнгө орсон бол дахин авахгүйгээр төлбөрийг батална уу."_s,
        u"Төлбөр рүү буцах"_s);
}

void PayRun::rememberDesk(std::shared_ptr<PaymentDesk> desk) {
    const SaleOrderController& order = host_.answer(CurrentOrderState{});
    taken_.desk = std::move(desk);
    taken_.source = withoutNumber(order->source);
    taken_.isEnteredAnew = false;
    // Goods may come and go, but what follows an empty order is the next customer's. A visit's order stands
    // here only while it is paid.
    taken_.order = order.watch([&taken = taken_, &order] {
        // An order emptied or exchanged for another drops the desk, so one customer's entries
        // don't reach the next. A counter order that merely gets a number keeps it.
        const bool isOther = order->lines.empty() || withoutNumber(order->source) != taken.source;
        if (isOther && taken.source.mode != SaleMode::booking) taken.desk.reset();
    });
}

// Builds a new desk each time and uses it to see whether the remembered one still fits. If sale,
// amount to pay, isOwner and member all agree, the old desk returns with its entries. If a line
// was added, say, the new desk is used and takes over just the buyer and wantsCitizen, besides the
// money given on the order.
std::shared_ptr<PaymentDesk> PayRun::deskFor(SaleTotals totals, Tugriks rest) {
    const SaleOrder& order = *host_.answer(CurrentOrderState{});
    if (withoutNumber(order.source) != taken_.source) taken_.desk.reset();
    auto desk = std::make_shared<PaymentDesk>(host_, std::move(totals), rest);
    if (!taken_.desk) {
        desk->model.takeMoney(order.given);
        return desk;
    }
    const auto& member = taken_.desk->model.entries()->member;
    const bool isSame = !taken_.isEnteredAnew && taken_.desk->sale == desk->sale &&
                        taken_.desk->model.terms().total == rest && taken_.desk->isOwner == desk->isOwner &&
                        order.customerId == (member ? std::optional(member->id) : std::nullopt);
    if (isSame) desk = taken_.desk;
    // Guests of another table may have brought theirs along since.
    desk->model.takeMoney(order.given);
    if (isSame) return desk;
    desk->buyer.set(*taken_.desk->buyer);
    desk->wantsCitizen.set(*taken_.desk->wantsCitizen);
    return desk;
}

// `check` is empty for errors other than a timeout, and then the text names no check.
Task<bool> PayRun::asksForAnother(QString check) {
    const QString why = check.isEmpty() ? QString() : check + u" шалгалт хариу өгсөнгүй.\n"_s;
    co_return co_await askPayProblem(screen_, u"pay-not-started"_s, u"Төлбөр эхэлсэнгүй"_s, why + orderStays,
                                     u"Дахин оролдох"_s);
}

// Asked before the payment and again after it, for tables only. doubted_ holds the last message:
// if the cashier accepted it before paying, the same one is passed over afterwards, but a
// different one is asked about.
Task<bool> PayRun::confirmStillOwed(bool isPaid) {
    const bool isTable = host_.answer(CurrentOrderState{})->source.mode == SaleMode::table;
    const auto doubt =
        isTable ? co_await host_.carryOut(DoubtPaidTwiceCommand{.isPaid = isPaid}) : std::nullopt;
    const QString known = std::exchange(doubted_, doubt ? doubt->message : QString());
    if (!doubt || (isPaid && known == doubt->message)) co_return true;
    Question question{.title = doubt->question,
                      .confirm = doubt->confirm,
                      .message = doubt->message,
                      .danger = doubt->isTold,
                      .key = u"pay-twice-question"_s};
    co_return co_await ask(screen_, std::move(question));
}

Task<bool> PayRun::confirmPaidOnce(OrderSource source, CheckoutPayment payment) {
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (source.mode != SaleMode::table || order->source != source) co_return true;
    // Copied before leaveMoneyWithOrder changes the order, to have something to return to. With 5
    // 000 given earlier and 20 000 now paid by phone, a "no" puts back the 5 000 and keeps the 20
    // 000.
    std::map<QString, Tugriks> given = order->given;
    // The server may take some seconds, in which the power fails or the next customer's goods are scanned.
    leaveMoneyWithOrder(host_, source, payment);
    LastSaleStatus sale = *host_.answer(LastSaleState{});
    sale.isConfirmed = true;
    host_.answer(LastSaleState{}).set(std::move(sale));
    if (co_await confirmStillOwed(true)) co_return true;
    // It goes back at once, but for what came by phone.
    for (const auto& [methodId, amount] : givenByPhone(host_, *order))
        given[methodId] = amount;
    // While the question was open, another order may have become the current one; its money isn't
    // touched.
    if (order->source == source) editOrder(order, setMoneyGiven, given);
    taken_.desk.reset();
    co_return false;
}

// Each wait below lets the order change, so the loop prices and checks a copy, then compares it
// with the live order. Goods scanned during the gate's checks cause another full round, and the
// totals returned belong to lines that have passed. Stamps aren't compared, so those the gate
// writes don't start a round.
Task<std::optional<SaleTotals>> PayRun::check() {
    if (!co_await confirmStillOwed()) co_return std::nullopt;
    if (!co_await confirmUnsentKitchenLines(screen_, host_)) co_return std::nullopt;
    host_.write(ParkTableOrderChange());
    const SaleOrderController& order = host_.answer(CurrentOrderState{});
    PayGate gate(screen_, host_);
    SaleOrder checked;
    SaleTotals totals;
    // What was scanned during the checks is paid for, too.
    do {
        const bool isWeighed = co_await weighWhatWaits(screen_, host_);
        // Weighing and taxes come before the copy is made, so that their changes are in it and
        // don't count as a difference.
        editOrder(host_.answer(CurrentOrderState{}), takePresentTaxes, *host_.answer(CatalogProductsQuery{}));
        checked = *order;
        // Somebody took everything out meanwhile.
        if (!isWeighed || checked.lines.empty()) co_return std::nullopt;
        totals = priceOrder(checked, priceRules(host_));
        const bool passes = co_await gate.letsThrough(checked, totals);
        if (!passes) co_return std::nullopt;
    } while (checked.lines != order->lines || checked.discount != order->discount);
    co_return totals;
}

// The order of steps matters: the status is set first, which bars other payments, then the cover
// comes, and `before` runs under it.
Task<std::optional<LocalReceipt>> PayRun::takeAndKeep(std::optional<Task<bool>> before) {
    const IdleHold staysOpen;
    const OnePayment one(host_.answer(LastSaleState{}));
    // The cover's callback gives an empty result here, which ends the wait for check() early, as
    // if a check had failed.
    const Pending<std::optional<SaleTotals>> checked;
    coverWhilePaid(screen_, host_, [checked] { checked.give(std::nullopt); });
    if (before && !co_await std::move(*before)) co_return std::nullopt;
    const auto totals = co_await orSooner(check(), checked);
    if (!totals) co_return std::nullopt;
    // Kept from before the payment, because the sale must go under the source it was checked with,
    // whatever the current order says later.
    const OrderSource source = host_.answer(CurrentOrderState{})->source;
    auto payment = co_await takePaymentOf(*totals);
    if (!payment) co_return std::nullopt;
    if (!co_await confirmPaidOnce(source, *payment)) co_return std::nullopt;
    // The order has got its stamps and its member meanwhile.
    CompleteSaleCommand sale{{}, *host_.answer(CurrentOrderState{}), *totals, std::move(*payment)};
    sale.order.source = source;
    // Set before the command, so that a throw also leaves a text behind and tryOnce asks about the
    // money. A kept sale clears it; a refusal puts its own text there.
    unkept_ = u"Борлуулалт бүртгэгдсэнгүй."_s;
    const SaleOutcome outcome = co_await host_.carryOut(std::move(sale));
    const auto* refusal = std::get_if<SaleRefusal>(&outcome);
    unkept_ = refusal ? refusal->text : QString();
    // A kept sale needs its desk no more, and a changed order can't use it. After other refusals
    // it stays for the next attempt, but for a loan or points the entries must be made again.
    if (!refusal || refusal->kind == SaleFailureKind::orderChanged) taken_.desk.reset();
    if (refusal) {
        taken_.isEnteredAnew =
            refusal->kind == SaleFailureKind::loan || refusal->kind == SaleFailureKind::points;
        co_return std::nullopt;
    }
    co_return std::get<LocalReceipt>(outcome);
}

// The sale stands, whatever the screen makes of it.
Task<> PayRun::endSale(LocalReceipt receipt) {
    forgetProblems();
    // Payments that arrived beyond what the sale needed. One notice lists them all before
    // afterSale runs, and each gets its own question after it.
    const std::vector<PaymentRequest> spare = host_.answer(MoneyNotNeededQuery{});
    QStringList amounts;
    for (const PaymentRequest& request : spare)
        amounts << request.methodName + u' ' + formatMoney(request.amount);
    // While the buyer is still there.
    if (!spare.empty()) tell(amounts.join(u", "_s) + u" илүү төлсөн: буцаан шилжүүлнэ үү."_s);
    co_await hooks_.afterSale(receipt);
    for (const PaymentRequest& request : spare)
        co_await askAboutPayment(screen_, host_, request);
}

Task<std::optional<CheckoutPayment>> PayRun::takePaymentOf(SaleTotals totals) {
    auto deposit = hooks_.deposit ? hooks_.deposit() : std::nullopt;
    // What it was more goes back to the guest.
    if (deposit) deposit->amount = std::min(deposit->amount, totals.due);
    // A deposit of 50 000 on a sale of 30 000 is cut to 30 000 and leaves a rest of 0; on a sale
    // of 80 000 the window asks for the other 30 000.
    const Tugriks rest = totals.due - (deposit ? deposit->amount : Tugriks());
    host_.answer(LastSaleState{}).set({.stage = LastSaleStatus::posting, .due = rest});
    // Starts as a payment without tenders rather than as none: when the deposit covers everything,
    // the window is skipped and this still counts as paid.
    std::optional<CheckoutPayment> payment = CheckoutPayment{};
    if (!deposit || !rest.isZero()) {
        const PaySteps steps(host_.answer(DeviceSettingsQuery{}).folder());
        // Members, their points and debts are read here.
        auto desk = steps.time(u"paymentDesk"_s, [&] { return deskFor(std::move(totals), rest); });
        // Comes after deskFor, which drops the desk of another order; otherwise its money would be
        // announced here.
        tellOfTakenMoney();
        payment = co_await takePayment(screen_, desk);
        if (!payment) {
            editOrder(host_.answer(CurrentOrderState{}), setMoneyGiven, desk->model.leaveOnlyGiven());
        }
        // A desk closed without payment is remembered only if there was one before it. What was
        // really given has been put on the order just above.
        if (payment || taken_.desk) rememberDesk(std::move(desk));
    }
    if (!payment || !deposit || deposit->amount.isZero()) co_return payment;
    // A deposit without a method gets the first enabled one of its kind; once the id is filled,
    // later ones are passed over.
    for (const PaymentMethod& method : *host_.answer(PaymentMethodsQuery{})) {
        if (method.enabled && method.kind == deposit->kind && deposit->methodId.isEmpty())
            deposit->methodId = method.id;
    }
    deposit->deposit = true;
    payment->tenders.push_back(std::move(*deposit));
    co_return payment;
}

// A free function with the run as a parameter: the coroutine then owns a share of it and can
// finish after the PayFlow has gone.
static Task<> payWith(std::shared_ptr<PayRun> run, bool asksAboutZero) {
    if (!run->hasLines() || PayRun::leadsBackToNumber()) co_return;
    std::optional<Task<bool>> question;
    if (asksAboutZero) question = run->confirmZeroTotal();
    co_await run->pay(std::move(question));
}

// Doesn't look at the lines or the focused field first, as the order to be paid becomes current
// only when makeCurrent runs.
static Task<> payWithOrder(std::shared_ptr<PayRun> run, Task<bool> makeCurrent) {
    co_await run->pay(std::move(makeCurrent));
}

PayFlow::PayFlow(QWidget* screen, Host& host, PayHooks hooks)
    : run_(std::make_shared<PayRun>(screen, host, std::move(hooks))) {}

Task<> PayFlow::payCurrentOrder() {
    return payWith(run_, false);
}

Task<> PayFlow::confirmZeroTotalThenPay() {
    return payWith(run_, true);
}

Task<> PayFlow::payAfter(Task<bool> makeCurrent) {
    return payWithOrder(run_, std::move(makeCurrent));
}

}  // namespace zeq
