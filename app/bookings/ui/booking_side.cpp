/*
 * Builds the column beside the calendar and shows what it is given: the month, the queue and the
 * figures of a day. It changes no booking itself; presses go out through actions_. The constructor
 * makes the blocks once, and the show methods only fill them. Whether the queue's card is seen
 * depends on both isBrief_ and the queue, so showQueue() and setBrief() each work it out and may
 * come in either order.
 */
#include "app/bookings/ui/booking_side.h"

#include "app/bookings/booking_texts.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/month_calendar.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

Surface* card(const QString& key, QLayout* content) {
    auto* made = new KitCard(KitCardSize::small, key);
    column(made)->insets(14, 12).add(content);
    return made;
}

}  // namespace

// The functions in actions_ are called without a check, so each must be set. queueRows_ has to
// stay declared before queue_, which is built on it.
BookingSide::BookingSide(Actions actions, QWidget* parent)
    : QWidget(parent), actions_(std::move(actions)), queueRows_(column()), queue_(queueRows_) {
    setObjectName(u"booking-side"_s);
    book_ = new KitButton(u"booking-new"_s, u"Цаг захиалах"_s);
    book_->setIcon(KitIconName::plus);
    book_->whenPressed([this] { actions_.book(); });

    calendar_ = new KitCalendar(true, u"booking-month"_s);
    calendar_->whenChosen([this](QDate day) { actions_.choose(day); });
    calendar_->whenMonthChanged([this](QDate month) { actions_.turn(month); });
    month_ = card(u"booking-calendar"_s, &column()->add(calendar_));

    queueTitle_ = new Label({}, {.size = 13, .weight = TextWeight::heavy, .colour = &SurfaceTheme::inkMuted});
    queueTitle_->setObjectName(u"booking-queue-title"_s);
    queueEmpty_ = paragraph(u"Хүлээж буй хүн алга"_s, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    waiting_ = card(u"booking-queue"_s, &column()->gap(4).add(queueTitle_).add(queueEmpty_).add(queueRows_));

    auto* lines = column();
    lines->gap(6);
    hours_ = addFigure(lines, u"booking-total-hours"_s, hoursLabel_, {});
    // addFigure() hands back the caption through its third argument. Only the caption of the hours
    // changes later and is kept; the other two land in this variable and aren't needed again.
    Label* fixed = nullptr;
    noShows_ = addFigure(lines, u"booking-total-no-shows"_s, fixed, u"Ирээгүй"_s);
    deposits_ = addFigure(lines, u"booking-total-deposits"_s, fixed, u"Урьдчилгаа"_s);
    figures_ = card(u"booking-totals"_s, lines);

    auto* all = column();
    all->gap(12).add(book_).add(month_).add(waiting_).add(figures_).stretch();
    column(this)->add(new ScrollBox(holder(all)), 1);
}

// Adds one line with a caption and an empty value. The value is returned for showSummary() to
// fill, the caption goes into label.
Label* BookingSide::addFigure(Box* lines, const QString& key, Label*& label, const QString& text) {
    label = new Label(text, {.colour = &SurfaceTheme::inkMuted});
    auto* value = new Label({}, {.weight = TextWeight::bold, .tabular = true});
    value->setObjectName(key);
    lines->add(&row()->gap(8).add(label, 1).add(value));
    return value;
}

void BookingSide::showMonth(QDate month, QDate chosen, QDate today, std::set<QDate> booked) {
    calendar_->setToday(today);
    calendar_->setShownMonth(month);
    calendar_->setChosen(chosen);
    calendar_->setMarked(std::move(booked));
}

void BookingSide::showQueue(const std::vector<QueueEntry>& queue) {
    queueTitle_->setText(u"Ирсэн дараалал · %1"_s.arg(queue.size()));
    setShown(queueEmpty_, queue.empty());
    QStringList ids;
    for (const QueueEntry& entry : queue)
        ids << entry.appointment.id;
    // A tile is made from the id alone, and the loop below fills all tiles, so the waiting time is
    // renewed whether or not a tile is new.
    queue_.set(ids, [this](const QString& id) {
        auto* tile = new RowTile(u"booking-queue-"_s + id, rowStyles::side, {});
        // The id is copied, as the tile is pressed long after this call.
        tile->whenPressed([this, id] { actions_.open(id); });
        return tile;
    });
    for (const auto& [appointment, waited] : queue) {
        queue_.at(appointment.id)
            ->setContent({.title = appointment.customerName,
                          .subtitle = appointment.serviceNames(),
                          .value = u"%1 мин"_s.arg(waited)});
    }
    // In the brief form an empty queue hides the whole card; otherwise the card stays and says
    // that nobody waits.
    setShown(waiting_, !isBrief_ || !queue.empty());
}

void BookingSide::setRefusal(const QString& refusal) {
    book_->setBlocked(refusal);
}

void BookingSide::showSummary(const DaySummary& summary, bool isToday) {
    hoursLabel_->setText(isToday ? u"Өнөөдөр"_s : u"Энэ өдөр"_s);
    hours_->setText(formatHoursTenths(summary.bookedMinutes) + u" цаг"_s);
    noShows_->setText(QString::number(summary.noShows));
    deposits_->setText(formatMoney(summary.deposits));
}

void BookingSide::setBrief(bool brief) {
    isBrief_ = brief;
    setShown(month_, !brief);
    setShown(figures_, !brief);
    // The same rule as in showQueue(), read from the rows because the queue itself isn't kept.
    setShown(waiting_, !brief || !queue_.isEmpty());
}

}  // namespace zeq
