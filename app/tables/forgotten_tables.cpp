#include <algorithm>

#include "app/core/text.h"
#include "app/database/rows/sync.h"
#include "app/sync/refusals.h"
#include "app/tables/open_tables.h"
#include "app/tables/reservation.h"

namespace zeq {

namespace {

/// Whether this till has given the table free since its guests came.
bool wasReleased(Database& database, const QString& tableId, Instant since) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE resolved_at >= ? AND operation_type = 'table.release' "
            "AND payload ->> '$.table_id' = ? AND occurred_at >= ? LIMIT 1",
            since, tableId, since)
        .has_value();
}

/// A table that somebody else held may be free now, whoever came after somebody had ended their booking sits
/// there without one, and the guests of a waiter who has left the business have another one. Any other
/// refusal would only come again.
bool mayClaimAgain(const OutboxRecordRow& last) {
    if (last.reasonCode == u"reservations.ended") return true;
    const bool wasTaken = last.state == u"accepted" || last.state == u"duplicate";
    const bool mayHold = wasTaken || last.reasonCode == u"tables.held_elsewhere" ||
                         last.reasonCode == u"sync.actor_unknown" ||
                         last.reasonCode == u"sync.actor_inactive";
    return mayHold && now() - *last.resolvedAt >= 1min;
}

std::optional<int> guestsOf(const OutboxRecordRow& claim) {
    const Json payload = storedJson(claim.payload);
    const auto guests = Fields(payload, {}, Fields::lenient).optionalInteger("guests");
    return guests ? std::optional(int(*guests)) : std::nullopt;
}

/// Guests for whom this till wanted a table.
struct Seated {
    QString tableId;
    std::optional<int> guests;
    /// Empty: they hadn't reserved it.
    QString reservationId = {};
    /// Their booking still waits for them.
    bool isExpected = false;
};

Seated seatedBy(Database& database, const OutboxRecordRow& record) {
    const Json payload = storedJson(record.payload);
    const Fields fields(payload, {}, Fields::lenient);
    if (record.operationType == u"table.claim")
        return {fields.optionalText("table_id").value_or(QString()), guestsOf(record)};
    const QString id = fields.optionalText("reservation_id").value_or(QString());
    const auto reservations = readReservations(database);
    const auto booked = std::ranges::find(reservations, id, &Reservation::id);
    const bool isExpected = booked != reservations.end() && booked->isBooked();
    // They sit where the host took them, wherever a colleague has moved the booking meanwhile: she counted
    // them there in the same moment.
    const auto counted = database.first<OutboxRecordRow>(
        "WHERE seq = ? AND operation_type = 'table.update' AND occurred_at = ?", record.seq + 1,
        record.occurredAt);
    if (counted) {
        const Json update = storedJson(counted->payload);
        const auto tableId = Fields(update, {}, Fields::lenient).optionalText("table_id");
        return {tableId.value_or(QString()), guestsOf(*counted), id, isExpected};
    }
    if (!isExpected) return {};
    return {booked->tableId, booked->partySize, id, true};
}

/// By which this till seated the guests of a booking.
std::optional<OutboxRecordRow> seatingOf(Database& database, const QString& reservationId, Instant since) {
    return database.first<OutboxRecordRow>(
        "WHERE resolved_at >= ? AND operation_type = 'reservation.seat' AND state IN ('accepted', "
        "'duplicate') "
        "AND payload ->> '$.reservation_id' = ? ORDER BY +seq DESC",
        since, reservationId);
}

/// The last time that this till wanted the table, for whomever it was.
std::optional<OutboxRecordRow> lastClaim(Database& database, const QString& tableId, Instant since) {
    for (auto& record : database.all<OutboxRecordRow>(
             "WHERE resolved_at >= ? AND (operation_type = 'table.claim' AND payload ->> '$.table_id' = ? "
             "OR operation_type = 'reservation.seat') ORDER BY +seq DESC",
             since, tableId)) {
        if (seatedBy(database, record).tableId == tableId) return std::move(record);
    }
    return {};
}

/// Whether the server had refused the table to these guests before.
bool wasTriedBefore(Database& database, const OutboxRecordRow& claim) {
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE resolved_at >= ? AND operation_type = ? "
            "AND occurred_at = ? AND reason_code = ? AND seq < ? LIMIT 1",
            claim.occurredAt, claim.operationType, claim.occurredAt, claim.reasonCode, claim.seq)
        .has_value();
}

}  // namespace

void OpenTables::claimUnheld() {
    // A copy: each claim changes the state.
    const TablesState state = *state_;
    for (const auto& [id, entry] : state.orders) {
        if (state.occupancyOf(id) || !activeTable(id)) continue;
        // Whoever still looks at it is asked before they pay again.
        if (const auto paid = paidElsewhere(id); paid && (paid->rest.lines.empty() || isCurrent(id)))
            continue;
        const auto last = lastClaim(database_, id, entry->openedAt);
        if (last && !mayClaimAgain(*last)) continue;
        const Seated seated = last ? seatedBy(database_, *last) : Seated();
        seatAgain(entry->openedAt, id, seated.guests, seated.isExpected ? seated.reservationId : QString());
        orders_.keep(id, *entry);
    }
}

void OpenTables::followSeated() {
    const TablesState state = *state_;
    for (const auto& [id, occupancy] : state.occupancies) {
        if (!occupancy.reservationId || occupancy.pending || !state.isHeldHere(id) || state.orderOf(id))
            continue;
        if (current_.value() && current_->value().id == id) continue;
        const auto seating = seatingOf(database_, *occupancy.reservationId, occupancy.openedAt);
        const Seated seated = seating ? seatedBy(database_, *seating) : Seated();
        if (seated.tableId.isEmpty() || seated.tableId == id) continue;
        const bool haveLeft = wasReleased(database_, seated.tableId, seating->occurredAt);
        database_.transaction([&] {
            giveFree(id, ReleaseReason::moved);
            if (haveLeft || state.occupancyOf(seated.tableId)) return;
            claim(seating->occurredAt, seated.tableId, seated.guests);
            if (const TableOrderEntry* order = state.orderOf(seated.tableId))
                orders_.keep(seated.tableId, *order);
        });
    }
}

void OpenTables::seatAgain(Instant at, const QString& tableId, std::optional<int> guests,
                           const QString& reservationId) {
    if (reservationId.isEmpty()) return claim(at, tableId, guests);
    const auto known = state_->seated.find(tableId);
    const SeatedGuests seated{at, known == state_->seated.end() ? staffFor(tableId) : known->second.staffId};
    orders_.begin(tableId);
    orders_.keepSeated(tableId, seated);
    database_.transaction([&] {
        seatReservation(database_, reservationId, at);
        updateTable(database_, at, tableId, {.guests = guests});
    });
}

void OpenTables::noticeLost() {
    // Where the PC's clock was set back meanwhile, the pull has given its own time to what was answered.
    const auto pull = database_.find<SyncPullStateRow>(1);
    const Instant last = std::exchange(lostUntil_, now());
    const Instant since = pull ? std::min(last, pull->caughtUpAt.value_or(last)) : last;
    // By the answers' times: in the queue's own order SQLite would go through all years.
    for (const auto& record : database_.all<OutboxRecordRow>(
             "WHERE resolved_at >= ? AND operation_type IN ('table.claim', 'reservation.seat') "
             "AND state = 'rejected' AND reason_code IN ('tables.held_elsewhere', 'reservations.ended', "
             "'sync.actor_unknown', 'sync.actor_inactive') ORDER BY +seq",
             since)) {
        const auto [id, guests, reservationId, isExpected] = seatedBy(database_, record);
        const bool hadBooked = record.operationType == u"reservation.seat";
        const TableOccupancy* other = state_->occupancyOf(id);
        // Both hosts may have greeted them.
        const bool isSeated = other && hadBooked && other->reservationId == reservationId;
        const bool isServed = state_->orderOf(id) || (current_.value() && current_->value().id == id);
        if (isServed && !noticed_.contains(record.seq) && !wasTriedBefore(database_, record)) {
            // Who orders there reads it in small letters only, and the guests would get two bills.
            if (state_->isHeldElsewhere(id)) {
                noticed_.insert(record.seq);
                tellLost(id);
            } else if (now() - *record.resolvedAt < 20s) {
                lostUntil_ = std::min(lostUntil_, *record.resolvedAt);
            }
        }
        if (!guests || isServed || isSeated || state_->isHeldHere(id) ||
            wasReleased(database_, id, record.occurredAt)) {
            // Whoever was served all the same needs nobody's decision.
            if (hadBooked) putAside(database_, record.operationId);
            continue;
        }
        const bool hasGuests = other && (other->guests || state_->orderElsewhere(id));
        if (other && !hasGuests && now() - *record.resolvedAt < 20s) {
            lostUntil_ = std::min(lostUntil_, *record.resolvedAt);
            continue;
        }
        // Times are whole seconds: it may come again.
        if (!noticed_.insert(record.seq).second) continue;
        // The floor tells of it.
        if (hadBooked) putAside(database_, record.operationId);
        if (other || wasTriedBefore(database_, record)) {
            tellLost(id);
        } else {
            // Somebody had touched the wrong table, and the guests sit there all the same.
            seatAgain(record.occurredAt, id, guests, isExpected ? reservationId : QString());
        }
    }
}

void OpenTables::tellLost(const QString& tableId) {
    lost_.set({});
    lost_.set(tableId);
}

void OpenTables::releaseForgotten() {
    QStringList forgotten;
    for (const DiningTable& table : *tables_) {
        const TableOccupancy* occupancy = state_->occupancyOf(table.id);
        const bool isCurrent = current_.value() && current_->value().id == table.id;
        if (!occupancy || occupancy->pending || isCurrent || !state_->isHeldHere(table.id) ||
            state_->orderOf(table.id))
            continue;
        if (!occupancy->guests || wasReleased(database_, table.id, occupancy->openedAt))
            forgotten << table.id;
    }
    database_.transaction([&] {
        for (const QString& id : forgotten)
            giveFree(id, ReleaseReason::empty);
    });
}

}  // namespace zeq
