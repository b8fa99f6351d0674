/*
 * Shows the current table's order as a ticket: the guests on top, then the rounds already sent and
 * the new lines, and at the foot the sums with the buttons to send, see the bill and pay. The
 * constructor builds the widgets and watches the order and the state around it. refresh then fills
 * the parts in turn and gives buttons an empty handler where they may not act. Sending, taking
 * back and the panels are coroutines, and the panels return the focus when they end. The round
 * cards are rebuilt only when what they were made from has changed.
 */
#include "app/tables/ui/table_ticket.h"

#include <QCoreApplication>
#include <QScrollBar>

#include "app/checkout/checkout.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/popup_list.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/sale/sale_texts.h"
#include "app/sale/ui/cart_actions.h"
#include "app/tables/bill.h"
#include "app/tables/floor_facts.h"
#include "app/tables/ui/end_copy.h"
#include "app/tables/ui/new_lines.h"
#include "app/tables/ui/order_lines.h"
#include "app/tables/ui/sent_line_menu.h"
#include "app/tables/ui/table_panels.h"
#include "app/tables/ui/void_reason.h"

namespace zeq {

namespace {

// Upper end of the guest stepper: at 99 there is no step up, only down.
constexpr int mostGuests = 99;

}  // namespace

// NewLines gets a function for the station's text, so it can ask for a product's station as the
// stations are at that moment.
TableTicket::TableTicket(TablesModule& tables, Host& host, Calls calls, QWidget* parent)
    : QWidget(parent),
      tables_(tables),
      host_(host),
      paying_(host.answer(OrderBeingPaidQuery{})),
      calls_(std::move(calls)),
      rounds_(holder(&column()->gap(10))),
      new_(new NewLines(order(),
                        [this](const Product& product) { return stationText(host_, stationOf(product)); })),
      action_(this),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"table-ticket"_s);
    auto* lines = column();
    lines->insets(4).gap(10).add(rounds_).add(new_).stretch();
    scroll_ = new ScrollBox(holder(lines));
    scroll_->setObjectName(u"table-rounds"_s);
    scroll_->takeRest();
    elsewhere_ = new KitMessageBanner(u"table-elsewhere"_s);
    // Sent rounds and new lines scroll together, while head, banner and foot stay in view around
    // them.
    column(this)->gap(8).add(makeHead()).add(elsewhere_).add(scroll_, 1).add(makeFoot());
    // refresh reads these, so a change to one of them brings the ticket up to date. For the time
    // that passes there is `minute_`.
    refresh_.watch(order());
    refresh_.watch(paying_);
    refresh_.watch(tables.open().state());
    refresh_.watch(tables.open().current());
    refresh_.watch(tables.staffNames());
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh_.watch(host.answer(KitchenStationsQuery{}));
    refresh_.watch(host.answer(KitchenVoidRefusalQuery{}));
    watchPriceRules(refresh_, host);
    // Whichever way the last dish goes.
    before_ = *order();
    // `before_` is set ahead of this watch, so even the first change has an earlier order to
    // compare with. The exchange stores the new order and hands out the previous one, which is the
    // one that tellMoneyToGiveBack gets.
    order().watch(this, [this] {
        const SaleOrder before = std::exchange(before_, *order());
        // No lines under the same `source` means that this order was emptied in place. With
        // another `source` a different order has come in, and nothing is told.
        const bool isEmptied = before_.lines.empty() && before_.source == before.source;
        // A hidden ticket says nothing, but `before_` has moved on all the same, so the next
        // comparison is right.
        if (isEmptied && isVisible()) tellMoneyToGiveBack(this, host_, before);
    });
    // Comes last, because it writes to the widgets that makeHead and makeFoot have created.
    refresh();
}

// Creates the head without content; showHead fills it and sets its handlers at each refresh.
QWidget* TableTicket::makeHead() {
    title_ = tableTitle(u"sell-table-title"_s);
    guests_ = new KitStepper(u"table-guests"_s);
    seated_ = mutedLine(u"table-seated"_s);
    more_ = new KitButton(u"table-more"_s, u"Бусад"_s, KitButtonTone::quiet);
    move_ = new KitButton(u"sell-table-move"_s, u"Ширээ солих"_s, KitButtonTone::secondary);
    for (KitButton* button : {more_, move_}) {
        button->setSmallText(true);
        button->setCompact(true);
        button->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    }
    auto* card = new KitCard;
    auto* all = column(card);
    all->insets(14, 10).gap(6).add(&row()->gap(10).add(title_, 1).add(guests_));
    auto* below = row();
    below->gap(6).add(seated_, 1).add(&row()->gap(6).stretch().add(more_).add(move_));
    all->add(below);
    // With large texts the buttons stand below: the waiter's name has to be read.
    whenReshaped(card, [card, below] {
        const Look& look = lookOf(card);
        // The limit grows with the text: at scale 1 the buttons drop below under 330 units, at 1.5
        // already under 495.
        const bool isNarrow = look.units(double(card->width())) < 330 * look.textScale;
        below->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    });
    return card;
}

QWidget* TableTicket::makeFoot() {
    problems_ = new KitchenProblems(host_, {});
    total_ = new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true});
    total_->setObjectName(u"table-total"_s);
    service_ = new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignRight});
    service_->setObjectName(u"table-total-service"_s);
    discount_ = new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignRight});
    discount_->setObjectName(u"table-total-discount"_s);
    send_ = new KitButton(u"sell-kitchen-send"_s, u"Захиалах"_s);
    bill_ = new KitButton(u"table-view-bill"_s, u"Тооцоо харах"_s, KitButtonTone::secondary);
    pay_ = new KitButton(u"sell-pay"_s, u"Төлөх"_s, KitButtonTone::tonal);
    pay_->setLabel({.text = u"Төлөх"_s, .shortcut = u"F12"_s});
    auto* card = new KitCard;
    auto* all = column(card);
    all->insets(14, 12).gap(8).add(problems_);
    all->add(&row()->add(new Label(u"Нийт"_s, {.size = 15, .weight = TextWeight::strong}), 1).add(total_));
    // Discount and service have a fixed place here, but showFoot hides each while it has nothing
    // to tell.
    all->add(discount_).add(service_).add(send_).add(&row()->gap(8).add(bill_, 1).add(pay_, 1));
    return card;
}

// An empty string means that the product has no station.
QString TableTicket::stationOf(const Product& product) const {
    return host_.answer(KitchenStationsQuery{})->of(product);
}

void TableTicket::refresh() {
    const auto& current = *tables_.open().current();
    // Without a current table the last content stays, and the timer isn't set again.
    if (!current) return;
    const QString id = current->id;
    title_->setText(current->name);
    showHead(id);
    showRounds();
    new_->refresh(isBusy());
    showFoot(id);
    // Each refresh asks for the next one in 30 seconds, so the time at the table moves on even if
    // nothing else changes.
    minute_.set(30s, [this] { refresh_.ask(); });
}

// The handlers are set again at each refresh, since they hold this table's id and depend on
// whether the ticket is busy.
void TableTicket::showHead(const QString& tableId) {
    OpenTables& open = tables_.open();
    const TablesState& state = *open.state();
    const TableOccupancy* occupancy = state.occupancyOf(tableId);
    // A table without occupancy, or without a guest count, counts as 0 guests.
    const int guests = occupancy ? occupancy->guests.value_or(0) : 0;
    KitStepper::Steps steps;
    const auto set = [&open, tableId](int count) {
        return [&open, tableId, count] { open.setGuests(tableId, count); };
    };
    const bool isHeldHere = state.isHeldHere(tableId);
    // The count can be changed only while the table is held here, and no step leads below 1: with
    // 1 guest there is only a step up, and so with 0.
    if (isHeldHere && guests > 1) steps.less = set(guests - 1);
    if (isHeldHere && guests < mostGuests) steps.more = set(guests + 1);
    guests_->set(guestsLabel(guests), steps);
    const auto opened = state.openedAt(tableId);
    // The first case that fits counts: the holder if the table is held elsewhere, then the seating
    // if the opening time is known, else nothing.
    seated_->setText(state.isHeldElsewhere(tableId) ? state.heldByText(tableId)
                     : opened                       ? seatedSummary(*opened, now(), tables_.waiterOf(tableId))
                                                    : QString());

    // Lines on their way to the kitchen would go out again at another table.
    const bool mayAct = !isBusy();
    showElsewhere(tableId, mayAct);
    // Passed on as a function, so that the lines and the reason are read when the rows are made
    // and not at this refresh.
    const auto menu = [this, tableId] {
        const bool hasLines = !order()->lines.empty();
        // With lines, both ways to end the table need this to be empty, else it stands below the
        // disabled row. Without lines the table can still be freed, but not marked as paid
        // elsewhere.
        const QString stays = whyItStays(tableId);
        return std::vector<PopupRow>{
            {.key = u"table-more-merge"_s, .text = u"Ширээ нэгтгэх"_s},
            {.key = u"table-more-move-line"_s, .text = u"Мөр шилжүүлэх"_s, .enabled = hasLines},
            {.key = u"table-more-free"_s,
             .text = u"Зочид явсан"_s,
             .enabled = !hasLines || stays.isEmpty(),
             .subtitle = hasLines ? stays : QString()},
            {.key = u"table-more-paid-elsewhere"_s,
             .text = u"Өөр касс дээр төлсөн"_s,
             .enabled = hasLines && stays.isEmpty(),
             .subtitle = hasLines ? stays : QString()}};
    };
    // `place` is the row's index in `menu`: 0 merges, 1 moves a line, 2 means the guests have
    // left, 3 that they paid elsewhere. A change to the order of the rows has to be made here too.
    const auto choose = [this, tableId](int place) {
        // Without lines there is nothing to settle and the table is freed at once. With lines
        // endCurrentCopy takes over, told by its last argument which of the two rows was pressed.
        if (place == 2 && order()->lines.empty()) return tables_.open().free(tableId);
        action_.run([this, place] {
            if (place >= 2) return endCurrentCopy(this, tables_, host_, place == 2);
            return thenRefocus(place == 0 ? openMergeTablesPanel(this, tables_, host_)
                                          : openMoveLinePanel(this, tables_, host_));
        });
    };
    if (mayAct)
        opensMenu(more_, menu, choose);
    else
        more_->whenPressed({});
    // The empty handler replaces the one from an earlier refresh, so a press does nothing while
    // the ticket is busy.
    move_->whenPressed(mayAct ? Work([this] { return thenRefocus(openMoveTablePanel(this, tables_)); })
                              : Work());
}

// Gives the reason why an order with lines can't simply be ended, or an empty string. The order of
// the tests matters: money taken here keeps it in any case, guests who have paid elsewhere lift
// the kitchen's refusal, and only without them does that refusal count.
QString TableTicket::whyItStays(const QString& tableId) const {
    if (!order()->given.empty()) return u"Энд мөнгө авсан"_s;
    const auto elsewhere = host_.answer(GuestsElsewhereQuery{{}, tableId});
    if (elsewhere && elsewhere->havePaid) return {};
    return host_.answer(KitchenVoidRefusalQuery{}).value().value_or(QString());
}

void TableTicket::showElsewhere(const QString& tableId, bool mayAct) {
    const OpenTables& open = tables_.open();
    const auto ended = open.endedElsewhere(tableId);
    const QString stays = whyItStays(tableId);
    elsewhere_->setText(
        ended ? withDots({ended->text(open.state()->deviceId), clockText(ended->at), stays}) : QString(),
        Tone::care);
    // The button needs all three: the table was ended elsewhere, nothing is running here, and no
    // reason keeps the order. Such a reason stands in the banner's text instead.
    const bool canEnd = ended && mayAct && stays.isEmpty();
    elsewhere_->setAction(u"table-elsewhere-end"_s, canEnd ? u"Хаах"_s : QString(),
                          [this] { return endCurrentCopy(this, tables_, host_); });
}

// The focus goes back only after the panel has ended, whether something was moved or not.
Task<> TableTicket::thenRefocus(Task<> panel) {
    co_await std::move(panel);
    calls_.refocus();
}

void TableTicket::showRounds() {
    auto rounds = sendRounds(order()->lines, [this](const Product& product) { return stationOf(product); });
    const QString refusal = host_.answer(KitchenVoidRefusalQuery{}).value().value_or(QString());
    // A refresh that only moves the time on ends here, so the rows aren't replaced under the
    // user's finger. The refusal is compared too, because each row is built with it.
    if (rounds == shown_ && refusal == refusal_) return;
    shown_ = std::move(rounds);
    refusal_ = refusal;
    for (QWidget* old : rounds_->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        old->hide();
        // Deleted later and not at once: the rebuild may be caused by a press in one of these
        // rows, whose handler is still running. Hiding takes the old cards out of view until then.
        old->deleteLater();
    }
    for (size_t i = 0; i < shown_.size(); ++i) {
        const SendRound& round = shown_[i];
        std::vector<QWidget*> rows;
        for (const SendRound::Entry& entry : round.entries) {
            // The round's index is part of the name because a product can stand in several rounds.
            const QString prefix = u"table-sent-%1-%2"_s.arg(i).arg(entry.line.product.id);
            const SentLine line{prefix,          entry.line.product.name,
                                entry.line.note, stationText(host_, entry.station),
                                entry.quantity,  refusal_};
            // Entry and time are copied into the actions. `shown_` is replaced when the rounds
            // change, perhaps while a dialog is open, and a reference into it would then dangle.
            const SentLineActions actions{
                [this, entry, at = round.at](Thousandths quantity, const QString& remark) {
                    action_.run([=, this] { return takeBack(entry, at, quantity, remark); });
                },
                [this, id = entry.line.product.id] { action_.run([=, this] { return moveSent(id); }); }};
            rows.push_back(sentLineMenu(line, quantityMark(prefix + u"-qty"_s, entry.quantity), actions));
        }
        const QString key = u"table-round-%1"_s.arg(i);
        const QString stations = round.stations();
        const GroupHead head{round.title(), key, stations.isEmpty() ? noStationText : stations,
                             key + u"-stations"_s};
        // `rounds_` was made around a column, so its layout is a Box.
        static_cast<Box*>(rounds_->layout())->add(lineGroup(key + u"-card"_s, head, rows));
    }
    setShown(rounds_, !shown_.empty());
}

Task<> TableTicket::moveSent(QString productId) {
    // Waits for the tickets first, for the reason given in showHead: lines still on their way
    // would go out again at another table.
    co_await ticketsPrinted(host_);
    co_await thenRefocus(openMoveLinePanel(this, tables_, host_, productId));
}

// The parameters come by value because the dialog suspends this coroutine, and the round they came
// from may be rebuilt meanwhile.
Task<> TableTicket::takeBack(SendRound::Entry entry, std::optional<Instant> at, Thousandths quantity,
                             QString remark) {
    const Product product = entry.line.product;
    // This text is for the dialog alone; remark and station are added only where there is one.
    QString what = quantityWithUnit(quantity, product.unit) + u" × "_s + product.name;
    if (!remark.isEmpty()) what += u" – "_s + remark;
    if (!entry.station.isEmpty()) what += u" · "_s + entry.station;
    const auto reason = co_await pickVoidReason(this, host_, what);
    // Without a reason no command goes out, and the sent line stays as it is.
    if (!reason) co_return;
    // Time and station go along with the product's id, which alone wouldn't tell one round from
    // another.
    VoidSentLineCommand command{{}, product.id, quantity, at, entry.station, *reason, remark};
    co_await host_.carryOut(std::move(command));
}

QString TableTicket::stationCounts() const {
    // A vector keeps the stations in the order in which the lines first name them. Lines are
    // counted, not portions: two lines for A and one of 3 portions for B give "→ A 2, B 1".
    std::vector<std::pair<QString, int>> counts;
    for (const UnsentLine& line : unsentLines(order()->lines)) {
        const QString station = stationOf(line.line.product);
        if (station.isEmpty()) continue;
        const auto known = std::ranges::find(counts, station, &std::pair<QString, int>::first);
        if (known == counts.end())
            counts.push_back({station, 1});
        else
            ++known->second;
    }
    QStringList texts;
    for (const auto& [station, count] : counts)
        texts << u"%1 %2"_s.arg(station).arg(count);
    // No counts has two meanings: nothing is unsent, which gives an empty text, or no unsent line
    // has a station, which is said. If only some lack one, they are left out of the counts.
    if (texts.isEmpty())
        return unsentLines(order()->lines).empty() ? QString() : u"· "_s + noStationText.toLower();
    return u"→ "_s + texts.join(u", "_s);
}

void TableTicket::showFoot(const QString& tableId) {
    const SaleOrder& order = *this->order();
    // Total, service charge and discount all come from this one pricing, so they agree with each
    // other.
    const SaleTotals totals = priceOrder(order, priceRules(host_));
    problems_->setSource(tableId);
    total_->setText(formatMoney(totals.due));
    // Null if the order has no service charge; the label is then hidden. It points into `totals`
    // and is used only within this call.
    const SaleLineTotals* charge = totals.serviceChargeLine();
    service_->setText(charge ? u"Үүнд "_s + serviceChargeLabel(charge->line.serviceCharge).toLower()
                             : QString());
    setShown(service_, charge);
    // The order's discounts and those from rules are shown as one amount: 500 and 300 give 800. At
    // zero the label is hidden.
    const Tugriks taken = totals.discountTotal + totals.ruleDiscountTotal;
    discount_->setText(u"Хөнгөлөлт хассан: "_s + formatMoney(taken));
    setShown(discount_, taken > Tugriks());
    const bool hasLines = !order.lines.empty(), mayAct = !isBusy();
    // Whoever wants to leave or to pay now waits for it.
    const bool isPrinting = host_.answer(KitchenDispatchQuery{})->busy;
    send_->setLabel({.text = isPrinting ? u"Хэвлэж байна…"_s : u"Захиалах"_s,
                     .count = stationCounts(),
                     .shortcut = u"F9"_s});
    send_->whenPressed(mayAct && !unsentLines(order.lines).empty() ? Work([this] { return send(); })
                                                                   : Work());
    // Bill and payment need at least one line and a ticket that isn't busy.
    bill_->whenPressed(hasLines && mayAct ? Work([this] { tables_.open().showBill(true); }) : Work());
    pay_->whenPressed(hasLines && mayAct ? Work(calls_.pay) : Work());
}

void TableTicket::sendToKitchen() {
    action_.run([this] { return send(); }, u"send to the kitchen"_s);
}

Task<> TableTicket::send() {
    // Tested again here, because sendToKitchen arrives without the button's own test, and the
    // order may have changed since the last refresh.
    if (isBusy() || unsentLines(order()->lines).empty()) co_return;
    co_await sendOrderToKitchen(this, host_);
}

void TableTicket::showLatest() {
    // Refreshes at once, so that the newest rows exist before the scrolling is queued.
    refresh_.runNow();
    const auto scroll = [this] {
        // The list is as long as it was until its rows have their places.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        scroll_->verticalScrollBar()->setValue(scroll_->verticalScrollBar()->maximum());
    };
    // Queued, so it runs from the event loop after this call has returned. With `scroll_` as its
    // context, Qt drops it if the scroll box is gone by then.
    QMetaObject::invokeMethod(scroll_, scroll, Qt::QueuedConnection);
}

}  // namespace zeq
