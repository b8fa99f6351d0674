#pragma once

#include "app/bookings/bookings_module.h"

namespace zeq {

/// Tells whoever works at the till which guests' bookings the server didn't take, wherever the calendar's own
/// line doesn't show. It lives as long as the screen.
class RefusedBookingNotices : public QObject {
    Q_OBJECT
  public:
    RefusedBookingNotices(BookingsModule& bookings, QWidget* screen);

  private:
    void tell();

    BookingsModule& bookings_;
    QWidget* screen_;
    QStringList told_;
    Refresh refresh_;
};

/// Takes back the notices of all others: the calendar tells of them, or they need no call any more.
void keepRefusedNotices(const QWidget* from, const std::vector<RefusedBooking>& kept);
/// "Сараа · 99112233 · 01/02 10:00: Энэ цаг аль хэдийн захиалагдсан"
QString refusedBookingText(const RefusedBooking& booking);
/// Another time for the guest, or the end of their booking and of what they paid ahead.
Task<> settleRefusedBooking(const QWidget* from, BookingsModule& bookings, const Host& host,
                            RefusedBooking booking);

}  // namespace zeq
