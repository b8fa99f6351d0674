#pragma once

#include "app/bookings/appointment_list.h"
#include "app/bookings/opening_hours.h"
#include "app/bookings/visit.h"
#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// Why a deposit may not be there any more, though it still counts.
enum class DepositDoubt {
    none,
    /// This till gave it back, and the guest came all the same.
    gaveBackHere,
    /// Another till gave the guest up, and may have given it back.
    closedElsewhere,
    /// Another till was faster with the hour that this appointment was to replace: the guest may have two,
    /// and has paid ahead for one.
    movedElsewhere
};

/// What the server didn't take while nobody was waiting for its word, and a person has to end: the guest of a
/// booking has to be told and the deposit to be settled, or a deposit may have gone to its guest twice.
struct RefusedBooking {
    QString operationId;
    Appointment appointment;
    /// "Энэ цаг аль хэдийн захиалагдсан"
    QString reason;
    /// None: the booking itself was refused.
    DepositDoubt doubt = DepositDoubt::none;
    /// The appointment that it was to give another hour, and which stands as it did, or the one that another
    /// desk gave the guest; empty: none.
    QString moves = {};
    /// The bookings that were to give its guest another hour, and were refused, too: they are settled with
    /// it. `appointment` has the hour of the last one.
    QStringList later = {};
    bool operator==(const RefusedBooking&) const = default;
};

/// What becomes of the deposit of somebody who doesn't come. `givenBack`: from the drawer; `sentBack`: the
/// way it came, by card or transfer, which leaves the drawer alone.
enum class DepositEnd { givenBack, sentBack, kept };
template <>
std::span<const Name<DepositEnd>> namesOf<DepositEnd>();
/// Those that there are for it; none: nothing was paid ahead.
std::vector<DepositEnd> depositEnds(const Appointment& appointment);
/// "5 000 ₮ картаар буцаана"
QString depositEndText(const Appointment& appointment, DepositEnd end);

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
    /// Whether the deposit of somebody who was given up has stayed, and may count for another hour.
    bool hasLeftDeposit(const Appointment& appointment) const;
    /// Whether this till kept it. Otherwise another one may have given it back.
    bool hasKeptDeposit(const Appointment& appointment) const;
    /// Before the deposit is counted or given back.
    DepositDoubt depositDoubt(const Appointment& appointment) const;
    /// Somebody has asked the guest, who may have two hours: they come at this one, or it is given up.
    Result endDoubled(const RefusedBooking& booking, bool comes);
    /// Somebody has found out: the guest has paid the deposit a second time, or needn't or won't.
    Result endDoubt(const Appointment& appointment, bool isPaidAgain);
    /// What its guest gets: as it was booked until something is changed, which outlives the program.
    VisitLines visitLines(const Appointment& appointment) const;
    /// False: the visit was paid here, and stays as it was.
    bool setVisitLines(const QString& id, const VisitLines& lines);
    /// In the commit of the sale that paid it.
    void finishPaid(const LocalReceipt& receipt);
    /// How what the visit leaves of its deposit goes back; nobody said: from the drawer.
    void setRestEnd(const QString& id, DepositEnd end);
    /// How it went, which the drawer has written down: the power may have failed since.
    DepositEnd restEndOf(const LocalReceipt& receipt) const;

    /// Bookings of guests who are still expected: who has come is served and pays, and who was given up is
    /// settled, whatever became of the booking. Behind them the deposits that went twice: the till whose step
    /// was refused asks, and no other one.
    const Live<std::vector<RefusedBooking>>& refused() const { return refused_; }
    /// None: it was settled meanwhile.
    std::optional<RefusedBooking> findRefused(const QString& operationId) const;
    /// The guest was told. A deposit that isn't kept leaves the drawer.
    Result settleRefused(const RefusedBooking& booking, DepositEnd deposit);

  private:
    Result refusalOf(const BookingRequest& request) const;
    /// What was paid ahead with an earlier hour of the guest counts for this one.
    Result takeDepositAlong(BookingRequest& request, bool& isPaidAhead);
    Result takeDeposit(const BookingRequest& request);
    /// What another desk gives them behind these was given without this till's knowledge.
    void noteKnownHours(const BookingRequest& request);
    /// `freeing` becomes the step by which the old hour is given up before the new one is asked for; it stays
    /// empty where there is none.
    Result queueBooking(BookingRequest& request, QString& freeing);
    Task<> hearOthers();
    Task<> tellOthers();
    /// Gives the operation's id. No group: the appointment's own.
    QString queueState(const QString& id, AppointmentState state, std::optional<QString> group = {});
    Result endDeposit(const Appointment& appointment, DepositEnd end);
    bool isGivenUpAtServer(const QString& id) const;
    void putWholeAside(const RefusedBooking& booking);
    std::vector<RefusedBooking> readRefused() const;
    /// Which other hour the guest has, and with it the deposit. False: they have just come to it here.
    bool findStandingHour(RefusedBooking& booking) const;
    std::vector<RefusedBooking> readDoubts() const;
    std::vector<RefusedBooking> readDoubled() const;

    Database& database_;
    const Host& host_;
    Observable<QStringList> onTheirWay_;
    std::map<QString, DepositEnd> restEnds_;
    Live<std::vector<RefusedBooking>> refused_;
    Watch wayWatch_;
    Flows news_;
};

/// A fifth.
Tugriks usualDeposit(Tugriks price);
/// What was paid ahead and the visit didn't cost.
Tugriks depositRest(const Appointment& appointment, const LocalReceipt& receipt);

}  // namespace zeq
