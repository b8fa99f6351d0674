#pragma once

#include <map>

#include "app/bookings/appointment.h"
#include "app/bookings/bookings.h"
#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/database/database.h"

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

/// What becomes of the deposit of somebody who doesn't come. `givenBack`: from the drawer; `sentBack`: the
/// way it came, by card or transfer, which leaves the drawer alone.
enum class DepositEnd { givenBack, sentBack, kept };
template <>
std::span<const Name<DepositEnd>> namesOf<DepositEnd>();
/// Those that there are for it; none: nothing was paid ahead.
std::vector<DepositEnd> depositEnds(const Appointment& appointment);
/// "5 000 ₮ картаар буцаана"
QString depositEndText(const Appointment& appointment, DepositEnd end);

/// A fifth.
Tugriks usualDeposit(Tugriks price);

/// What guests of this till have paid ahead: taken, counted and given back, as the drawer has written it
/// down. Nothing has changed after a refusal.
class Deposits {
  public:
    using Result = std::optional<Refusal>;

    Deposits(Database& database, const Host& host) : database_(database), host_(host) {}

    Result take(const BookingRequest& request);
    /// What stayed of a missed hour counts for this one.
    void takeAlong(const Appointment& missed, const QString& bookingId);
    /// The booking was refused while its guest waited.
    void forget(const QString& bookingId);
    /// Of somebody who doesn't come.
    Result end(const Appointment& appointment, DepositEnd end);

    /// Whether the deposit of somebody who was given up has stayed, and may count for another hour.
    bool hasLeft(const Appointment& appointment) const;
    /// Whether this till kept it. Otherwise another one may have given it back.
    bool hasKept(const Appointment& appointment) const;
    /// Before the deposit is counted or given back.
    DepositDoubt doubtOf(const Appointment& appointment) const;
    /// Somebody has found out: the guest has paid the deposit a second time, or needn't or won't.
    Result endDoubt(const Appointment& appointment, bool isPaidAgain);

    /// How what the visit leaves of its deposit goes back; nobody said: from the drawer.
    void setRestEnd(const QString& appointmentId, DepositEnd end);
    /// In the commit of the sale that paid the visit.
    void giveRest(const Appointment& appointment, const LocalReceipt& receipt);
    /// How it went, which the drawer has written down: the power may have failed since.
    DepositRest rest(const LocalReceipt& receipt) const;

  private:
    bool isGivenUpAtServer(const QString& appointmentId) const;

    Database& database_;
    const Host& host_;
    std::map<QString, DepositEnd> restEnds_;
};

}  // namespace zeq
