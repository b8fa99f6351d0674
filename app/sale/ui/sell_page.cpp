/*
 * Shows one way of selling at a time, or the reason why there is none. sellViewOf() derives that
 * from the host's state, and refresh() applies it whenever a watched state changes; the pages are
 * made on first need and kept in pages_. Beside that, takeOver() runs after the page is shown, or
 * when the order becomes empty with codes waiting: it tells of an interrupted payment and of
 * earlier sales, then takes the waiting codes. Choosing a way of selling just writes state, and
 * the page follows through its watches.
 */
#include "app/sale/ui/sell_page.h"

#include "app/admin/sale_modes.h"
#include "app/bookings/bookings.h"
#include "app/checkout/checkout.h"
#include "app/checkout/open_payment.h"
#include "app/checkout/ui/pay_gate.h"
#include "app/checkout/ui/take_goods.h"
#include "app/checkout/ui/unsold_codes.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kitchen/order_numbers.h"
#include "app/receipts/ui/unprinted_receipts.h"
#include "app/sale/ui/after_sale.h"
#include "app/sale/ui/register_screen.h"
#include "app/server/staff_access.h"
#include "app/sync/follow_others.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

const ModulePage* pageFor(const Host& host, SaleMode mode) {
    return host.page(sellPageId(mode));
}

/// Appointments and tables are booked whether the day is open or not.
bool needsOpenDay(SaleMode mode) {
    return mode != SaleMode::booking && mode != SaleMode::table;
}

}  // namespace

QString sellPageId(SaleMode mode) {
    return u"sell."_s + wireText(mode);
}

// Each early return keeps the kind reached so far, beginning with noBranch, so the order of the
// checks decides which reason is shown.
SellView sellViewOf(const Host& host) {
    SellView view;
    if (!host.answer(CurrentBranchQuery{})->record) return view;
    const SaleModeSetup& setup = *host.answer(SaleModeSetupQuery{});
    for (const SaleMode mode : setup.modes) {
        // The register needs no page from a module, since pageOf() builds it itself.
        if (mode == SaleMode::registerSale || pageFor(host, mode)) view.modes.push_back(mode);
    }
    view.kind = SellView::noMode;
    if (view.modes.empty()) {
        view.missing = saleModesLabel(setup.modes);
        return view;
    }
    const auto chosen = *host.answer(ChosenSaleModeState{});
    const bool isOffered = chosen && std::ranges::find(view.modes, *chosen) != view.modes.end();
    // A counter that was given up shows its board to whoever asks for it, and sells nothing.
    const bool mayShow = isOffered && (setup.sells(*chosen) || host.answer(CounterScreenState{})->boardShown);
    const auto first =
        std::ranges::find_if(view.modes, [&](const SaleMode mode) { return setup.sells(mode); });
    // The chosen way if it may show, else the first one that sells, else the first at all. With
    // counter and table offered, a chosen counter that no longer sells gives way to the table
    // unless its board is shown. The list isn't empty here, so front() is valid.
    view.mode = mayShow ? *chosen : first == view.modes.end() ? view.modes.front() : *first;
    view.kind = SellView::sells;
    if (*host.answer(DayOpenQuery{}) || !needsOpenDay(view.mode)) return view;
    // Who has paid is called, also after the day was closed.
    view.isCalled = view.mode == SaleMode::counter && !host.answer(ActiveOrderNumbersQuery{})->empty();
    // Returns with the kind still at sells, so the counter's page with its board stays up on a
    // closed day.
    if (view.isCalled && host.answer(CounterScreenState{})->boardShown) return view;
    view.kind = SellView::dayClosed;
    const auto& person = *host.answer(SignedInStaffQuery{});
    // With nobody signed in, the right to open the day is missing too.
    view.mayOpenDay = person && mayCloseDrawerDay(*person);
    return view;
}

// makeDayNotice() runs while dayNotice_ is initialised and assigns openDay_ and numbers_, which
// are declared later. Those two must stay without default initialisers, which would overwrite the
// pointers afterwards.
SellPage::SellPage(Host& host, CartDialogs dialogs, QWidget* parent)
    : QWidget(parent),
      host_(host),
      dialogs_(std::move(dialogs)),
      modes_(new KitSegmentedChoice(u"sell-mode"_s)),
      banner_(new KitMessageBanner({})),
      dayNotice_(makeDayNotice()),
      telling_(this),
      choosing_(this),
      refresh_(this, [this] { refresh(); }) {
    modes_->setCompact(true);
    modes_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    modes_->whenChosen([this](int place) {
        // The place is an index into view_.modes, which showModes() turned into options in the
        // same order. The mode is copied at the press, because a refresh may replace view_ while
        // the coroutine waits.
        choosing_.run([this, mode = view_.modes[size_t(place)]] { return chooseMode(mode); });
    });
    column(this)->gap(10).add(modes_).add(banner_).add(dayNotice_, 1);
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SaleModeSetupQuery{}));
    refresh_.watch(host.answer(ChosenSaleModeState{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(DayOpenQuery{}));
    refresh_.watch(host.answer(CounterScreenState{}));
    host.answer(CurrentOrderState{}).watch(this, [this] { takeNextOrder(); });
    new FollowOthers(this, host);
    new UnsoldCodes(this, host);
    refresh();
}

// The till is locked, perhaps by itself, while its customer still waits.
SellPage::~SellPage() {
    // The children still exist here: QWidget's destructor deletes them after this body has run.
    leaveUnknown();
}

void SellPage::leaveUnknown() {
    // The search goes through all levels, so pages that are hidden at the moment are included.
    for (ItemSearchBox* each : findChildren<ItemSearchBox*>())
        each->leaveUnknown();
}

// Runs on every change of the order. The first line withdraws the offer of the last receipt; an
// empty order on a visible page starts takeOver(), if codes are waiting.
void SellPage::takeNextOrder() {
    const bool isEmpty = host_.answer(CurrentOrderState{})->lines.empty();
    if (!isEmpty) withdrawOffer(this);
    const bool isNext = isVisible() && isEmpty;
    if (isNext && !host_.answer(NextCodesState{})->isEmpty()) telling_.run([this] { return takeOver(); });
}

Task<> SellPage::chooseMode(SaleMode mode) {
    // At the register a waiter adds goods from the shelf to it.
    const bool keepsTable = mode == SaleMode::table || mode == SaleMode::registerSale;
    if (!keepsTable && *host_.answer(CurrentTableQuery{})) {
        const bool mayLeave = co_await dialogs_.confirmUnsentLines(this);
        // Declining leaves both the table and the chosen way as they are.
        if (!mayLeave) co_return;
        host_.write(LeaveTableChange());
    }
    leaveUnknown();
    // Before the choice is set: sellViewOf() accepts a way that doesn't sell only with the board
    // shown, and would fall back to another one.
    if (!host_.answer(SaleModeSetupQuery{})->sells(mode)) showNumbers();
    host_.answer(ChosenSaleModeState{}).set(mode);
}

void SellPage::showNumbers() {
    CounterMemory counter = *host_.answer(CounterScreenState{});
    counter.boardShown = true;
    host_.answer(CounterScreenState{}).set(counter);
}

void SellPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Queued, so that dialogs open after the show event is done. Qt drops the call if the page is
    // destroyed first.
    QMetaObject::invokeMethod(
        this, [this] { telling_.run([this] { return takeOver(); }); }, Qt::QueuedConnection);
}

void SellPage::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    // A spontaneous hide comes from the window system, such as minimising; the offer stays then.
    if (!event->spontaneous()) withdrawOffer(this);
}

// The steps run one after another, since each may open a dialog. During a payment nothing is told.
Task<> SellPage::takeOver() {
    auto& last = host_.answer(LastSaleState{});
    if (last->isBeingPaid()) co_return;
    if (*host_.answer(InterruptedPaymentState{})) co_await tellInterruptedPayment();
    tellOfSaleBeforeStart();
    // Fixed before the waits, because isUnseen is cleared below and the order may change
    // meanwhile. An unseen sale makes room for the next codes by itself.
    const bool isNext = last->isUnseen || host_.answer(CurrentOrderState{})->lines.empty();
    if (last->isUnseen) {
        LocalReceipt receipt = co_await numberSale(this, host_, *last->receipt);
        // Copied after the wait, so changes made during it are kept. The flag is cleared before
        // goOnAfterSale(), so a later takeOver() doesn't present the same sale again.
        LastSaleStatus seen = *last;
        seen.isUnseen = false;
        last.set(seen);
        co_await goOnAfterSale(this, host_, std::move(receipt));
    }
    if (isNext) co_await takeNextCodes(this, host_);
}

void SellPage::tellOfSaleBeforeStart() {
    auto& before = host_.answer(SaleBeforeStartState{});
    if (!*before) return;
    // Who has begun the next order knew that this one was over.
    if (host_.answer(CurrentOrderState{})->lines.empty()) {
        const LocalReceipt& sale = **before;
        offerLastReceipt(
            this, host_, sale,
            u"Сүүлийн борлуулалт бүртгэгдсэн: №%1 · %2 · %3. Баримт гараагүй бол хэвлэнэ үү."_s.arg(
                sale.number, formatMoney(sale.totals.due), clockText(sale.completedAt)));
        const DepositRest rest = host_.answer(DepositRestQuery{{}, sale});
        // The second notice appears only if part of a deposit is left. It names what was sent, or
        // the amount if that text is empty, and stays until it is dismissed.
        if (!rest.amount.isZero()) {
            const QString text = rest.sent.isEmpty()
                                     ? u"%1: урьдчилгаанаас %2 буцааж өгсөн эсэхээ шалгана уу."_s
                                     : u"%1: урьдчилгаанаас %2. Буцаасан эсэхээ шалгана уу."_s;
            showNotice(
                this, text.arg(rest.customerName, rest.sent.isEmpty() ? formatMoney(rest.amount) : rest.sent),
                {.persistent = true, .key = u"visit-deposit-rest"_s});
        }
    }
    // Cleared whether or not it was told, so it comes up once. This must be last, as sale refers
    // into this state.
    before.set(std::nullopt);
}

// Needs a value in InterruptedPaymentState, which takeOver() checks. The sale is copied, since the
// state may change during the waits.
Task<> SellPage::tellInterruptedPayment() {
    auto& interrupted = host_.answer(InterruptedPaymentState{});
    const LocalReceipt sale = **interrupted;
    // A filing of this very sale that has no answer yet, and wasn't left that way, has to be
    // settled first; the plain message that nothing was recorded would be premature.
    const bool isUnanswered = std::ranges::any_of(*host_.answer(UnansweredFilingsQuery{}), [&](auto& filing) {
        return filing.key == sale.id && !isLeftThere(filing);
    });
    if (isUnanswered) {
        const bool isSettled = co_await settleUnansweredSales(this, host_, sale);
        // If it isn't settled, the state stays and the next takeOver() brings it up again. The
        // same holds for a question below that is closed without confirming.
        if (isSettled) interrupted.set(std::nullopt);
        co_return;
    }
    Question question{.title = openPaymentText(sale.payments, sale.credit) + u" төлж байсан"_s,
                      .confirm = u"Ойлголоо"_s,
                      .message =
                          u"Борлуулалт бүртгэгдээгүй. Захиалга хэвээр байна.\n"
                          "Мөнгө орсон бол дахин авахгүйгээр төлбөрийг батална уу."_s,
                      .cancel = {},
                      .isProblem = true,
                      .key = u"payment-interrupted"_s};
    const bool isRead = co_await ask(this, std::move(question));
    if (isRead) interrupted.set(std::nullopt);
}

QWidget* SellPage::makeDayNotice() {
    auto* open = new KitButton(u"sell-open-day"_s, u"Өдөр нээх"_s);
    open->whenPressed([this] { host_.write(OpenMenuChange{{}, u"drawer"_s}); });
    openDay_ = open;
    numbers_ = new KitButton(u"sell-numbers"_s, u"Дугаарууд"_s, KitButtonTone::tonal);
    numbers_->whenPressed([this] { showNumbers(); });
    return new KitEmptyState(
        u"sell-day-not-open"_s,
        {.title = u"Өдөр нээгээгүй"_s, .message = u"Эхлээд өдрөө нээнэ"_s, .icon = KitIconName::cashDrawer},
        holder(&column()->gap(8).add(open).add(numbers_)));
}

void SellPage::refresh() {
    view_ = sellViewOf(host_);
    showModes(view_);
    // The text is empty for whoever may open the day; others get the name of the missing right.
    openDay_->setBlocked(view_.mayOpenDay ? QString() : missingRightText(Permission::shiftsManage));
    setShown(numbers_, view_.isCalled);
    showContent(contentFor(view_));
}

void SellPage::showModes(const SellView& view) {
    std::vector<ChoiceOption> options;
    int selected = -1;
    for (const SaleMode mode : view.modes) {
        // The size before the push is the index of this option. Without a match, -1 selects none.
        if (mode == view.mode) selected = int(options.size());
        options.push_back({u"sell-mode-"_s + wireText(mode), labelOf(mode)});
    }
    modes_->setOptions(std::move(options));
    modes_->setSelected(selected);
    setShown(modes_, view.modes.size() > 1);
}

QWidget* SellPage::contentFor(const SellView& view) {
    switch (view.kind) {
        case SellView::noBranch:
            // One banner serves both reasons, so name and text are set on each call: showContent()
            // does nothing when the widget stays the same.
            banner_->setObjectName(u"sell-no-branch"_s);
            banner_->setText(
                u"Энэ кассын салбар хараахан ирээгүй. Сервертэй холбогдсоны дараа борлуулалт нээгдэнэ."_s,
                Tone::plain);
            return banner_;
        case SellView::noMode:
            banner_->setObjectName(u"sell-channel-notice"_s);
            banner_->setText(
                view.missing +
                    u" одоогоор бэлэн биш. Тохиргоо → Бизнесийн төрөл хэсэгт өөр төрөл сонгоно уу."_s,
                Tone::plain);
            return banner_;
        case SellView::dayClosed:
            return dayNotice_;
        case SellView::sells:
            break;
    }
    return pageOf(view.mode);
}

QWidget* SellPage::pageOf(SaleMode mode) {
    // A reference to the map's slot, null for a new way, so the assignment below stores the page.
    // sellViewOf() offers only ways that have a page, hence no null check on pageFor().
    QWidget*& page = pages_[mode];
    if (page) return page;
    page = mode == SaleMode::registerSale ? new RegisterScreen(host_, dialogs_, this)
                                          : pageFor(host_, mode)->make(this);
    // Hidden before it joins the layout, so that showContent() decides when it appears.
    page->hide();
    static_cast<Box*>(layout())->add(page, 1);
    return page;
}

void SellPage::showContent(QWidget* content) {
    // Most refreshes keep the content; returning here spares it a new entrance.
    if (content == content_) return;
    for (QWidget* each : {static_cast<QWidget*>(banner_), dayNotice_})
        setShown(each, each == content);
    for (const auto& [mode, page] : pages_)
        setShown(page, page == content);
    if (isVisible()) riseIn(content);
    content_ = content;
}

}  // namespace zeq
