/*
 * Keeps the appointment board in step with live data and with what has been picked on it. Input
 * from the toolbar, side, and calendar mostly changes a few fields (day, month, view, resource,
 * service), invalidates the live lists that depend on them and asks for a refresh. The refresh
 * then works everything out again from those fields and hands it to the child widgets, of which
 * one main place is visible at a time. Changes in bookings, resources, hours or the catalogue lead
 * to the same refresh, so no widget is updated from two sides.
 */
#include "app/bookings/ui/booking_board.h"

#include "app/bookings/booking_texts.h"
#include "app/bookings/ui/booking_setup.h"
#include "app/bookings/ui/booking_sheet.h"
#include "app/bookings/ui/refused_bookings.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/drawer/drawer.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/surface.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

namespace {

constexpr double sideWidth = 264;

// An appointment holds only the id of its resource, so the row carries the name beside it, for the
// cell and for the search. It stays empty when no resource has that id.
struct ListedAppointment {
    Appointment appointment;
    QString who;
};

std::vector<ListColumn> listColumns() {
    std::vector<PickerOption> states;
    // The label serves as the value too, so a filter option has the same text as the badge in the
    // state column.
    for (const auto& name : namesOf<AppointmentState>())
        states.push_back({.value = labelOf(name.value), .label = labelOf(name.value)});
    // Turns a function from row to string into a plain text column. The function is copied into
    // the cell callback, which outlives this call.
    const auto text = [](const QString& key, const QString& label, auto textOf) {
        return ListColumn{.key = key, .label = label, .cell = [textOf](const ListedAppointment& row) {
                              return toneTextCell(textOf(row));
                          }};
    };
    return {text(u"time"_s, u"Цаг"_s, [](auto& row) { return timeSpanText(row.appointment); }),
            text(u"customer"_s, u"Үйлчлүүлэгч"_s, [](auto& row) { return row.appointment.customerName; }),
            text(u"services"_s, u"Үйлчилгээ"_s, [](auto& row) { return row.appointment.serviceNames(); }),
            text(u"who"_s, u"Хэн"_s, [](auto& row) { return row.who; }),
            {.key = u"state"_s,
             .label = u"Төлөв"_s,
             .cell =
                 [](const ListedAppointment& row) {
                     return badgeCell(labelOf(row.appointment.state),
                                      row.appointment.isOwed() ? Tone::care : Tone::news);
                 },
             .filter = FilterKind::list,
             .options = states},
            ListColumn::money({.key = u"deposit"_s, .label = u"Урьдчилгаа"_s, .giveWay = 1},
                              [](const ListedAppointment& row) {
                                  // No deposit gives an empty cell instead of a zero: 0 becomes
                                  // nullopt, 5000 stays 5000.
                                  const Tugriks deposit = row.appointment.deposit;
                                  return deposit > Tugriks() ? std::optional(deposit) : std::nullopt;
                              })};
}

}  // namespace

// The range callbacks read day_, month_ and view_. These are declared ahead of the live lists and
// so are already constructed when the lists are made; keep that order in the class.
BookingBoard::BookingBoard(BookingsModule& bookings, const Host& host, QWidget* parent)
    : QWidget(parent),
      bookings_(bookings),
      host_(host),
      appointments_(bookings.book().follow([this] { return shownDays(); })),
      ofToday_(bookings.book().follow([] { return std::pair(today(), today()); })),
      booked_(bookings.book().followBookedDays([this] { return monthDays(); })),
      opening_(this),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"booking-board"_s);
    // For choices that leave the day alone. The view decides whether one day or a week is fetched,
    // hence the invalidation before the refresh. The callbacks below take a copy of this lambda,
    // since they are called after the constructor has returned.
    const auto set = [this](auto& value, auto wish) {
        value = wish;
        appointments_.invalidate();
        refresh_.ask();
    };
    side_ = new BookingSide({.book = [this] { book({.day = day()}); },
                             .choose = [this](QDate day) { chooseDay(day); },
                             .turn =
                                 [this](QDate month) {
                                     // Turning the month moves only the range of marked days. The
                                     // chosen day and its appointments stay, so appointments_ is
                                     // left as it is.
                                     month_ = month;
                                     booked_.invalidate();
                                     refresh_.ask();
                                 },
                             .open = [this](const QString& id) { open(id); }});
    toolbar_ = new BookingToolbar(
        {.step =
             [this](int steps) { chooseDay(day().addDays(view_ == BookingView::week ? 7 * steps : steps)); },
         .choose = [this](QDate day) { chooseDay(day); },
         .view = [=, this](BookingView view) { set(view_, view); },
         .resource = [=, this](const QString& id) { set(resourceId_, id); },
         .service = [=, this](const QString& id) { set(serviceId_, id); }});
    calendar_ =
        new BookingCalendar({.open = [this](const Appointment& appointment) { open(appointment.id); },
                             .book =
                                 [this](const QString& resourceId, QDate day, std::optional<Instant> start) {
                                     // The week's columns are days and name no resource, so the
                                     // one picked in the toolbar stands in. With none picked
                                     // either, the draft starts without a resource.
                                     book({.resourceId = resourceId.isEmpty() ? resourceId_ : resourceId,
                                           .day = day,
                                           .start = start});
                                 },
                             .showDay =
                                 [this](QDate day) {
                                     // The view has to change first: chooseDay() invalidates the
                                     // appointments, whose range depends on it.
                                     view_ = BookingView::day;
                                     chooseDay(day);
                                 }});
    setup_ = new BookingSetup(host);
    nobody_ = new KitEmptyState(u"booking-nobody"_s, {});
    places_ = {calendar_, makeList(), setup_, nobody_};
    auto* panel = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised);
    auto* main = column(panel);
    main->insets(14).gap(10);
    // A banner belongs to a position, not to a guest. Its button passes on the position, and
    // settleRefused() looks up who stands there at that moment.
    for (size_t place = 0; place < refused_.size(); ++place) {
        const QString number = QString::number(place);
        refused_[place] = new KitMessageBanner(u"booking-refused-"_s + number);
        refused_[place]->setAction(u"booking-refused-settle-"_s + number, u"Шийдэх"_s,
                                   [this, place] { return settleRefused(place); });
        main->add(refused_[place]);
    }
    main->add(toolbar_);
    for (QWidget* place : places_)
        main->add(place, 1);
    all_ = row(this);
    all_->gap(12).add(side_).add(panel, 1);
    // Whatever refresh() reads must be watched here, or the board shows old data until something
    // else changes. The call at the end fills the widgets for the first time.
    refresh_.watch(appointments_);
    refresh_.watch(ofToday_);
    refresh_.watch(booked_);
    refresh_.watch(bookings.resources());
    refresh_.watch(bookings.hours());
    refresh_.watch(bookings.book().refused());
    refresh_.watch(host.answer(CatalogProductsQuery{}));
    refresh();
}

QWidget* BookingBoard::makeList() {
    list_ = new RecordListPage(
        {.name = u"booking"_s,
         .columns = listColumns(),
         .rowKey = [](const ListedAppointment& row) { return row.appointment.id; },
         .searchTexts =
             [](const ListedAppointment& row) {
                 // The phone number can be searched for, though no column shows it.
                 return QStringList{row.appointment.customerName, row.appointment.customerPhone, row.who};
             },
         .open =
             [this](const ListedAppointment* row) {
                 return openBookingSheet(this, bookings_, host_, row->appointment.id);
             },
         .emptyText = u"Захиалга алга"_s});
    return list_;
}

// Both ends count: a single day is the pair of itself, and the week runs from its first day to its
// last. The list view also covers just one day.
AppointmentBook::Days BookingBoard::shownDays() const {
    if (view_ != BookingView::week) return {day(), day()};
    const std::vector<QDate> week = weekOf(day());
    return {week.front(), week.back()};
}

// Six whole weeks, from the start of the week that holds the 1st: day 0 to day 41 makes 42 days.
// Five weeks can be too few: when the 1st is the last day of its week, six days come before it,
// and with 31 days that makes 37.
AppointmentBook::Days BookingBoard::monthDays() const {
    const QDate month = month_.isValid() ? month_ : day();
    const QDate first = weekOf(QDate(month.year(), month.month(), 1)).front();
    return {first, first.addDays(41)};
}

void BookingBoard::chooseDay(QDate day) {
    // Today is stored as no day, even when picked by hand, so the board moves on when the day
    // changes. Clearing the month brings the side back to the month of the chosen day.
    day_ = day == today() ? QDate() : day;
    month_ = {};
    appointments_.invalidate();
    booked_.invalidate();
    refresh_.ask();
}

// Only sets the shared panel. BookingPage watches it and puts the form for a new appointment in
// place of the board.
void BookingBoard::book(AppointmentDraft draft) {
    bookings_.panel().set(std::move(draft));
}

// The id is captured by value because the sheet's task goes on after the caller's reference may be
// gone.
void BookingBoard::open(const QString& appointmentId) {
    opening_.run([this, appointmentId] { return openBookingSheet(this, bookings_, host_, appointmentId); },
                 u"open an appointment"_s);
}

Task<> BookingBoard::settleRefused(size_t place) {
    const auto& refused = *bookings_.book().refused();
    // The list may have become shorter since the banner was drawn, so a position past its end does
    // nothing.
    if (place >= refused.size()) co_return;
    co_await settleRefusedBooking(this, bookings_, host_, refused[place]);
}

void BookingBoard::showRefused() {
    const auto& refused = *bookings_.book().refused();
    for (size_t place = 0; place < refused_.size(); ++place) {
        QString text = place < refused.size() ? refusedBookingText(refused[place]) : QString();
        // With 5 refused and 3 banners, 2 are left over and the last banner mentions them. With 1
        // refused, min() gives 1 and the difference is 0; without it the unsigned subtraction
        // would wrap round. Banners beyond the list get an empty text.
        const size_t more = refused.size() - std::min(refused.size(), refused_.size());
        if (place + 1 == refused_.size() && more > 0) text += u" · өөр %1 зочин"_s.arg(more);
        refused_[place]->setText(text, Tone::problem);
    }
    // Left out while the board is hidden, for instance behind a guest's visit, as nobody sees the
    // banners then.
    if (isVisible()) endRefusedNotices(this);
}

void BookingBoard::refresh() {
    // One choice and one set of facts serve the whole pass, so toolbar, side and calendar agree
    // with each other.
    const BoardChoice choice = this->choice();
    const BoardFacts facts =
        boardFacts(choice, *bookings_.resources(), *host_.answer(CatalogProductsQuery{}), *appointments_);
    toolbar_->showChoice(choice, facts);
    side_->showMonth(month_.isValid() ? month_ : choice.day, choice.day, today(), *booked_);
    // The queue comes from today's own list, so it stays the same while another day is looked at.
    side_->showQueue(arrivedQueue(*ofToday_, now()));
    side_->showSummary(facts.summary, choice.day == today());
    showPlace(facts, choice);
    showRefused();
    // The line of the present goes on by itself, and so does the day.
    tick_.set(30s, [this] {
        // Without a picked day the range follows today and may have moved, so it is fetched again.
        // A picked day keeps its range.
        if (!day_.isValid()) appointments_.invalidate();
        ofToday_.invalidate();
        refresh_.ask();
    });
}

// The order of the tests matters, as the first that fits returns: the list, missing setup, nobody
// for the service, the week, a closed day, and last the day itself. The side's refusal is set
// ahead of them, so it holds in every view.
void BookingBoard::showPlace(const BoardFacts& facts, const BoardChoice& choice) {
    const auto gaps = bookingSetupGaps(*bookings_.resources(), *bookings_.hours());
    const bool hasNobody = std::ranges::count(gaps, BookingSetupGap::resources) > 0;
    side_->setRefusal(hasNobody ? u"Ажилтан, өрөө нэмээгүй байна"_s : QString());
    if (choice.view == BookingView::list) {
        std::vector<ListedAppointment> rows;
        for (const Appointment& appointment : facts.listed) {
            rows.push_back({appointment, {}});
            for (const BookingResource& resource : *bookings_.resources()) {
                if (resource.id == appointment.resourceId) rows.back().who = resource.name;
            }
        }
        list_->setRows(std::move(rows), appointments_.error());
        return show(list_);
    }
    // Whoever is booked comes, though nobody can be booked any more.
    const bool isEmpty = facts.appointments.empty();
    // Hours not set and no appointments: the setup page. Hours not set but one appointment: the
    // calendar, so that the guest can still be found.
    if (!gaps.empty() && isEmpty) {
        setup_->setGaps(gaps);
        return show(setup_);
    }
    if (facts.shown.empty() && isEmpty) {
        // One widget serves two messages, so each use sets both the object name and the text.
        nobody_->setObjectName(u"booking-nobody-for-service"_s);
        nobody_->setText({.title = u"Энэ үйлчилгээг хийх хүн алга"_s, .icon = KitIconName::person});
        return show(nobody_);
    }
    const WeeklyHours& hours = *bookings_.hours();
    if (choice.view == BookingView::week) {
        // Stripes tell resources apart, so they are asked for only while no single resource is
        // picked.
        calendar_->showWeek(choice.day, now(), hours, facts.shown, facts.appointments,
                            facts.resourceId.isEmpty());
        return show(calendar_);
    }
    // Only the day view gives way to this message; the week marks its closed days in their own
    // columns. A booking on a closed day keeps the calendar.
    if (!hours.forDay(choice.day).isOpen() && isEmpty) {
        nobody_->setObjectName(u"booking-closed-day"_s);
        nobody_->setText({.title = u"Амарна"_s, .icon = KitIconName::calendar});
        return show(nobody_);
    }
    calendar_->showDay(choice.day, now(), hours.forDay(choice.day), facts.shown, facts.appointments);
    show(calendar_);
}

void BookingBoard::show(QWidget* place) {
    for (QWidget* each : places_)
        setShown(each, each == place);
}

// On a tall screen the side lies above the panel, otherwise to its left with a fixed width. Each
// call sets both limits, so nothing from the other arrangement stays behind.
void BookingBoard::arrange() {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    side_->setBrief(isTall);
    side_->setMaximumWidth(isTall ? QWIDGETSIZE_MAX : lookOf(this).px(sideWidth));
    side_->setMinimumWidth(isTall ? 0 : lookOf(this).px(sideWidth));
    // Maximum keeps the side at its natural height when stacked, and the panel gets the rest.
    side_->setSizePolicy(QSizePolicy::Preferred, isTall ? QSizePolicy::Maximum : QSizePolicy::Preferred);
}

// Qt also sends a resize before a widget is first shown, so the constructor needn't call
// arrange().
void BookingBoard::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

}  // namespace zeq
