/*
 * Leads through closing the day: banknotes are counted, a summary is shown beside or after them,
 * and closeDay() hands the result over. The counts live in form_, a reference to the form that the
 * drawer hands out; the counter's callback writes them, and refresh() works out a new close from
 * them for the widgets that show figures. On tall layouts isSummary_ picks which of the two steps
 * shows, while other layouts show both. closeDay() first settles an unfinished order, then takes
 * the close, checks it and asks about unread receipts.
 */
#include "app/drawer/ui/day_count_view.h"

#include "app/bookings/bookings.h"
#include "app/checkout/checkout.h"
#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/drawer/ui/banknote_counter.h"
#include "app/drawer/ui/day_summary.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

DayCountView::DayCountView(const DrawerDesk& desk, Exits exits)
    : DrawerView(u"drawer-close-flow"_s, desk),
      exits_(std::move(exits)),
      form_(desk.drawer.closeForm()),
      unpaid_(new KitMessageBanner(u"drawer-unpaid-tables"_s)),
      visits_(new KitMessageBanner(u"drawer-unpaid-visits"_s)),
      counter_(new BanknoteCounter(u"drawer-note"_s)),
      next_(new KitListHero(u"drawer-counted"_s, u"Тоолсон · 1/2"_s)),
      date_(figureLabel(u"drawer-summary-date"_s, 15)),
      summary_(new DaySummary(
          form_, [this] { refresh(); }, [this] { return closeDay(); })) {
    const auto leadTo = [this](SaleMode mode) {
        return [this, mode] {
            // Its order would show instead of the others'.
            this->desk().host.write(LeaveTableChange());
            this->desk().host.answer(ChosenSaleModeState{}).set(mode);
            this->desk().host.write(OpenMenuChange{{}, u"sell"_s});
        };
    };
    unpaid_->setAction(u"drawer-to-tables"_s, u"Танхим"_s, leadTo(SaleMode::table));
    visits_->setAction(u"drawer-to-visits"_s, u"Цаг захиалга"_s, leadTo(SaleMode::booking));
    counter_->whenChanged([this](qint64 note, qint64 count) {
        // The counter shows the new count only when refresh() sets the counts again, so the form
        // has to be written first.
        form_.counts[note] = count;
        refresh();
    });
    auto* next = new PanelPrimaryAction(u"drawer-next"_s, u"Цааш"_s, KitIconName::chevronRight);
    next->whenPressed([this] {
        isSummary_ = true;
        refresh();
    });
    next_->setAction(next);
    bindKey(this, Qt::Key_Escape, [this] { goBack(); });
    QWidget* head = makeHead();
    QWidget* summaryHead = holder(&row()->gap(12).add(sectionTitle(u"Хураангуй"_s), 1).add(date_));
    // The tall column holds both steps, and refresh() hides the parts of the other one.
    setPlaces({.left = {{head}, {counter_, 1}},
               .right = {{summaryHead}, {unpaid_}, {visits_}, {summary_, 1}},
               .tall = {{head}, {unpaid_}, {visits_}, {counter_, 1}, {next_}, {summary_, 1}},
               .leftShare = 11});
    refresh();
}

QWidget* DayCountView::makeHead() {
    auto* back = new KitIconButton(u"drawer-back"_s, KitIconName::back, u"Буцах"_s);
    back->whenPressed([this] { goBack(); });
    title_ = sectionTitle(u"Мөнгө тоолох"_s);
    // The rows below stay where they are while the sum grows.
    title_->setPlace({.fit = TextFit::shrink});
    counted_ = figureLabel(u"drawer-count-sum"_s, 22);
    return holder(&row()->gap(14).add(back).add(title_, 1).add(counted_));
}

void DayCountView::goBack() {
    // From the count, or where both steps show, this leaves the view; from the tall summary it
    // leads back to the count, which is kept in form_.
    if (!isTall() || !isSummary_) return exits_.back();
    isSummary_ = false;
    refresh();
}

void DayCountView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Shows that come from the window system, such as after minimising, neither ask for the visits
    // again nor move the focus.
    if (event->spontaneous()) return;
    showUnpaidVisits();
    counter_->setFocus(Qt::OtherFocusReason);
}

void DayCountView::showUnpaid() {
    const UnpaidTables unpaid = desk().host.answer(UnpaidTablesQuery{});
    unpaid_->setText(unpaid.count == 0
                         ? QString()
                         : u"%1 ширээ төлөөгүй · %2"_s.arg(unpaid.count).arg(formatMoney(unpaid.due)),
                     Tone::care);
}

void DayCountView::showUnpaidVisits() {
    // Without an open day there is no date to ask for, and the list stays empty.
    const auto& day = desk().drawer.state()->openDay;
    const QStringList names =
        day ? desk().host.answer(UnpaidVisitsQuery{{}, day->businessDate}) : QStringList();
    constexpr qsizetype named = 3;
    QString text = names.mid(0, named).join(u", ");
    // Five names give the first three and then the number 2 for the rest.
    if (names.size() > named) text += u", бас %1"_s.arg(names.size() - named);
    visits_->setText(names.isEmpty() ? QString() : u"Төлөөгүй үйлчлүүлэгч: "_s + text, Tone::care);
}

void DayCountView::refresh() {
    showUnpaid();
    const DrawerDayClose close = desk().drawer.closeOf(form_);
    // isSummary_ has no effect where both steps show, but it is kept and counts again once the
    // layout is tall.
    const bool showsCount = !isTall() || !isSummary_;
    setShown(counter_, showsCount);
    setShown(next_, showsCount);
    setShown(summary_, !isTall() || isSummary_);
    setShown(counted_, !isTall());
    title_->setText(showsCount ? u"Мөнгө тоолох"_s : u"Хураангуй"_s);
    counted_->setText(formatMoney(close.counted()));
    date_->setText(dayWithWeekday(close.day.businessDate));
    next_->setFigure({.value = formatMoney(close.counted())});
    counter_->setCounts(form_.counts);
    summary_->show(close, desk().drawer.waysOf(close.totals));
}

Task<bool> DayCountView::settleLeftOrder() {
    const Host& host = desk().host;
    SaleOrderController& order = host.answer(CurrentOrderState{});
    // Kept before the table is left, as that can change the current order.
    const SaleMode mode = order->source.mode;
    // The day can't be closed yet, and says so.
    if (host.answer(LastSaleState{})->isBeingPaid()) co_return true;
    // Its guests pay once a day is open.
    if (mode == SaleMode::table) host.write(LeaveTableChange());
    // Only these two kinds of order are asked about; others, a table's among them, don't hold up
    // the closing.
    if (mode != SaleMode::registerSale && mode != SaleMode::counter) co_return true;
    if (order->lines.empty()) {
        // Nor does a member who was chosen wait for tomorrow.
        order.set({});
        co_return true;
    }
    // The places are the answers: 0 holds the order, 1 clears it. Clearing is added only for those
    // who may void orders, so holding has to stay first.
    std::vector<DialogChoice> choices{{.key = u"drawer-order-hold"_s, .text = u"Хүлээлгэх"_s}};
    if (!permissionRefusal(host, Permission::ordersVoid))
        choices.push_back({.key = u"drawer-order-clear"_s, .text = u"Цэвэрлэх"_s, .danger = true});
    const QString given = givenText(*order, *host.answer(PaymentMethodsQuery{}));
    const QString title = withDots({u"Дуусаагүй захиалга байна"_s, rowCountText(qint64(order->lines.size())),
                                    given.isEmpty() ? QString() : given + u" төлсөн"_s});
    const auto chosen = co_await choose(this, u"drawer-order"_s, title, std::move(choices));
    if (chosen == 0) co_await host.carryOut(HoldOrderCommand());
    if (chosen == 1) order.set({});
    // No choice gives false, and the day stays open.
    co_return chosen.has_value();
}

Task<> DayCountView::closeDay() {
    // This press waited behind the one that closed the day.
    if (!desk().drawer.state()->openDay) co_return;
    const bool isSettled = co_await settleLeftOrder();
    if (!isSettled) co_return;
    // Taken after the order is settled, as holding or clearing it can change the totals.
    const DrawerDayClose close = desk().drawer.closeOf(form_);
    // With an order that was cleared just now goes what was given for it.
    if (isReasonMissing(close)) {
        // Closing stops here, and the summary shows the close as it is now.
        refresh();
        co_return;
    }
    // Unread receipts don't prevent the closing, but it goes on only when the person confirms.
    if (!close.totals.unread.empty()) {
        Question question{.title = u"%1 баримт уншигдсангүй"_s.arg(close.totals.unread.size()),
                          .confirm = u"Хаах"_s,
                          .message = unreadText(close.totals.unread) +
                                     u".\nТооцоонд орохгүй, өдрийн хаалт дээр бичигдэнэ."_s,
                          .isProblem = true,
                          .key = u"drawer-unread"_s};
        const bool isMeant = co_await ask(this, std::move(question));
        if (!isMeant) co_return;
    }
    // The close that was checked and confirmed above is the one handed in, not one worked out
    // again. A refusal is shown and the view stays, so exits_.closed runs only for a day that was
    // really closed.
    if (const auto refusal = desk().drawer.closeDay(close)) {
        showNotice(this, refusal->text, {.isError = true});
        co_return;
    }
    exits_.closed(close);
}

}  // namespace zeq
