/*
 * Shows the order of a table held by another till and offers two ways on: take the payment here,
 * or open the table for new guests. setTable() reads the state of the tables module, fills the
 * texts and passes the lines to showOrder(), which rebuilds the groups only when they differ.
 * openHere() and payHere() are coroutines that ask first and then act. The table may change while
 * a question stands, so they hold on to a copy of its id.
 */
#include "app/tables/ui/held_table.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/sale/sale_texts.h"
#include "app/tables/floor_facts.h"
#include "app/tables/ui/link_button.h"
#include "app/tables/ui/order_lines.h"

namespace zeq {

HeldTable::HeldTable(TablesModule& tables, const Host& host, std::function<void()> back, QWidget* parent)
    : QWidget(parent),
      tables_(tables),
      host_(host),
      back_(std::move(back)),
      title_(tableTitle(u"held-title"_s)),
      guests_(mutedLine(u"held-guests"_s)),
      seated_(mutedLine(u"held-seated"_s)),
      notice_(new KitMessageBanner(u"held-notice"_s)),
      help_(paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted})),
      payHere_(new KitButton(u"held-pay-here"_s, u"Энд төлүүлэх"_s, KitButtonTone::secondary)),
      empty_(new Label(u"Хоол алга."_s, {.colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignCenter})),
      rounds_(holder(&column()->gap(10))),
      total_(new Label({}, {.size = 24, .weight = TextWeight::bold, .tabular = true})) {
    setObjectName(u"held-table"_s);
    total_->setObjectName(u"held-total"_s);
    // Shares its place with the list of rounds: showOrder() shows one of the two and hides the
    // other.
    emptyPlace_ = holder(&column()->stretch().add(empty_).stretch());
    auto* list = new ScrollBox(holder(&column()->add(rounds_).stretch()));
    list->setObjectName(u"held-rounds"_s);
    list->takeRest();
    list_ = list;
    auto* ticket = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"held-ticket"_s);
    auto* all = column(ticket);
    all->insets(18).gap(10).add(&row()->gap(10).add(title_, 1).add(guests_));
    help_->setObjectName(u"held-help"_s);
    auto* openHere = new KitButton(u"held-open-here"_s, u"Зочид явсан, энд нээх"_s, KitButtonTone::secondary);
    // Needs "this->", because the button's local name hides the method.
    openHere->whenPressed([this] { return this->openHere(); });
    payHere_->whenPressed([this] { return payHere(); });
    for (KitButton* button : {payHere_, openHere}) {
        button->setSmallText(true);
        button->setCompact(true);
    }
    all->add(seated_).add(notice_).add(help_).add(&row()->gap(8).add(payHere_, 1).add(openHere, 1));
    all->add(list, 1).add(emptyPlace_, 1);
    all->add(&row()->add(new Label(u"Нийт"_s, {.size = 15, .weight = TextWeight::strong}), 1).add(total_));
    bindKey(this, Qt::Key_Escape, back_);
    auto* sides = row(this);
    sides->gap(16).add(textLink(u"held-back"_s, u"← Танхим"_s, back_), 0, Qt::AlignTop);
    ticket_ = ticket;
    sides->add(ticket, 100).stretch();
}

void HeldTable::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // 560 is in the look's units and is turned into pixels at each resize. In a wide window the
    // room beyond it goes to the stretch after the ticket.
    ticket_->setMaximumWidth(lookOf(this).px(560));
}

// A heardUntil means that there is no connection and gives the time of the last known state. The
// notice then shows that time, and isKnown_ turns false, which makes payHere() warn that a payment
// at another till can't be seen. An unknown table or a missing occupancy leaves its texts empty.
void HeldTable::setTable(const QString& tableId, std::optional<Instant> heardUntil) {
    tableId_ = tableId;
    const TablesState& state = *tables_.open().state();
    const DiningTable* table = tableWithId(*tables_.open().tables(), tableId);
    const TableOccupancy* occupancy = state.occupancyOf(tableId);
    title_->setText(table ? table->name : QString());
    guests_->setText(occupancy && occupancy->guests ? guestsLabel(*occupancy->guests) : QString());
    const auto opened = state.openedAt(tableId);
    seated_->setText(opened ? seatedSummary(*opened, now(), tables_.waiterOf(tableId)) : QString());
    const QString holder = state.heldByText(tableId);
    notice_->setText(
        heardUntil ? u"%1. Холболтгүй, сүүлд татсан %2."_s.arg(holder, clockText(*heardUntil)) : holder,
        heardUntil ? Tone::care : Tone::news);
    const RemoteTableOrder* order = state.orderElsewhere(tableId);
    const Takeover* taken = state.takeoverOf(tableId);
    const QString otherwise = u"Зочид энд захиалж, төлж болно. Явсан бол шинэ зочин суулгана."_s;
    // Both texts hold a %1, since the holder's name is filled in below whichever is chosen: one
    // says that the server hasn't received the takeover, the other that the holder knows of it.
    const QString heard =
        taken && taken->isUntold
            ? u". Сервер үүнийг аваагүй: %1 сэргэхэд тэнд «Өөр касс дээр төлсөн»-ийг сонгоно."_s
            : u". %1 үүнийг мэднэ."_s;
    help_->setText(taken ? withDots({taken->text(state.deviceId), clockText(taken->at)}) +
                               heard.arg(state.holderName(tableId))
                         : otherwise);
    const auto owed = tables_.open().orderElsewhere(tableId);
    const bool isOwed = owed && !owed->lines.empty();
    // Before they have ordered it keeps its place: a finger may be on its way there.
    setShown(payHere_, isOwed || !(taken && taken->isSettled()));
    // The button can be visible without an order; it is then blocked, with the missing food as the
    // reason.
    payHere_->setBlocked(isOwed ? QString() : u"Хоол алга."_s);
    isKnown_ = !heardUntil;
    // Must be set before showOrder(), which compares it with the title last drawn. When a takeover
    // appears and the lines stay the same, this difference alone makes the groups change.
    unsentTitle_ = taken ? u"Шинэ байсан"_s : u"Шинэ · илгээгээгүй"_s;
    // An owed order with lines comes first, with the sum still owed. Otherwise the order in the
    // state is shown with its own total, and without one an empty list and zero.
    if (isOwed) {
        total_->setText(formatMoney(tables_.open().owed(tableId).value_or(Tugriks())));
        return showOrder(owed->lines);
    }
    total_->setText(formatMoney(order ? order->total : Tugriks()));
    showOrder(order ? order->lines() : std::vector<OrderLine>());
}

Task<> HeldTable::openHere() {
    // setTable() may put another table into tableId_ while the question is open; the answer
    // belongs to the one asked about.
    const QString id = tableId_;
    Question question{
        .title = u"Зочид явсан уу?"_s,
        .confirm = u"Явсан, энд нээх"_s,
        .message = withDots({u"Ширээ "_s + title_->text(), total_->text()}) + u"\nШинэ зочин суулгана."_s,
        .key = u"held-open-question"_s};
    if (!co_await ask(this, std::move(question))) co_return;
    // The view is left whatever openAsSeen() answers, while payHere() stays when the takeover
    // fails.
    back_();
    if (const auto error = tables_.open().openAsSeen(id)) tell_(*error);
}

Task<> HeldTable::payHere() {
    const QString id = tableId_;
    const TablesState& state = *tables_.open().state();
    const auto order = tables_.open().orderElsewhere(id);
    // Without an order elsewhere there is nothing to pay, so no question is asked.
    if (!order) co_return;
    // Kept as a text from before the takeover, because the last notice still names the till that
    // held the table then.
    const QString holder = state.holderName(id);
    const Takeover* taken = state.takeoverOf(id);
    QStringList message{withDots({u"Ширээ "_s + title_->text(), total_->text()})};
    // An earlier takeover is named with its time, and the question's title changes to whether the
    // guests really haven't paid.
    if (taken) message << withDots({taken->text(state.deviceId), clockText(taken->at)});
    if (!isKnown_) message << u"Холболтгүй: өөр касс мөнгийг нь авсан эсэх мэдэгдэхгүй. Зочноос асууна."_s;
    // The other till may have sent them before it could tell.
    if (!taken && !unsentLines(order->lines).empty())
        message << u"Шинэ хоолыг гал тогоо аваагүй бол «Захиалах» дарна."_s;
    message << u"Хоолыг гал тогоонд дахин илгээхгүй. Энд төлснийг %1 мэднэ."_s.arg(holder);
    Question question{.title = taken ? u"Зочид төлөөгүй юу?"_s : u"Зочид энд төлөх үү?"_s,
                      .confirm = u"Энд төлүүлэх"_s,
                      .message = message.join(u'\n'),
                      .key = u"held-pay-question"_s};
    const bool isMeant = co_await ask(this, std::move(question));
    if (!isMeant) co_return;
    // A dish may have been added while it was asked.
    const Tugriks total = tables_.open().owed(id).value_or(Tugriks());
    // The sum owed is read before this call, as the takeover may change what the table owes. On an
    // error the view stays open and nothing is priced.
    if (const auto error = tables_.open().takeOver(id)) {
        tell_(*error);
        co_return;
    }
    // Prices the host's current order by the rules of this till, so it has to follow the takeover.
    const Tugriks due = priceOrder(*host_.answer(CurrentOrderState{}), priceRules(host_)).due;
    // The same dishes can cost something else here: if 50 000 was owed there and 45 000 is due
    // here, the notice names the 50 000 and asks to check the discount. It is persistent, so that
    // it isn't missed before the payment.
    if (due != total) {
        showNotice(this, u"%1 дээр %2 байсан: хөнгөлөлтийг шалгана уу."_s.arg(holder, formatMoney(total)),
                   {.persistent = true, .key = u"held-other-sum"_s});
    }
    back_();
}

void HeldTable::showOrder(const std::vector<OrderLine>& lines) {
    // Set before the early return below, so the right half is visible even when the lines are
    // unchanged, as with an empty order at the first call.
    setShown(emptyPlace_, lines.empty());
    setShown(list_, !lines.empty());
    // Repeated calls with the same order leave the widgets alone instead of replacing them under a
    // finger.
    if (lines == shown_ && unsentTitle_ == shownTitle_) return;
    shown_ = lines;
    shownTitle_ = unsentTitle_;
    // Only direct children, because each deletes its own. With the nested ones in the list,
    // qDeleteAll would delete them a second time. Deleted widgets also leave the layout, so the
    // new groups start from an empty box.
    qDeleteAll(rounds_->findChildren<QWidget*>(Qt::FindDirectChildrenOnly));
    // The cast holds because the constructor built rounds_ around a column.
    auto* all = static_cast<Box*>(rounds_->layout());
    const auto rounds = sendRounds(lines, [](const Product&) { return QString(); });
    for (size_t j = 0; j < rounds.size(); ++j) {
        std::vector<QWidget*> rows;
        for (const auto& entry : rounds[j].entries) {
            // The round's number is part of the key, since one dish may be sent in several rounds:
            // a product 7 in the first two gives held-sent-0-7 and held-sent-1-7.
            rows.push_back(shownLine(u"held-sent-%1-%2"_s.arg(j).arg(entry.line.product.id), entry.quantity,
                                     entry.line, entry.station, false));
        }
        const QString key = u"held-round-%1"_s.arg(j);
        all->add(lineGroup(key + u"-card"_s,
                           {.title = rounds[j].title(), .titleKey = key, .note = rounds[j].stations()},
                           rows));
    }
    const auto unsent = unsentLines(lines);
    std::vector<QWidget*> rows;
    for (const UnsentLine& line : unsent) {
        // Unsent lines show their amount where sent ones show the station.
        rows.push_back(shownLine(u"held-new-"_s + line.line.product.id, line.quantity, line.line,
                                 formatMoney(line.amount()), true));
    }
    // The note counts rows, not dishes: two lines of three portions each count as 2.
    const GroupHead head{
        .title = unsentTitle_, .note = rowCountText(qint64(unsent.size())), .isUnsent = true};
    if (!unsent.empty()) all->add(lineGroup(u"held-new"_s, head, rows));
}

}  // namespace zeq
