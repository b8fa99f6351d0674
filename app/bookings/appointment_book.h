#pragma once

#include "app/bookings/appointment_list.h"
#include "app/bookings/opening_hours.h"
#include "app/bookings/refused_bookings.h"
#include "app/bookings/visit.h"
#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// The appointments of this till's branch, and the rules that they follow. Nothing has changed after a
/// refusal.
class AppointmentBook {
  public:
    using Result = std::optional<Refusal>;

    AppointmentBook(Database& database, const Host& host);

    /// Those that touch these days, by their start.
    std::vector<Appointment> between(QDate first, QDate last) const;
    std::optional<Appointment> find(const QString& id) const;
    std::optional<Instant> arrivedAt(const QString& id) const { return readArrivalTime(database_, id); }
    /// The same for a screen, which says the days whenever they are read; `invalidate` when they changed.
    using Days = std::pair<QDate, QDate>;
    Live<std::vector<Appointment>> follow(std::function<Days()> days) const;
    Live<std::optional<Appointment>> followOne(std::function<QString()> id) const;
    Live<std::set<QDate>> followBookedDays(std::function<Days()> days) const;

    /// Hears the server's word when it can be had in ten seconds; otherwise the appointment stands until the
    /// server says no. The refusal's field is "booking-time" when another time is needed. Who was to come a
    /// bit later at the same person has no hour then, and is among the refused under the request's id.
    Task<Result> book(BookingRequest request);
    /// Those on their way: somebody waits to hear whether their guests have the hour. They can't be changed,
    /// and nobody is told elsewhere of their refusal.
    const Observable<QStringList>& onTheirWay() const { return onTheirWay_; }
    /// One step. `deposit` counts for somebody who doesn't come.
    Result move(const QString& id, AppointmentState state, DepositEnd deposit = DepositEnd::kept);
    /// What its guest gets: as it was booked until something is changed, which outlives the program.
    VisitLines visitLines(const Appointment& appointment) const;
    /// False: the visit was paid here, and stays as it was.
    bool setVisitLines(const QString& id, const VisitLines& lines);
    /// In the commit of the sale that paid it.
    void finishPaid(const LocalReceipt& receipt);
    Deposits& deposits() { return deposits_; }

    /// What `readRefusedBookings` tells of, without those on their way.
    const Live<std::vector<RefusedBooking>>& refused() const { return refused_; }
    /// None: it was settled meanwhile.
    std::optional<RefusedBooking> findRefused(const QString& operationId) const;
    /// The guest was told. A deposit that isn't kept leaves the drawer.
    Result settleRefused(const RefusedBooking& booking, DepositEnd deposit);
    /// Somebody has asked the guest, who may have two hours: they come at this one, or it is given up.
    Result endDoubled(const RefusedBooking& booking, bool comes);

  private:
    Result refusalOf(const BookingRequest& request) const;
    /// What was paid ahead with an earlier hour of the guest counts for this one.
    Result takeDepositAlong(BookingRequest& request, bool& isPaidAhead);
    /// What another desk gives them behind these was given without this till's knowledge.
    void noteKnownHours(const BookingRequest& request);
    /// `freeing` becomes the step by which the old hour is given up before the new one is asked for; it stays
    /// empty where there is none.
    Result queueBooking(BookingRequest& request, QString& freeing);
    /// Gives the operation's id. No group: the appointment's own.
    QString queueState(const QString& id, AppointmentState state, std::optional<QString> group = {});

    Database& database_;
    const Host& host_;
    Deposits deposits_;
    Observable<QStringList> onTheirWay_;
    Live<std::vector<RefusedBooking>> refused_;
    Watch wayWatch_;
    Flows news_;
};

}  // namespace zeq
