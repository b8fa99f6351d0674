/*
 * Turns appointments into the columns of one time grid and the header cells above it, either one
 * column per resource for a day or one per day for a week. Both ways build the header and the
 * content side by side in the same order, then hand them over together. The lists of days and
 * resources remember what each column stands for, so that a tap on a column can be turned back
 * into a day and a resource. The scroll position is chosen only when another day or week comes up.
 */
#include "app/bookings/ui/booking_calendar.h"

#include <QScrollArea>
#include <QScrollBar>

#include "app/bookings/board_facts.h"
#include "app/bookings/booking_texts.h"
#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"

namespace zeq {

namespace {

/// Scrolls both ways; what doesn't fit keeps a width that can be read.
QScrollArea* scrollAround(QWidget* grid) {
    auto* scroll = new QScrollArea;
    useKitScrollBars(scroll);
    scroll->setWidgetResizable(true);
    scroll->setWidget(grid);
    // Has to follow setWidget(), which turns the automatic background on.
    grid->setAutoFillBackground(false);
    return scroll;
}

QString dayKey(const QString& prefix, QDate day) {
    return prefix + day.toString(u"yyyy-M-d"_s);
}

}  // namespace

QColor parseHexColor(const QString& text) {
    return isHexColor(text) ? QColor(text) : QColor(0x7361E6);
}

BookingCalendar::BookingCalendar(Actions actions, QWidget* parent)
    : QWidget(parent),
      actions_(std::move(actions)),
      grid_(new TimeGrid),
      head_(new GridHead(*grid_)),
      scroll_(scrollAround(grid_)) {
    column(this)->add(head_).add(scroll_, 1);
    // The header lies outside the scroll area, so it is repainted whenever the grid reports a
    // move.
    grid_->whenMoved([this] { head_->update(); });
    grid_->whenOpened(actions_.open);
    grid_->whenAsked([this](int column, std::optional<Instant> start) {
        // A filled resources_ means the day view. Column 2 is then the third resource on days_[0];
        // in the week it is days_[2] with an empty resource.
        const bool isDay = !resources_.isEmpty();
        actions_.book(isDay ? resources_[column] : QString(), days_[isDay ? 0 : size_t(column)], start);
    });
}

void BookingCalendar::showDay(QDate day, Instant now, const DayHours& hours,
                              const std::vector<BookingResource>& columns,
                              const std::vector<Appointment>& appointments) {
    GridContent content{.range = bookingHourRange(hours, appointments, day),
                        .hourKey = u"booking-hour-"_s,
                        .now = now,
                        .isOneDay = true};
    std::vector<GridHeadCell> heads;
    resources_.clear();
    days_ = {day};
    for (const BookingResource& resource : columns) {
        std::vector<Appointment> own;
        // Appointments of a resource that has no column here are not drawn.
        std::ranges::copy_if(appointments, std::back_inserter(own),
                             [&](const Appointment& each) { return each.resourceId == resource.id; });
        // Worked out before the list is moved into the grid's column below.
        const ColumnLoad load = columnLoad(own, hours, day);
        const QString taken =
            u"%1/%2 цаг"_s.arg(formatHoursTenths(load.booked), formatHoursTenths(load.open));
        // Their guests need somebody else.
        const QString gone = resource.active ? QString() : u"Цаг авахгүй"_s;
        heads.push_back({.key = u"booking-column-"_s + resource.id,
                         .noteKey = u"booking-load-"_s + resource.id,
                         .title = resource.name,
                         .note = (resource.active ? labelOf(resource.kind) : gone) + u" · "_s + taken,
                         .shortNote = resource.active ? taken : gone,
                         .colour = parseHexColor(resource.color),
                         .initials = columnInitials(resource),
                         .load = load.share()});
        content.columns.push_back({.key = u"booking-slots-"_s + resource.id,
                                   .name = resource.name,
                                   .day = day,
                                   .appointments = layoutOverlapLanes(std::move(own))});
        // Must grow in step with content.columns, as a tap is looked up here by its column number.
        resources_ << resource.id;
    }
    // The header is shared with the week, whose handler would otherwise stay and take a resource's
    // column for a day.
    head_->whenChosen({});
    head_->setCells(std::move(heads));
    setContent(std::move(content), u"day"_s);
}

void BookingCalendar::showWeek(QDate day, Instant now, const WeeklyHours& hours,
                               const std::vector<BookingResource>& resources,
                               const std::vector<Appointment>& appointments, bool colours) {
    // Being empty is what marks the week for the handler of taps on free time.
    resources_.clear();
    days_ = weekOf(day);
    GridContent content{
        .range = weekHourRange(hours, appointments, days_), .hourKey = u"booking-week-hour-"_s, .now = now};
    // Stays empty without `colours`, so the columns get no stripes to draw.
    std::map<QString, QColor> stripes;
    for (const BookingResource& resource : resources) {
        if (colours) stripes[resource.id] = parseHexColor(resource.color);
    }
    std::vector<GridHeadCell> heads;
    for (const QDate each : days_) {
        // A day's column holds the appointments of all the resources together, so the lanes also
        // part guests who come at the same hour to different people.
        std::vector<Appointment> own = bookingsOnDay(appointments, each);
        const bool isOpen = hours.forDay(each).isOpen();
        const QString none = isOpen ? u"Захиалга алга"_s : u"Амарна"_s;
        const QString shortNone = isOpen ? u"Алга"_s : none;
        heads.push_back({.key = dayKey(u"booking-week-day-"_s, each),
                         .noteKey = dayKey(u"booking-week-count-"_s, each),
                         .title = shortWeekdayText(each) + each.toString(u" MM/dd"_s),
                         .note = own.empty() ? none : u"%1 захиалга"_s.arg(own.size()),
                         .shortNote = own.empty() ? shortNone : QString::number(own.size()),
                         .isToday = each == businessDay(now)});
        content.columns.push_back({.key = dayKey(u"booking-week-column-"_s, each),
                                   .name = dayWithWeekday(each),
                                   .day = each,
                                   .isClosed = !isOpen,
                                   .appointments = layoutOverlapLanes(std::move(own)),
                                   .stripes = stripes});
    }
    // The days are read when the header is tapped, so the handler fits the week on show at that
    // time.
    head_->whenChosen([this](int column) { actions_.showDay(days_[size_t(column)]); });
    head_->setCells(std::move(heads));
    setContent(std::move(content), u"week"_s);
}

// The board refreshes every half minute, and that must not move what somebody has scrolled to. The
// key is the view with its first day, so picking another day of the same week keeps the position
// too. days_ must be set before this call.
void BookingCalendar::setContent(GridContent content, const QString& key) {
    const QString shown = key + dayText(days_.front());
    if (std::exchange(scrolledFor_, shown) != shown) scrollToStart(content);
    grid_->setContent(std::move(content));
}

// Today to the present; another day, and the week with its mornings to come, to the first hour.
void BookingCalendar::scrollToStart(const GridContent& content) {
    const QDate today = businessDay(content.now);
    const bool isToday = content.isOneDay && days_.front() == today;
    // Leaves one hour's height above the present. Early in the day this falls below zero and is
    // raised to 0 when applied.
    const double offset = isToday ? gridOffset(today, content.now, content.range.first) - hourHeight : 0;
    // Queued, because the grid gets its new content only after this returns, and a scroll bar cuts
    // a value to the range it has at that moment. With `this` as context the call is dropped if
    // the calendar is gone.
    QMetaObject::invokeMethod(
        this,
        [this, offset] { scroll_->verticalScrollBar()->setValue(lookOf(this).px(std::max(offset, 0.0))); },
        Qt::QueuedConnection);
}

}  // namespace zeq
