#pragma once

#include <set>

#include "app/bookings/appointment.h"
#include "app/database/database.h"

namespace zeq {

// Appointments grow with the years: they are asked for by days or by id, with what this till did and the
// server hasn't confirmed. A refused booking isn't there, unless its guest has come to this till.

/// Those of the branch that touch these days, by their start.
std::vector<Appointment> readAppointments(Database& database, const QString& branchId, QDate first,
                                          QDate last);
std::optional<Appointment> readAppointment(Database& database, const QString& id);
/// The days of these on which somebody comes; cancelled ones don't count.
std::set<QDate> readBookedDays(Database& database, const QString& branchId, QDate first, QDate last);
/// When this till noted that the guest had come; none: it didn't.
std::optional<Instant> readArrivalTime(Database& database, const QString& appointmentId);
/// The appointment that this one is to replace, while the server hasn't said whether it does; empty: none.
QString readWaitingToGo(Database& database, const QString& appointmentId);
/// Others at which the guest of this appointment is still expected, the latest first.
QStringList readOtherHours(Database& database, const QString& appointmentId);
/// Those among them that this till gave up before it booked this one, for hours that were refused.
QStringList readHoursLeftBehind(Database& database, const QString& appointmentId);
/// The latest hour of the same guest that this till knows from another desk; empty: none.
QString readKnownHour(Database& database, const QString& appointmentId);
/// Whether this till queued the booking itself, under the appointment's id.
bool isBookedHere(Database& database, const QString& appointmentId);
/// The appointment that a refused booking was to give another hour; empty: none.
QString readMovedBy(Database& database, const QString& refusedBooking);

}  // namespace zeq
