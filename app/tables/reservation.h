#pragma once

#include <vector>

#include "app/core/clock.h"
#include "app/core/names.h"
#include "app/database/database.h"
#include "app/server/record_bodies.h"

namespace zeq {

/// Only a booked one can still change.
enum class ReservationStatus { booked, seated, cancelled, noShow };
template <>
std::span<const Name<ReservationStatus>> namesOf<ReservationStatus>();

/// How long a table is kept for its guests.
inline constexpr milliseconds reservationHold = 2h;

/// A table that guests asked for ahead of time.
struct Reservation {
    /// Empty: not booked yet.
    QString id;
    QString tableId;
    QString guestName;
    QString phone;
    QString note;
    Instant startsAt;
    int partySize = 2;
    ReservationStatus status = ReservationStatus::booked;
    bool operator==(const Reservation&) const = default;

    bool isBooked() const { return status == ReservationStatus::booked; }
    /// Its guests may still come.
    bool isStillKept(Instant now) const { return isBooked() && now < startsAt + reservationHold; }
};

/// Those of the last week and all to come, by their start, with what this till did and the server hasn't
/// confirmed.
std::vector<Reservation> readReservations(Database& database);
/// False: the server refused the booking, and it never was.
bool isKnownReservation(Database& database, const QString& id);

// Each queues one operation in the caller's transaction.
/// The payload that would book it as the server has it.
std::optional<RecordBody> storedReservation(Database& database, const QString& id);
/// Gives the operation's id. A change of what the server has goes once a pull has brought what others
/// changed.
QString bookReservation(Database& database, const Reservation& reservation);
void seatReservation(Database& database, const QString& id, Instant at = now());
/// `noShow` or `cancelled`.
void endReservation(Database& database, const QString& id, ReservationStatus status);

}  // namespace zeq
