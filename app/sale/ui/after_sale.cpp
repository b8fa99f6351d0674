/*
 * Leads the cashier from a paid sale to the next one. A sale with a call number can first have it
 * settled under a cover; then what is left of a deposit is announced, and a panel shows the
 * payment, the change and the printing receipt. Closing that panel clears the last sale from the
 * host's state. The print is shared between the panel and a watcher that belongs to the window, so
 * a failure is still reported after the panel has gone.
 */
#include "app/sale/ui/after_sale.h"

#include "app/bookings/bookings.h"
#include "app/checkout/checkout.h"
#include "app/checkout/receipt_summary.h"
#include "app/checkout/ui/sale_cover.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/stage.h"
#include "app/kitchen/order_numbers.h"
#include "app/receipts/ui/unprinted_receipts.h"
#include "app/sale/sale.h"
#include "app/sale/ui/paid_sale_panel.h"

namespace zeq {

namespace {

QWidget* footerOf(const LocalReceipt& receipt, const SaleReceiptPrint& print, std::function<void()> next) {
    auto* action = new PanelPrimaryAction(u"sale-next"_s, u"Шинэ борлуулалт"_s, KitIconName::plus);
    // Enter is offered as the key unless the print has failed. The print is held by reference
    // here, so it must live as long as the button; the panel and LatePrint share its ownership.
    const auto showKey = [action, &print] { action->setHint(print.hasFailed() ? QString() : u"Enter"_s); };
    print.state().watch(action, showKey);
    showKey();
    action->whenPressed(std::move(next));
    // A click on the button leaves the keyboard focus where it was.
    action->setFocusPolicy(Qt::NoFocus);
    auto* footer = new PanelSummaryFooter(action);
    const Tugriks change = changeOf(receipt);
    const bool hasChange = change > Tugriks();
    // With change to give, the paid amount is muted so that the change stands out.
    std::vector<SummaryRow> rows{
        {.label = u"Төлсөн"_s, .value = formatMoney(receipt.totals.due), .muted = hasChange}};
    if (hasChange)
        rows.push_back({.label = u"Хариулт"_s, .value = formatMoney(change), .key = u"sale-change"_s});
    footer->setRows(std::move(rows));
    return footer;
}

void startNextSale(Host& host) {
    host.answer(LastSaleState{}).set({});
    host.answer(LastFiledSaleQuery{}).set(std::nullopt);
}

/// A receipt that fails when its panel has gone, by the next scan or because the till was locked, is told of
/// all the same.
class LatePrint : public QObject {
  public:
    // The window is the parent, not the panel: this object has to outlive the panel, yet goes with
    // the window.
    LatePrint(const QWidget* screen, const QWidget* panel, std::shared_ptr<SaleReceiptPrint> print,
              const Host& host, LocalReceipt sale)
        : QObject(Stage::windowOf(screen)),
          window_(Stage::windowOf(screen)),
          print_(std::move(print)),
          host_(host),
          sale_(std::move(sale)) {
        // Later: the window itself may be going.
        connect(panel, &QObject::destroyed, this, &LatePrint::stayAlone, Qt::QueuedConnection);
    }

  private:
    // Looks once at the present state as well, since the print may have ended before the panel
    // went and then no change would follow.
    void stayAlone() {
        print_->state().watch(this, [this] { look(); });
        look();
    }
    void look() {
        // While it prints there is nothing to tell yet; the watch calls again. Any other state
        // ends the wait, and a failed one is reported first.
        if (*print_->state() == ReceiptPrintState::printing) return;
        if (*print_->state() == ReceiptPrintState::failed) tellUnprinted(window_, host_, sale_);
        // Not deleted at once, because this may run inside the notification of the very state that
        // is being watched.
        deleteLater();
    }

    QWidget* window_;
    std::shared_ptr<SaleReceiptPrint> print_;
    const Host& host_;
    LocalReceipt sale_;
};

Task<> showPaidSale(QWidget* screen, Host& host, LocalReceipt receipt) {
    // A way to pay that was refused a moment ago is over.
    showNotice(screen, {});
    const PaidSale sale = paidSaleOf(host, receipt);
    const auto& printer = host.answer(ReceiptPrinterQuery{}).value();
    // Without a printer the panel gets a default roll.
    const PaperRoll roll = printer ? printer->roll : PaperRoll();
    const auto print = std::make_shared<SaleReceiptPrint>(host);
    print->show(receipt, sale.sheet.record);
    // Captures the locals by reference. They live in the coroutine's frame, which stays while the
    // window is awaited below; what the buttons keep for later, the answer, is copied.
    const auto build = [&](const Answer<Done>& answer) {
        auto* panel = new PaidSalePanel(sale, host, roll, print, [answer] { answer.dismiss(); });
        // Nobody keeps the pointer: the window owns it, and it deletes itself when the print is
        // settled.
        new LatePrint(screen, panel, print, host, receipt);
        return KitPanelWindow::Content{panel, footerOf(receipt, *print, [answer] { answer.dismiss(); })};
    };
    const PanelWindow window{.key = u"sale-result"_s,
                             .head = {.title = u"Борлуулалт дууслаа"_s,
                                      .icon = KitIconName::checkCircle,
                                      .closeKey = u"sale-close"_s,
                                      .closeLabel = u"Хаах"_s},
                             .width = 1000,
                             .bodyScrollsItself = true};
    co_await showPanelWindow<Done>(screen, window, build);
    // Cleared after the window has closed, so the sale counts as the last one for as long as its
    // panel is up.
    startNextSale(host);
}

void giveDepositRest(const QWidget* screen, const Host& host, const LocalReceipt& sale) {
    const DepositRest rest = host.answer(DepositRestQuery{{}, sale});
    if (rest.amount.isZero()) return;
    // With no text about where the rest was sent, it is handed over in cash: the notice names the
    // sum and the drawer opens.
    const bool isCash = rest.sent.isEmpty();
    const QString what = isCash ? formatMoney(rest.amount) + u" буцааж өгнө үү"_s : rest.sent;
    showNotice(screen, u"%1: урьдчилгаанаас %2."_s.arg(rest.customerName, what),
               {.persistent = true, .key = u"visit-deposit-rest"_s});
    if (isCash) openCashDrawer(host);
}

void setUnseen(Host& host, const QString& saleId, bool unseen) {
    auto& last = host.answer(LastSaleState{});
    // The last sale may have changed during a wait. Another sale's mark is left alone.
    if (!last->receipt || last->receipt->id != saleId) return;
    LastSaleStatus status = *last;
    status.isUnseen = unseen;
    last.set(std::move(status));
}

}  // namespace

Task<LocalReceipt> numberSale(const QWidget* screen, Host& host, LocalReceipt receipt) {
    if (receipt.callNumber.isEmpty()) co_return receipt;
    // Kept apart, because the receipt is overwritten by the answer below.
    const QString id = receipt.id;
    // Set before the wait and taken back after it, so a sale whose cashier leaves in between stays
    // marked as unseen.
    setUnseen(host, id, true);
    const SaleCover cover(screen, host, u"Дугаар өгч байна…"_s);
    // The command gets a copy. If numbering fails, the receipt that came in is returned unchanged.
    NumberCounterSaleCommand command{{}, receipt};
    try {
        receipt = co_await host.carryOut(std::move(command));
    } catch (const Failure&) {
        // The guest has paid all the same, and waits for the change.
        reportFailure(std::current_exception(), u"number a sale"_s);
    }
    setUnseen(host, id, false);
    co_return receipt;
}

Task<> goOnAfterSale(QWidget* screen, Host& host, LocalReceipt receipt) {
    giveDepositRest(screen, host, receipt);
    co_await showPaidSale(screen, host, std::move(receipt));
}

}  // namespace zeq
