/*
 * Shows appointments as this till sees them: the rows mirrored from the server, with the till's
 * own outbox operations played over them in memory. Rows become appointments, services are
 * attached, refused operations are played where this till's word still counts, then those waiting
 * for replay, and the result is sorted by start. The readers for a span of days, for one
 * appointment and for booked days share this path. The smaller queries after them find hours that
 * belong together, by the group of an operation or by the common end of their ids.
 */
#include "app/bookings/appointment_list.h"

#include <algorithm>

#include "app/bookings/visit.h"
#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/bookings.h"

namespace zeq {

namespace {

// What lasts longer than a day isn't found on its last one.
constexpr auto longest = 24h;

/// Whoever has paid has come: the server may hear of the sale before the steps that led to it.
AppointmentState stateOf(const MirrorAppointmentRow& row) {
    // A state text that can't be read counts as booked. A row with a sale becomes done only if its
    // state still takes time, so a cancelled one isn't turned round by its sale.
    const auto state = fromWire<AppointmentState>(row.state).value_or(AppointmentState::booked);
    return row.orderId && takesTime(state) ? AppointmentState::done : state;
}

Appointment appointmentFromRow(const MirrorAppointmentRow& row) {
    // A missing exponent counts as 0, and a missing or unknown method becomes none. The services
    // are added later from their own rows.
    return {.id = row.id,
            .branchId = row.branchId,
            .resourceId = row.resourceId,
            .customerName = row.customerName,
            .customerPhone = row.customerPhone,
            .note = row.note,
            .customerId = row.customerId,
            .orderId = row.orderId,
            .startsAt = row.startsAt,
            .endsAt = row.endsAt,
            .state = stateOf(row),
            .deposit = wholeTugriks(moneyFrom(row.depositAmount, row.depositExponent.value_or(0))),
            .depositMethod = fromWire<DepositMethod>(row.depositMethod.value_or(QString()))};
}

/// Appointments with their place by id, and the operations that change them.
class Overlaid {
  public:
    using Wanted = std::function<bool(const Appointment&)>;

    // The rows were already chosen by the query; `wanted` decides just about bookings that come
    // from the outbox.
    Overlaid(const std::vector<MirrorAppointmentRow>& rows, Wanted wanted) : wanted_(std::move(wanted)) {
        appointments_.reserve(rows.size());
        for (const MirrorAppointmentRow& row : rows)
            add(appointmentFromRow(row));
    }

    // Has to run before `replayed`, which gives the list away. Services keep the order of the
    // rows, hence the sorting in the queries, and those of an unknown appointment are skipped.
    void addServices(const std::vector<MirrorAppointmentServiceRow>& rows) {
        for (const MirrorAppointmentServiceRow& row : rows) {
            Appointment* appointment = find(row.appointmentId);
            if (!appointment) continue;
            appointment->services.push_back({row.id, row.name, row.productId.value_or(QString()),
                                             int(row.durationMinutes),
                                             wholeTugriks(moneyFrom(row.priceAmount, row.priceExponent))});
        }
    }

    /// `from`: when the first of them begins.
    std::vector<Appointment> replayed(Database& database, Instant from) {
        static const QStringList types{u"appointment.book"_s, u"order.create"_s, u"appointment.state"_s};
        // Somebody may be given up a week ahead.
        playRefused(database, from - 7 * 24h);
        // A step that isn't accepted yet is first offered to `comesBack`, which may lift a
        // given-up state; if it did, the step has had its effect and isn't played again. An
        // accepted one goes straight to `play` and its rules.
        for (const ReplayedOperation& operation : operationsToReplay(database, types)) {
            const bool isStep = operation.type == u"appointment.state";
            if (!isStep || operation.accepted || !comesBack(operation)) play(operation);
        }
        // Equal starts keep their order. From here on `places_` no longer fits the list, which is
        // then moved out, so this can be called once for an object.
        std::ranges::stable_sort(appointments_, {}, &Appointment::startsAt);
        return std::move(appointments_);
    }

  private:
    void add(Appointment appointment) {
        // Keeps the index and not a pointer, as the list may move in memory when it grows. It is
        // read before the appointment is added: the first gets 0.
        places_.insert(appointment.id, appointments_.size());
        appointments_.push_back(std::move(appointment));
    }
    // The pointer holds until the next `add`.
    Appointment* find(const QString& id) {
        const auto place = places_.constFind(id);
        return place == places_.cend() ? nullptr : &appointments_[*place];
    }

    // A missing or unreadable text becomes empty.
    static QString textIn(const ReplayedOperation& operation, const char* key = "id") {
        return Fields(operation.payload, {}, Fields::lenient).optionalText(key).value_or(QString());
    }

    // Whoever has come to this till is served and pays here, though the server gave their hour to somebody
    // else, and so does whoever was given up stay that. It will never know of them.
    void playRefused(Database& database, Instant since) {
        auto steps = refusedOperations(database, {u"appointment.state"_s}, since);
        // Whose new hour was refused keeps the old one.
        std::erase_if(steps, [&](const ReplayedOperation& step) {
            // A blocked step in the group of another appointment fell with that booking: if hour A
            // was to be cancelled in the group of B, and B was refused, A must stay as it is. A
            // step without a group doesn't match, because SQL's `<>` gives NULL there, and so it
            // is kept.
            return database
                .value<qint64>(
                    "SELECT 1 FROM outbox_records WHERE operation_id = ? AND state = 'blocked' "
                    "AND group_id <> ?",
                    step.id, textIn(step))
                .has_value();
        });
        // `moved` holds the ids for which a refused step is left, `refused` the bookings that are
        // brought back because of it.
        std::set<QString> moved, refused;
        for (const ReplayedOperation& step : steps)
            moved.insert(textIn(step));
        for (const ReplayedOperation& booking : refusedOperations(database, {u"appointment.book"_s})) {
            const QString id = textIn(booking);
            // A refused booking without any step of this till stays out, and so does one that is
            // already in the list, from a server row.
            if (!moved.contains(id) || find(id)) continue;
            refused.insert(id);
            play(booking);
        }
        // Runs after the bookings, since a step needs its appointment in the list. For a booking
        // that was brought back there is no server state to respect, so its steps are simply
        // played; the others must pass `keepHere`.
        for (const ReplayedOperation& step : steps)
            refused.contains(textIn(step)) ? play(step) : keepHere(step);
        for (const QString& id : refused) {
            if (Appointment* known = find(id)) known->orderId = readPayingSale(database, id);
        }
    }

    // Another till took somebody for missing, or cancelled them, who had come to this one.
    bool comesBack(const ReplayedOperation& step) {
        Appointment* known = find(textIn(step));
        const bool comes = textIn(step, "state") == wireText(AppointmentState::arrived);
        if (!known || !comes || !isGivenUp(known->state)) return false;
        // Set directly, because the ordinary steps don't lead out of a given-up state. The id is
        // remembered so that `keepHere` also plays the steps after it: with a missed guest in the
        // row and refused steps to arrived and in service, the first lands here and the second
        // passes through `here_`.
        known->state = AppointmentState::arrived;
        here_.insert(known->id);
        return true;
    }

    // As long as somebody is still expected, the next pull will tell who was faster: until then this till's
    // steps stand.
    void keepHere(const ReplayedOperation& step) {
        const Appointment* known = find(textIn(step));
        if (!known || comesBack(step)) return;
        // Must be noted before the step is played, which changes the state: from booked, a refused
        // arrival and the service after it then both count. If the server's row is already further
        // on, neither is played.
        if (known->state == AppointmentState::booked) here_.insert(known->id);
        if (here_.contains(known->id)) play(step);
    }

    void play(const ReplayedOperation& operation) {
        if (operation.type == u"appointment.book") {
            // A payload that can't be read gives nothing and is skipped, as is a booking outside
            // what was asked for.
            auto booked = appointmentFromBookPayload(operation.payload);
            // What the server has is newer.
            if (booked && wanted_(*booked) && !find(booked->id)) add(std::move(*booked));
            return;
        }
        const Fields fields(operation.payload, {}, Fields::lenient);
        const bool isSale = operation.type == u"order.create";
        // A sale names its appointment under another key than the other operations do.
        Appointment* known = find(textIn(operation, isSale ? "appointment_id" : "id"));
        if (!known) return;
        if (isSale) {
            // The first sale known stays. It changes no state by itself; the steps queued with it
            // do that.
            if (!known->orderId) known->orderId = operation.id;
            return;
        }
        const auto state = fromWire<AppointmentState>(fields.optionalText("state").value_or(QString()));
        // A step that the present state doesn't allow is dropped, so that an old operation can't
        // turn back what the server already has.
        if (state && canMoveBookingTo(known->state, *state)) known->state = *state;
    }

    Wanted wanted_;
    std::vector<Appointment> appointments_;
    QHash<QString, size_t> places_;
    // Appointments for which this till's refused steps count.
    std::set<QString> here_;
};

// Used by two queries, which must bind the branch, the earliest start, the end of the span and its
// beginning in this order. For a span from Tuesday 0:00 the earliest start is Monday 0:00, so an
// hour from Monday 23:00 to Tuesday 1:00 is found, while one that ends at Tuesday 0:00 isn't.
const QByteArray inTime = "branch_id = ? AND starts_at >= ? AND starts_at < ? AND ends_at > ?";

Overlaid overlaidIn(Database& database, const QString& branchId, Instant from, Instant to) {
    // Bookings from the outbox are tested for the same branch and span as the rows. The lambda
    // copies what it needs, because the result outlives the parameters.
    return Overlaid(
        database.all<MirrorAppointmentRow>("WHERE " + inTime, branchId, from - longest, to, from),
        [=](const Appointment& each) { return each.branchId == branchId && each.overlaps(from, to); });
}

/// The last that this till noted of the guest was that they had come.
bool isStillHere(Database& database, const QString& appointmentId) {
    // The CASE keeps the id from being read out of a payload that isn't valid JSON, which would
    // make the whole query fail; the order of conditions joined by AND isn't guaranteed. Only
    // steps of this till's registration count.
    const auto last = database.value<QString>(
        "SELECT payload ->> '$.state' FROM outbox_records WHERE operation_type = 'appointment.state' "
        "AND CASE WHEN json_valid(payload) THEN payload ->> '$.id' END = ? AND registration = ? "
        "ORDER BY seq DESC LIMIT 1",
        appointmentId, readRegistrationId(database));
    return last == wireText(AppointmentState::arrived) || last == wireText(AppointmentState::inService);
}

/// This till has given it up for another hour, which the server refused.
bool wasToGo(Database& database, const QString& appointmentId) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE operation_type = 'appointment.state' AND CASE WHEN "
            "json_valid(payload) THEN payload ->> '$.id' END = ?1 AND state = 'blocked' AND group_id <> ?1",
            appointmentId)
        .has_value();
}

std::vector<Appointment> withThoseWhoCame(Database& database, std::vector<Appointment> appointments) {
    for (Appointment& each : appointments) {
        // Others are left alone, which spares them the queries below. For a given-up one the sale
        // is looked up first: `cameHere` is set only if there is none.
        if (!isGivenUp(each.state) || each.orderId) continue;
        // The server needn't say that somebody has paid who never came.
        each.orderId = readPayingSale(database, each.id);
        each.cameHere = !each.orderId && isStillHere(database, each.id);
    }
    return appointments;
}

}  // namespace

std::vector<Appointment> readAppointments(Database& database, const QString& branchId, QDate first,
                                          QDate last) {
    // The last day is included: the same day as `first` and `last` gives a span of one day, up to
    // the start of the next.
    const Instant from = startOfDay(first), to = startOfDay(last.addDays(1));
    Overlaid appointments = overlaidIn(database, branchId, from, to);
    appointments.addServices(database.all<MirrorAppointmentServiceRow>(
        "WHERE appointment_id IN (SELECT id FROM mirror_appointments WHERE " + inTime + ") ORDER BY sort",
        branchId, from - longest, to, from));
    return withThoseWhoCame(database, appointments.replayed(database, from));
}

std::optional<Appointment> readAppointment(Database& database, const QString& id) {
    const auto rows = database.all<MirrorAppointmentRow>("WHERE id = ?", id);
    Overlaid appointments(rows, [&](const Appointment& each) { return each.id == id; });
    appointments.addServices(
        database.all<MirrorAppointmentServiceRow>("WHERE appointment_id = ? ORDER BY sort", id));
    // `replayed` goes back 7 days from here for refused steps. Without a row the start isn't
    // known, so the 7 days added cancel out to `Instant()`, and no later step is cut off.
    const Instant from = rows.empty() ? Instant() + 7 * 24h : rows.front().startsAt;
    const auto found = withThoseWhoCame(database, appointments.replayed(database, from));
    return found.empty() ? std::nullopt : std::optional(found.front());
}

std::set<QDate> readBookedDays(Database& database, const QString& branchId, QDate first, QDate last) {
    std::set<QDate> days;
    const Instant from = startOfDay(first), to = startOfDay(last.addDays(1));
    for (const Appointment& each : overlaidIn(database, branchId, from, to).replayed(database, from)) {
        // Missed appointments count, cancelled ones don't. The day is that of the start, so an
        // hour that runs into the first day can add the day before it.
        if (each.state != AppointmentState::cancelled) days.insert(businessDay(each.startsAt));
    }
    return days;
}

std::optional<Instant> readArrivalTime(Database& database, const QString& appointmentId) {
    // The latest arrival noted by this till that the server hasn't rejected; one that is merely
    // blocked still counts.
    return database.value<Instant>(
        "SELECT occurred_at FROM outbox_records WHERE operation_type = 'appointment.state' "
        "AND CASE WHEN json_valid(payload) THEN payload ->> '$.id' END = ? "
        "AND payload ->> '$.state' = 'arrived' AND registration = ? AND state <> 'rejected' "
        "ORDER BY seq DESC LIMIT 1",
        appointmentId, readRegistrationId(database));
}

// Finds the old hour whose cancellation waits in the group of this booking, and gives its id, or
// an empty one. `move` calls it again with the result to follow a chain.
QString readWaitingToGo(Database& database, const QString& appointmentId) {
    return database
        .value<QString>(
            "SELECT payload ->> '$.id' FROM outbox_records WHERE registration = ?1 AND state = 'pending' AND "
            "operation_type = 'appointment.state' AND group_id = ?2 AND payload ->> '$.id' <> ?2",
            readRegistrationId(database), appointmentId)
        .value_or(QString());
}

QStringList readOtherHours(Database& database, const QString& appointmentId) {
    QStringList hours;
    // `substr` counts from 1, so the first 24 characters are passed over and the rest is compared
    // with the key of the visit.
    Rows known = database.query(
        "SELECT id FROM mirror_appointments WHERE substr(id, 25) = ? AND id <> ? AND state = 'booked' "
        "ORDER BY id DESC",
        visitKeyOf(appointmentId), appointmentId);
    while (known.next())
        hours << known.get<QString>(0);
    // The mirror may still say booked where a queued step has changed that, so each hour is read
    // again with the outbox played over it.
    hours.removeIf([&](const QString& id) {
        const auto hour = readAppointment(database, id);
        return !hour || hour->state != AppointmentState::booked;
    });
    return hours;
}

QStringList readHoursLeftBehind(Database& database, const QString& appointmentId) {
    if (!isBookedHere(database, appointmentId)) return {};
    QStringList hours = readOtherHours(database, appointmentId);
    // Keeps earlier hours alone, by comparing ids as text, and of these the ones that this till
    // had given up for a booking that was refused.
    hours.removeIf([&](const QString& id) { return id > appointmentId || !wasToGo(database, id); });
    return hours;
}

// The greatest id of the visit that has no operation here, so one that another till booked. MAX
// over no rows gives NULL, which ends as an empty text.
QString readKnownHour(Database& database, const QString& appointmentId) {
    return database
        .value<QString>(
            "SELECT MAX(id) FROM mirror_appointments AS hour WHERE substr(id, 25) = ? AND NOT EXISTS (SELECT "
            "1 FROM outbox_records WHERE operation_id = hour.id)",
            visitKeyOf(appointmentId))
        .value_or(QString());
}

// The counterpart of `readWaitingToGo` once the booking was refused: the same group, but with
// steps that were rejected or blocked instead of pending.
QString readMovedBy(Database& database, const QString& refusedBooking) {
    return database
        .value<QString>(
            "SELECT payload ->> '$.id' FROM outbox_records WHERE registration = ?1 "
            "AND state IN ('rejected', 'blocked') AND group_id = ?2 "
            "AND operation_type = 'appointment.state' AND payload ->> '$.id' <> ?2",
            readRegistrationId(database), refusedBooking)
        .value_or(QString());
}

bool isBookedHere(Database& database, const QString& appointmentId) {
    // Works because a booking's operation carries the id of its appointment.
    return database.value<qint64>("SELECT 1 FROM outbox_records WHERE operation_id = ?", appointmentId)
        .has_value();
}

}  // namespace zeq
