#pragma once

#include "app/bookings/bookings_module.h"

namespace zeq {

/// Tells whoever works at the till, wherever they are, which guests' bookings the server didn't take. It
/// lives as long as the screen.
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

/// "Сараа · 01/02 10:00: Энэ цаг аль хэдийн захиалагдсан"
QString refusedBookingText(const RefusedBooking& booking);
/// Another time for the guest, or the end of their booking and of what they paid ahead.
Task<> settleRefusedBooking(const QWidget* from, BookingsModule& bookings, RefusedBooking booking);

}  // namespace zeq
