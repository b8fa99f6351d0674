#pragma once

#include "app/bookings/bookings_module.h"
#include "app/bookings/ui/new_appointment.h"
#include "app/checkout/ui/pay_flow.h"

namespace zeq {

class BookingBoard;
class VisitScreen;

/// Selling by appointment: the calendar, a new appointment, or a guest's visit, with the payment that ends
/// it.
class BookingPage : public QWidget {
    Q_OBJECT
  public:
    BookingPage(BookingsModule& bookings, Host& host, ServiceForm newService, QWidget* parent = nullptr);

  private:
    void refresh();
    void show(QWidget* content);
    Task<> pay(SaleOrder visit);
    /// False: nobody has said what became of it.
    Task<bool> settleDeposit(Appointment appointment);
    /// The visit costs `due`: how does the rest of what was paid ahead go back? False: nobody has said.
    Task<bool> settleRest(Appointment appointment, Tugriks due);
    Task<> afterSale(LocalReceipt receipt);

    BookingsModule& bookings_;
    Host& host_;
    ServiceForm newService_;
    /// Whose visit is being paid.
    std::optional<Appointment> paid_;
    PayFlow payFlow_;
    Action paying_;
    BookingBoard* board_;
    NewAppointment* new_ = nullptr;
    VisitScreen* visit_ = nullptr;
    Refresh refresh_;
};

}  // namespace zeq
