#pragma once

#include "app/bookings/deposits.h"

namespace zeq {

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

/// Bookings of guests who are still expected: who has come is served and pays, and who was given up is
/// settled, whatever became of the booking. Behind them the deposits that went twice: the till whose step
/// was refused asks, and no other one. `onTheirWay`: whose guests hear of it as it comes.
std::vector<RefusedBooking> readRefusedBookings(Database& database, const Deposits& deposits,
                                                const QStringList& onTheirWay);
/// With all hours that its guest was to have: nobody is told of any of them.
void putWholeAside(Database& database, const RefusedBooking& booking);

}  // namespace zeq
