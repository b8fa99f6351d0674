/*
 * Checks reservations against the till's rules before they are queued, and tells which bookings
 * the server refused. book and bookForSure both go through queue, which tidies the texts, asks
 * refusalOf and then stores the operation; bookForSure also waits for the verdict. seat and end
 * first ask notBooked whether the reservation is still open. While a verdict is awaited, its
 * operation is kept out of the refused list. An empty result means that nothing stands in the way.
 */
#include "app/tables/reservation_book.h"

#include <QScopeGuard>
#include <algorithm>

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/unread_lists.h"
#include "app/sync/operation_texts.h"
#include "app/sync/refusals.h"
#include "app/sync/verdict.h"

namespace zeq {

namespace {

// The refusal text in refusalOf spells this number out, so both have to change together.
constexpr int mostGuests = 50;
/// The hour that was offered may strike while the guest's name is written.
constexpr auto longestForm = 10min;

// Touching isn't overlapping: with two hours each, 18:00 and 20:00 go together, 18:00 and 19:59
// don't.
bool overlap(const Reservation& a, const Reservation& b) {
    return a.startsAt < b.startsAt + reservationHold && b.startsAt < a.startsAt + reservationHold;
}

}  // namespace

QString tableBusyText() {
    return u"Ширээнд нээлттэй захиалга байна. Эхлээд түүнийг дуусгана уу."_s;
}

// readRefused depends on the awaited operation as well as on the database, so a change of it has
// to invalidate the refused list, too.
ReservationBook::ReservationBook(Database& database, const Host& host, OpenTables& tables)
    : database_(database),
      host_(host),
      tables_(tables),
      list_(database, readReservations),
      refused_(database, [this](Database&) { return readRefused(); }),
      awaitedWatch_(awaited_.watch([this] { refused_.invalidate(); })) {}

// Gives one entry for each rejected booking of this registration: guest, phone and start, then the
// reason.
std::vector<RefusedReservation> ReservationBook::readRefused() const {
    std::vector<RefusedReservation> refused;
    for (const auto& record :
         database_.all<OutboxRecordRow>("WHERE registration = ? AND state = 'rejected' AND operation_type = "
                                        "'reservation.book' ORDER BY seq",
                                        readRegistrationId(database_))) {
        // bookForSure tells of this one itself; listed here, it would be told twice.
        if (record.operationId == *awaited_) continue;
        const Json payload = storedJson(record.payload);
        const Fields fields(payload, {}, Fields::lenient);
        // Without a readable start, the time of the operation stands in for it.
        const auto start = fields.optionalTime("starts_at").value_or(record.occurredAt);
        const QString who = withDots({fields.optionalText("guest_name").value_or(QString()),
                                      fields.optionalText("phone").value_or(QString()),
                                      businessDay(start).toString(u"MM/dd "_s) + clockText(start)});
        refused.push_back({record.operationId, who + u": "_s + outboxReasonText(record)});
    }
    return refused;
}

// Puts aside refusals that came because the reservation had ended. A refused end always goes. A
// refused booking goes only if its reservation is seated by now; else it stays in the list for
// someone to read.
void ReservationBook::forgetOvertaken() {
    for (const auto& record : database_.all<OutboxRecordRow>(
             "WHERE registration = ? AND state = 'rejected' AND reason_code = 'reservations.ended' "
             "AND operation_type IN ('reservation.book', 'reservation.end') ORDER BY seq",
             readRegistrationId(database_))) {
        if (record.operationId == *awaited_) continue;
        const Json payload = storedJson(record.payload);
        const Fields fields(payload, {}, Fields::lenient);
        const Reservation* known = find(fields.optionalText("reservation_id").value_or(QString()));
        const bool isSeated = known && known->status == ReservationStatus::seated;
        if (isSeated || record.operationType == u"reservation.end") putAside(database_, record.operationId);
    }
}

// The pointer leads into the list as it is now, so take what is needed from it before anything is
// written.
const Reservation* ReservationBook::find(const QString& id) const {
    const auto found = std::ranges::find(*list_, id, &Reservation::id);
    return found == list_->end() ? nullptr : &*found;
}

// Tells apart why a reservation can't be changed: it was seated or ended, or the server never took
// it. The list reaches back only a week, so the database is asked about older ones before the
// server's refusal is blamed.
ReservationBook::Result ReservationBook::notBooked(const QString& id) const {
    const Reservation* known = find(id);
    if (known && known->isBooked()) return {};
    if (known || isKnownReservation(database_, id)) return Refusal{u"Энэ захиалга хаагдсан."_s, {}};
    return Refusal{
        u"Энэ урьдчилсан захиалгыг сервер хүлээж аваагүй. Шалтгааныг илгээгээгүй бичлэгийн жагсаалтаас харна уу."_s,
        {}};
}

// Gives the first rule that is broken. The table is looked up early because the number of seats is
// checked against it.
ReservationBook::Result ReservationBook::refusalOf(const Reservation& reservation) const {
    if (reservation.tableId.isEmpty()) return Refusal{u"Ширээ сонгоно уу."_s, u"reservation-table"_s};
    const DiningTable* table = tableWithId(*tables_.tables(), reservation.tableId);
    if (!table || !table->active) return Refusal{labelOf(TableError::unknownTable), {}};
    if (reservation.guestName.isEmpty()) return Refusal{u"Зочны нэрийг бичнэ үү."_s, u"reservation-guest"_s};
    if (reservation.partySize < 1 || reservation.partySize > mostGuests)
        return Refusal{u"Хүний тоо 1–50 байна."_s, {}};
    if (reservation.partySize > table->seats)
        return Refusal{u"Энэ ширээ %1 суудалтай."_s.arg(table->seats), {}};
    const Reservation* stored = reservation.id.isEmpty() ? nullptr : find(reservation.id);
    if (!reservation.id.isEmpty()) {
        if (auto refusal = notBooked(reservation.id)) return refusal;
    }
    // Only a new start can be too late. A reservation for 19:00 can still get another phone number
    // at 19:30, but a new one for 19:00 is refused after 19:10.
    if ((!stored || stored->startsAt != reservation.startsAt) && reservation.startsAt < now() - longestForm)
        return Refusal{u"Өнгөрсөн цагт захиалахгүй."_s, {}};
    for (const Reservation& other : valueForRule(list_)) {
        // The reservation itself is passed over, else a change that keeps its time would clash
        // with itself.
        if (other.id == reservation.id || !other.isBooked() || other.tableId != reservation.tableId) continue;
        if (overlap(other, reservation)) {
            return Refusal{u"Энэ ширээг %1 цагт %2 захиалсан. Дор хаяж 2 цагийн зайтай цаг сонгоно уу."_s.arg(
                               clockText(other.startsAt), other.guestName),
                           {}};
        }
    }
    return {};
}

// Doesn't wait for the server: a later refusal shows up in the refused list.
ReservationBook::Result ReservationBook::book(Reservation reservation) {
    QString operationId;
    return queue(std::move(reservation), &operationId);
}

Task<ReservationBook::Result> ReservationBook::bookForSure(Reservation reservation) {
    QString operationId;
    // Taken now, since the reservation is moved away in the next step and the refusal below still
    // needs the name.
    const QString guest = reservation.guestName.trimmed();
    if (auto refusal = queue(std::move(reservation), &operationId)) co_return refusal;
    // Has to be set before the wait, or the refusal could appear in the list while the form is
    // still open.
    awaited_.set(operationId);
    // Whoever waited may have gone: then the list tells of a refusal.
    const auto told = qScopeGuard([this] { awaited_.set({}); });
    const OperationVerdict verdict = co_await host_.carryOut(HearVerdictCommand{{}, operationId});
    // Only a plain refusal is reported; after any other verdict the caller goes on as booked.
    if (verdict.kind != OperationVerdict::refused) co_return std::nullopt;
    // Read before it is put aside, as the reason comes from this record. Putting it aside keeps it
    // out of the list once nothing is awaited.
    const auto record = database_.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
    putAside(database_, operationId);
    co_return Refusal{guest + u": "_s + outboxReasonText(*record), u"reservation-table"_s};
}

// Trims before checking, so a name of nothing but spaces is refused as empty. `operationId` is set
// only when something was queued.
ReservationBook::Result ReservationBook::queue(Reservation reservation, QString* operationId) {
    reservation.guestName = reservation.guestName.trimmed();
    reservation.phone = reservation.phone.trimmed();
    reservation.note = reservation.note.trimmed();
    if (auto refusal = refusalOf(reservation)) return refusal;
    *operationId = bookReservation(database_, reservation);
    return {};
}

ReservationBook::Result ReservationBook::seat(const QString& id) {
    if (auto refusal = notBooked(id)) return refusal;
    // find can't give null here, because notBooked has just found the reservation booked.
    const QString tableId = find(id)->tableId;
    const int guests = find(id)->partySize;
    // Handed to openSeated, so that seating and guest count are written as part of opening the
    // table. It refers to locals of this call and mustn't be kept beyond it.
    const auto seat = [&] {
        database_.transaction([&] {
            // In one moment: it says where they sit.
            const Instant at = now();
            seatReservation(database_, id, at);
            updateTable(database_, at, tableId, {.guests = guests});
        });
    };
    // A table in use is refused before anything is opened. If openSeated finds the register busy
    // after all, the person reads the same text.
    if (tables_.state()->isInUse(tableId)) return Refusal{tableBusyText(), {}};
    if (const auto error = tables_.openSeated(tableId, seat))
        return Refusal{error == TableError::registerBusy ? tableBusyText() : labelOf(*error), {}};
    return {};
}

// Only a booked one can be ended; a second end is refused by notBooked and queues nothing.
ReservationBook::Result ReservationBook::end(const QString& id, ReservationStatus status) {
    if (auto refusal = notBooked(id)) return refusal;
    endReservation(database_, id, status);
    return {};
}

}  // namespace zeq
