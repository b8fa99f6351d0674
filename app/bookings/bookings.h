#pragma once

#include "app/bookings/booking_resource.h"
#include "app/checkout/local_receipt.h"
#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// The people and rooms of this till's branch that take appointments, inactive ones too.
struct BookingResourcesQuery : HostQuery<const Live<std::vector<BookingResource>>&> {};

/// Guests who came on that day or since, and haven't paid: their names.
struct UnpaidVisitsQuery : HostQuery<QStringList> {
    QDate since;
};

/// What a visit didn't cost of what was paid ahead: it goes back to the guest.
struct DepositRest {
    QString customerName;
    Tugriks amount;
    /// "5 000 ₮ картаар буцаана"; empty: it leaves the drawer.
    QString sent = {};
};
/// Of a sale of any kind.
struct DepositRestQuery : HostQuery<DepositRest> {
    LocalReceipt sale;
};

}  // namespace zeq
