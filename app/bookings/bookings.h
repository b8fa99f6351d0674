#pragma once

#include "app/bookings/booking_resource.h"
#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// The people and rooms of this till's branch that take appointments, inactive ones too.
struct BookingResourcesQuery : HostQuery<const Live<std::vector<BookingResource>>&> {};

/// Makes a member of staff a column of the day, or takes the column away.
struct SetStaffBookableChange : HostChange<std::optional<Refusal>> {
    QString staffId;
    QString name;
    /// As it was before this change: a column that was named otherwise by hand keeps its name.
    QString formerName;
    bool bookable = false;
    QString color;
    QStringList serviceIds;
};

/// Whether a sale has paid the appointment's visit, here or at another till.
struct VisitPaidQuery : HostQuery<bool> {
    QString appointmentId;
};

/// Guests who came on that day or since, and haven't paid: their names.
struct UnpaidVisitsQuery : HostQuery<QStringList> {
    QDate since;
};

/// What a visit didn't cost of what was paid ahead: it goes back to the guest.
struct DepositRest {
    QString customerName;
    Tugriks amount;
};
/// Of a sale of any kind.
struct DepositRestQuery : HostQuery<DepositRest> {
    LocalReceipt sale;
};

/// The sale of an appointment's visit is being kept: written with it, so that nobody is served or paid twice.
struct FinishPaidVisitChange : HostChange<> {
    LocalReceipt receipt;
};

}  // namespace zeq
