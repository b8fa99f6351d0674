#pragma once

#include <array>

#include "app/bookings/bookings_module.h"
#include "app/bookings/ui/booking_calendar.h"
#include "app/bookings/ui/booking_side.h"
#include "app/bookings/ui/booking_toolbar.h"

namespace zeq {

class BookingSetup;
class KitEmptyState;
class KitMessageBanner;
class RecordListPage;

/// The salon's days: who comes when and to whom. A tap on a free time books it.
class BookingBoard : public QWidget {
    Q_OBJECT
  public:
    BookingBoard(BookingsModule& bookings, const Host& host, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QDate day() const { return day_.isValid() ? day_ : today(); }
    BoardChoice choice() const { return {day(), view_, resourceId_, serviceId_}; }
    AppointmentBook::Days shownDays() const;
    AppointmentBook::Days monthDays() const;
    void chooseDay(QDate day);
    void book(AppointmentDraft draft);
    void open(const QString& appointmentId);
    Task<> settleRefused(size_t place);
    void showRefused();
    void refresh();
    void showPlace(const BoardFacts& facts, const BoardChoice& choice);
    void show(QWidget* place);
    void arrange();
    QWidget* makeList();

    BookingsModule& bookings_;
    const Host& host_;
    /// None: today, also tomorrow.
    QDate day_;
    /// Its first day; none: that of the day.
    QDate month_;
    BookingView view_ = BookingView::day;
    QString resourceId_;
    QString serviceId_;
    Live<std::vector<Appointment>> appointments_;
    Live<std::vector<Appointment>> ofToday_;
    Live<std::set<QDate>> booked_;
    /// A line for each guest who has lost their hour; more of them come when these are called.
    std::array<KitMessageBanner*, 3> refused_;
    BookingSide* side_;
    BookingToolbar* toolbar_;
    BookingCalendar* calendar_;
    RecordListPage* list_;
    BookingSetup* setup_;
    KitEmptyState* nobody_;
    std::vector<QWidget*> places_;
    Box* all_;
    Action opening_;
    Alarm tick_;
    Refresh refresh_;
};

}  // namespace zeq
