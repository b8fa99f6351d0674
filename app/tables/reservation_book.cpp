#include "app/tables/reservation_book.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/unread_lists.h"

namespace zeq {

namespace {

constexpr int mostGuests = 50;

bool overlap(const Reservation& a, const Reservation& b) {
    return a.startsAt < b.startsAt + reservationHold && b.startsAt < a.startsAt + reservationHold;
}

}  // namespace

QString tableBusyText() {
    return u"Ширээнд нээлттэй захиалга байна. Эхлээд түүнийг дуусгана уу."_s;
}

ReservationBook::ReservationBook(Database& database, OpenTables& tables)
    : database_(database), tables_(tables), list_(database, readReservations) {}

const Reservation* ReservationBook::find(const QString& id) const {
    const auto found = std::ranges::find(*list_, id, &Reservation::id);
    return found == list_->end() ? nullptr : &*found;
}

ReservationBook::Result ReservationBook::notBooked(const QString& id) const {
    const Reservation* known = find(id);
    if (known && known->isBooked()) return {};
    if (known || isKnownReservation(database_, id)) return Refusal{u"Энэ захиалга хаагдсан."_s, {}};
    return Refusal{
        u"Энэ урьдчилсан захиалгыг сервер хүлээж аваагүй. Шалтгааныг илгээгээгүй бичлэгийн жагсаалтаас харна уу."_s,
        {}};
}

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
    if ((!stored || stored->startsAt != reservation.startsAt) && reservation.startsAt < now())
        return Refusal{u"Өнгөрсөн цагт захиалахгүй."_s, {}};
    for (const Reservation& other : valueForRule(list_)) {
        if (other.id == reservation.id || !other.isBooked() || other.tableId != reservation.tableId) continue;
        if (overlap(other, reservation)) {
            return Refusal{u"Энэ ширээг %1 цагт %2 захиалсан. Дор хаяж 2 цагийн зайтай цаг сонгоно уу."_s.arg(
                               clockText(other.startsAt), other.guestName),
                           {}};
        }
    }
    return {};
}

ReservationBook::Result ReservationBook::book(Reservation reservation) {
    reservation.guestName = reservation.guestName.trimmed();
    reservation.phone = reservation.phone.trimmed();
    reservation.note = reservation.note.trimmed();
    if (auto refusal = refusalOf(reservation)) return refusal;
    bookReservation(database_, reservation);
    return {};
}

ReservationBook::Result ReservationBook::seat(const QString& id) {
    if (auto refusal = notBooked(id)) return refusal;
    const QString tableId = find(id)->tableId;
    const int guests = find(id)->partySize;
    const auto seat = [&] {
        database_.transaction([&] {
            seatReservation(database_, id);
            updateTable(database_, now(), tableId, {.guests = guests});
        });
    };
    if (tables_.state()->isInUse(tableId)) return Refusal{tableBusyText(), {}};
    if (const auto error = tables_.openSeated(tableId, seat))
        return Refusal{error == TableError::unknownTable ? labelOf(*error) : tableBusyText(), {}};
    return {};
}

ReservationBook::Result ReservationBook::end(const QString& id, ReservationStatus status) {
    if (auto refusal = notBooked(id)) return refusal;
    endReservation(database_, id, status);
    return {};
}

}  // namespace zeq
