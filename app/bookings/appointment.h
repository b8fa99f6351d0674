#pragma once

#include <QDate>
#include <QStringList>
#include <span>
#include <vector>

#include "app/catalog/product_list.h"
#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/core/names.h"

namespace zeq {

enum class AppointmentState { booked, arrived, inService, done, noShow, cancelled };
template <>
std::span<const Name<AppointmentState>> namesOf<AppointmentState>();

/// The only steps that there are; none leads back.
std::vector<AppointmentState> nextBookingStatuses(AppointmentState from);
bool canMoveBookingTo(AppointmentState from, AppointmentState to);
/// Whether an appointment in this state keeps its time from others.
bool takesTime(AppointmentState state);
/// Missed or cancelled.
bool isGivenUp(AppointmentState state);

enum class DepositMethod { cash, card, transfer };
template <>
std::span<const Name<DepositMethod>> namesOf<DepositMethod>();

/// It lies in the drawer.
inline bool needsOpenDay(DepositMethod method) {
    return method == DepositMethod::cash;
}

/// One service of an appointment.
struct AppointmentService {
    /// Empty until the server has given it one.
    QString id;
    /// Empty: still to be looked up in the catalogue.
    QString name;
    QString productId;
    int minutes = 0;
    Tugriks price;
    bool operator==(const AppointmentService&) const = default;
};

/// Somebody who comes at a time to a person or a room.
struct Appointment {
    QString id;
    QString branchId;
    QString resourceId;
    QString customerName;
    QString customerPhone;
    QString note;
    std::optional<QString> customerId;
    /// The sale that paid it.
    std::optional<QString> orderId;
    Instant startsAt;
    Instant endsAt;
    AppointmentState state = AppointmentState::booked;
    Tugriks deposit;
    /// None: no deposit.
    std::optional<DepositMethod> depositMethod;
    std::vector<AppointmentService> services;
    /// They had come to this till before another one gave them up.
    bool cameHere = false;
    bool operator==(const Appointment&) const = default;

    bool overlaps(Instant from, Instant to) const { return startsAt < to && from < endsAt; }
    /// Whether its guest is here, or was, and hasn't paid.
    bool canBePaid() const;
    /// Its guest is finished and may be gone, and nobody has taken the money.
    bool isOwed() const { return state == AppointmentState::done && canBePaid(); }
    /// "Үс засах + Будах"
    QString serviceNames() const;
};

/// What is to be booked.
struct BookingRequest {
    struct Service {
        QString productId;
        int minutes = 0;
    };

    /// Empty: a new one.
    QString id;
    QString branchId;
    QString resourceId;
    QString customerName;
    QString customerPhone;
    QString note;
    std::optional<QString> customerId;
    /// Who booked it.
    std::optional<QString> staffId;
    Instant startsAt;
    std::vector<Service> services;
    Tugriks deposit;
    std::optional<DepositMethod> depositMethod;
    /// A refused booking whose deposit goes over to this one; empty: none.
    QString replaces;
    /// An appointment that is given up for this one as soon as this one stands, with its deposit; empty:
    /// none.
    QString moves;
    /// One that its guest missed: the deposit that stayed counts for this one; empty: none.
    QString follows;

    Instant endsAt() const;
    /// A new one, which ends like that of the hour whose deposit goes over: any till finds the guest's hours
    /// by that.
    void takeId();
};

/// What the ids of all hours have in common that were given for one deposit.
QString visitKeyOf(const QString& appointmentId);

Appointment appointmentFromRequest(const BookingRequest& request);
/// What the server learns of it.
Json appointmentBookPayload(const BookingRequest& request);
/// None: it isn't such a payload. Services that can't be read are left out.
std::optional<Appointment> appointmentFromBookPayload(const Json& payload);

/// Gives services without a name theirs, and their price; "—" for what the catalogue lacks.
void fillInServices(std::vector<Appointment>& appointments, const ProductList& products);

/// Those that touch the day, by their start.
std::vector<Appointment> bookingsOnDay(const std::vector<Appointment>& appointments, QDate day);

}  // namespace zeq
