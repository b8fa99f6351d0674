/*
 * Reads and changes reservations without writing to their mirrored rows. Reading starts from those
 * rows and replays the outbox's operations over them, either all that operationsToReplay gives or
 * just the accepted ones. Changing queues an operation, which the next reading then lays over the
 * rows. A new booking goes by its operation's id until an answer names the reservation, and both
 * replay and lookup depend on that.
 */
#include "app/tables/reservation.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/dining_tables.h"
#include "app/server/server_write.h"

namespace zeq {

template <>
std::span<const Name<ReservationStatus>> namesOf<ReservationStatus>() {
    using enum ReservationStatus;
    static constexpr Name<ReservationStatus> names[] = {{booked, u"booked", u"Захиалсан"},
                                                        {seated, u"seated", u"Суусан"},
                                                        {cancelled, u"cancelled", u"Цуцалсан"},
                                                        {noShow, u"no_show", u"Ирээгүй"}};
    return names;
}

namespace {

/// Who was seated days ago may still sit there; older ones are history, which grows for ever.
constexpr auto longestMatter = 7 * 24h;

// A state that can't be read counts as booked.
Reservation reservationFromRow(const MirrorTableReservationRow& row) {
    return {row.id,
            row.tableId,
            row.guestName,
            row.phone,
            row.note,
            row.startsAt,
            int(row.partySize),
            fromWire<ReservationStatus>(row.state).value_or(ReservationStatus::booked)};
}

// Plays operations, in the order they are given, into a list that the caller owns and that must
// outlive this.
class Replay {
  public:
    explicit Replay(std::vector<Reservation>& reservations) : reservations_(reservations) {}

    // An operation on a reservation that isn't in the list does nothing, unless it is a booking.
    // What is neither a booking nor a seating is taken for an end, so a further type in replayed()
    // needs its own branch here.
    void play(const ReplayedOperation& operation) {
        const Fields fields(operation.payload, operation.type, Fields::lenient);
        if (operation.type == u"reservation.book"_s) return book(operation, fields);
        Reservation* known = find(fields.optionalText("reservation_id").value_or(QString()));
        if (!known) return;
        if (operation.type == u"reservation.seat"_s)
            known->status = ReservationStatus::seated;
        else
            known->status = fields.optionalText("ending") == u"no_show"_s ? ReservationStatus::noShow
                                                                          : ReservationStatus::cancelled;
    }

  private:
    Reservation* find(const QString& id) {
        const auto found = std::ranges::find(reservations_, id, &Reservation::id);
        return found == reservations_.end() ? nullptr : &*found;
    }

    // Adds a reservation or overwrites a known one. Without a table or a readable start it does
    // nothing.
    void book(const ReplayedOperation& operation, const Fields& fields) {
        const auto tableId = fields.optionalText("table_id");
        const auto startsAt = fields.optionalTime("starts_at");
        if (!tableId || !startsAt) return;
        // The answer's id comes first, then the one that a change carries. A new booking without
        // an answer has neither and takes its operation's id, the same that isKnownReservation
        // looks for.
        QString id = textAt(operation.response.value_or(Json()), "reservation_id");
        if (id.isEmpty()) id = fields.optionalText("reservation_id").value_or(operation.id);
        Reservation* known = find(id);
        // One that was seated or ended stays so: the assignment below would set it back to booked.
        if (known && !known->isBooked()) return;
        if (!known) known = &reservations_.emplace_back();
        *known = {.id = id,
                  .tableId = *tableId,
                  .guestName = fields.optionalText("guest_name").value_or(QString()),
                  .phone = fields.optionalText("phone").value_or(QString()),
                  .note = fields.optionalText("note").value_or(QString()),
                  .startsAt = *startsAt,
                  .partySize = int(fields.optionalInteger("party_size").value_or(1))};
    }

    std::vector<Reservation>& reservations_;
};

/// `areAll`: with what the server hasn't taken yet.
std::vector<Reservation> replayed(Database& database, bool areAll) {
    std::vector<Reservation> reservations;
    // Rows that started over a week ago are left out, so a seating or an end of such a reservation
    // finds nothing to change.
    for (const auto& row :
         database.all<MirrorTableReservationRow>("WHERE starts_at >= ?", now() - longestMatter)) {
        reservations.push_back(reservationFromRow(row));
    }
    static const QStringList types{u"reservation.book"_s, u"reservation.seat"_s, u"reservation.end"_s};
    Replay replay(reservations);
    for (const ReplayedOperation& operation : operationsToReplay(database, types))
        if (areAll || operation.accepted) replay.play(operation);
    return reservations;
}

}  // namespace

std::vector<Reservation> readReservations(Database& database) {
    std::vector<Reservation> reservations = replayed(database, true);
    // Replay appends new bookings at the end, whatever their start.
    std::ranges::stable_sort(reservations, {}, &Reservation::startsAt);
    return reservations;
}

// A missing reservation_id is what marks a booking as new. The status isn't part of the payload.
static Json payloadOf(const Reservation& reservation) {
    Json payload = Json::object();
    if (!reservation.id.isEmpty()) payload["reservation_id"] = reservation.id;
    payload["table_id"] = reservation.tableId;
    payload["guest_name"] = reservation.guestName;
    payload["phone"] = reservation.phone;
    payload["party_size"] = reservation.partySize;
    payload["note"] = reservation.note;
    payload["starts_at"] = isoText(reservation.startsAt);
    return payload;
}

// Plays accepted operations only, so what still waits here doesn't count as the server's. None:
// the server hasn't confirmed such a reservation.
std::optional<RecordBody> storedReservation(Database& database, const QString& id) {
    const auto known = replayed(database, false);
    const auto found = std::ranges::find(known, id, &Reservation::id);
    return found == known.end() ? std::nullopt : std::optional(RecordBody{payloadOf(*found)});
}

// Looks among the mirrored rows of any age first, then through this registration's bookings. An
// answer that names the id settles it. Otherwise the new booking with that operation id decides by
// its state: pending, accepted or duplicate means known, any other state not.
bool isKnownReservation(Database& database, const QString& id) {
    if (database.find<MirrorTableReservationRow>(id)) return true;
    Rows rows = database.query(
        "SELECT operation_id, state, payload, response FROM outbox_records "
        "WHERE operation_type = 'reservation.book' AND +registration = ? ORDER BY seq",
        readRegistrationId(database));
    while (rows.next()) {
        if (textAt(storedJson(rows.get<std::optional<QString>>(3)), "reservation_id") == id) return true;
        // A change of an existing reservation carries its id and proves nothing about whether that
        // was ever booked.
        const bool isNew = textAt(storedJson(rows.get<QString>(2)), "reservation_id").isEmpty();
        if (!isNew || rows.get<QString>(0) != id) continue;
        const auto state = rows.get<QString>(1);
        return state == u"pending"_s || state == u"accepted"_s || state == u"duplicate"_s;
    }
    return false;
}

QString bookReservation(Database& database, const Reservation& reservation) {
    const Instant at = now();
    // Made before queueing, since a new reservation is filed under this id as well.
    const QString operationId = newUuidV7(at);
    const Json payload = payloadOf(reservation);
    // As the person saw it, with what waits here: a change that is refused must not come back with the next
    // one.
    const auto shown = readReservations(database);
    // Read before the operation is queued; afterwards the list would already hold the new values
    // and there would be no difference to lay over.
    const auto before = std::ranges::find(shown, reservation.id, &Reservation::id);
    const bool isStored = storedReservation(database, reservation.id).has_value();
    // The operation and what is laid over it are stored together or not at all.
    return database.transaction([&] {
        enqueueOutboxOperation(database,
                               {u"reservation.book"_s, at, payload,
                                reservation.id.isEmpty() ? operationId : reservation.id, operationId});
        // Only a change of what the server has is laid over its newest state. A booking that still
        // waits is simply queued again, whole.
        if (isStored && before != shown.end())
            layOverNewest(database, operationId, payloadOf(*before), payload);
        return operationId;
    });
}

// The time is the caller's, so that a seating and the opening of its table can carry the same one.
void seatReservation(Database& database, const QString& id, Instant at) {
    enqueueOutboxOperation(database, {u"reservation.seat"_s, at, Json{{"reservation_id", id}}, id});
}

// Every status but `noShow` is sent as cancelled.
void endReservation(Database& database, const QString& id, ReservationStatus status) {
    const bool isNoShow = status == ReservationStatus::noShow;
    enqueueOutboxOperation(
        database, {u"reservation.end"_s, now(),
                   Json{{"reservation_id", id}, {"ending", isNoShow ? "no_show" : "cancelled"}}, id});
}

}  // namespace zeq
