/*
 * Runs the checks that come before any money is taken, one after another, and ends at the first
 * that fails. A plain refusal becomes an error notice, while a question the cashier turns down
 * just ends the attempt. Most checks go through steps_, which names and times them, and what is
 * asked for the fiscal receipt is skipped when no line is taxed or the till doesn't file. The
 * scanned stamps are written to the current order last, once everything else has passed.
 */
#include "app/checkout/ui/pay_gate.h"

#include "app/admin/payment_method.h"
#include "app/checkout/checkout_texts.h"
#include "app/checkout/filing_rules.h"
#include "app/checkout/fiscal_receipt.h"
#include "app/checkout/open_payment.h"
#include "app/core/device_settings.h"
#include "app/core/text.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/place_dialog.h"
#include "app/fiscal/ui/stamp_dialog.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/printing/printing.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

// The tax service may be slow to wake up.
constexpr milliseconds fiscalLimit = 30s;

}  // namespace

// The keys of the two buttons are built from `key`: "pay-unkept" gives "pay-unkept-close" and
// "pay-unkept-yes". Return confirms.
Task<bool> askPayProblem(const QWidget* from, QString key, QString title, QString message, QString action) {
    Question question{.title = title,
                      .confirm = action,
                      .message = message,
                      .cancel = u"Хаах"_s,
                      .isProblem = true,
                      .confirmKey = Qt::Key_Return,
                      .key = key,
                      .cancelKey = key + u"-close"_s,
                      .confirmButtonKey = key + u"-yes"_s};
    co_return co_await ask(from, std::move(question));
}

PayGate::PayGate(QWidget* screen, Host& host)
    : screen_(screen), host_(host), steps_(host.answer(DeviceSettingsQuery{}).folder()) {}

// Order and totals are taken by value: the checks wait for the cashier and the network, and the
// current order may change in that time. The caller compares afterwards.
Task<bool> PayGate::letsThrough(SaleOrder order, SaleTotals totals) {
    steps_.append(u"--- pay"_s);
    if (const auto block = steps_.time(u"saleBlock"_s, [this] { return saleBlockCheck(host_); }))
        co_return refuse(*block);
    // Worked out here but asked about further down, so nobody decides about missing stock for a
    // sale that the fiscal checks refuse anyway.
    auto shortages = steps_.time(u"shortages"_s, [&] { return stockShortagesCheck(host_, order); });
    if (hasTaxedLines(totals) && filingRules(host_).tillFiles()) {
        std::vector<OrderLine> taxed;
        for (const SaleLineTotals& line : linesWithTaxCategories(totals))
            taxed.push_back(line.line);
        if (!co_await isPlaceConfirmed()) {
            co_return refuse(notSoldText(wrongBranchText()));
        }
        // The cheap count spares the list and its questions on an ordinary sale. The interrupted
        // payment is forgotten only once all is settled; after a "no" it stays for the next
        // attempt, which needs it to name the money.
        const int unanswered = steps_.time(u"unanswered"_s, [this] { return unansweredFilingsCount(host_); });
        if (unanswered > 0) {
            auto& interrupted = host_.answer(InterruptedPaymentState{});
            const bool isSettled = co_await settleUnansweredSales(screen_, host_, *interrupted);
            if (!isSettled) co_return false;
            interrupted.set(std::nullopt);
        }
        const auto refusal = co_await fiscalRefusal(std::move(taxed));
        if (refusal) co_return refuse(notSoldText(*refusal));
    }
    if (!shortages.empty() && !co_await mayGoBelowZero(order, std::move(shortages))) co_return false;
    const auto refusal = steps_.time(
        u"paymentMethods"_s, [this] { return paymentMethodsRefusal(*host_.answer(PaymentMethodsQuery{})); });
    if (refusal) co_return refuse(*refusal);
    co_return co_await hasAllStamps(std::move(order));
}

// Returns false so that a check can show its reason and end in one statement.
bool PayGate::refuse(const QString& text) {
    showNotice(screen_, text, {.isError = true, .key = payProblemKey});
    return false;
}

// No place to confirm counts as confirmed. A place that was declined isn't remembered, and
// letsThrough turns the false into the notice about the wrong branch.
Task<bool> PayGate::isPlaceConfirmed() {
    const auto place =
        co_await steps_.run(u"placeToConfirm"_s, u"Дэлгүүрийн"_s, placeToConfirm(std::as_const(host_)));
    if (!place) co_return true;
    if (!co_await confirmPlace(screen_, *place)) co_return false;
    rememberConfirmedPlace(host_, *place);
    co_return true;
}

// An empty result means no objection. The lines are looked at only after the preflight has passed,
// and the preflight has its own limit of 30 seconds.
Task<std::optional<QString>> PayGate::fiscalRefusal(std::vector<OrderLine> lines) {
    const bool hasPrinter = host_.answer(ReceiptPrinterQuery{})->has_value();
    const auto refusal = co_await steps_.run(u"preflight"_s, u"И-баримтын"_s,
                                             fiscalPreflightCheck(host_, hasPrinter), {}, fiscalLimit);
    if (refusal) co_return refusal;
    co_return steps_.time(u"checkLines"_s, [&] { return fiscalLinesCheck(host_, lines); });
}

Task<bool> settleUnansweredSales(const QWidget* from, const Host& host, std::optional<LocalReceipt> paid) {
    while (true) {
        // A copy, because `filing` points into it while the question is open. The list is read
        // anew each round, since an answer may have changed it; the loop ends when no sale is left
        // that still has to be looked at.
        const std::vector<FiscalFiling> open = *host.answer(UnansweredFilingsQuery{});
        const auto filing = std::ranges::find_if(open, [](const FiscalFiling& each) {
            return each.kind == FilingKind::sale && !isLeftThere(each);
        });
        if (filing == open.end()) co_return true;
        QString remark;
        // The remark about money belongs to one receipt: the one whose id is the key of the filing
        // asked about.
        if (paid && filing->key == paid->id)
            remark = paidBeforeText(openPaymentText(paid->payments, paid->credit));
        const bool isSeen = co_await askWhatIsRegistered(from, host, *filing, std::move(remark));
        if (!isSeen) co_return false;
    }
}

Task<bool> PayGate::mayGoBelowZero(const SaleOrder& order, std::vector<StockShortage> shortages) {
    // What was brought to a table without an order to the kitchen has been eaten all the same.
    const bool mayBeServed = order.source.mode == SaleMode::table;
    Question question{.title = u"Үлдэгдэл хүрэхгүй"_s,
                      .confirm = mayBeServed ? u"Зочин авсан, төлөх"_s : u"Ойлголоо"_s,
                      .message = shortagesText(host_, shortages),
                      .cancel = mayBeServed ? u"Буцах"_s : QString(),
                      .key = u"sell-short"_s,
                      .cancelKey = u"sell-short-back"_s,
                      .confirmButtonKey = u"sell-short-ok"_s};
    // The question is put in either case, but its answer counts only for a table. At a counter it
    // merely informs, with one button, and the result is false even after a press on it.
    co_return co_await ask(screen_, std::move(question)) && mayBeServed;
}

Task<bool> PayGate::hasAllStamps(SaleOrder order) {
    const std::vector<OrderLine> stamped =
        steps_.time(u"itemCodes"_s, [&] { return linesWithStamps(host_, order.lines); });
    const auto missing = linesMissingStamps(stamped, order.stamps);
    if (missing.empty()) co_return true;
    // The scan gets all lines that need stamps along with the codes there already, not just the
    // missing ones. Without a result the notice names what was missing before the scan.
    const auto scanned = co_await scanExciseStamps(screen_, stamped, order.stamps);
    if (!scanned) co_return refuse(exciseStampMissingText(missing));
    // Goes to the current order, not to the copy being checked, so the sale must read the order
    // again to have the codes.
    for (const auto& [productId, codes] : *scanned)
        editOrder(host_.answer(CurrentOrderState{}), setOrderStampCodes, productId, codes);
    co_return true;
}

}  // namespace zeq
