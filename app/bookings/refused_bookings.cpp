#include "app/bookings/refused_bookings.h"

#include <algorithm>

#include "app/bookings/appointment_list.h"
#include "app/bookings/booking_texts.h"
#include "app/bookings/visit.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/bookings.h"
#include "app/sync/refusals.h"
#include "app/sync/verdict.h"

namespace zeq {

namespace {

QString doubtText(const RefusedBooking& booking) {
    const QString deposit = u"урьдчилгаа %1 "_s.arg(formatMoney(booking.appointment.deposit));
    if (booking.doubt == DepositDoubt::closedElsewhere)
        return deposit + u"төлбөрт тооцсон. Өөр касс захиалгыг хааж, буцааж өгсөн байж магадгүй"_s;
    return deposit + (isGivenUp(booking.appointment.state)
                          ? u"буцааж өгсөн. Өөр касс ч хаасан тул хоёр буцаасан байж магадгүй"_s
                          : u"буцааж өгсөн ч өөр касс төлбөрт нь тооцно. Дахин авна уу"_s);
}

/// Which other hour the guest has, and with it the deposit. False: they have just come to it here.
bool findStandingHour(Database& database, RefusedBooking& booking) {
    // Where the old hour was refused, too, nobody else has what was paid ahead.
    if (readVerdict(database, booking.moves).kind == OperationVerdict::refused) booking.moves.clear();
    const QString elsewhere = readHourElsewhere(database, booking.operationId);
    if (!elsewhere.isEmpty()) booking.moves = elsewhere;
    // Of several changes one before the last was taken.
    if (booking.moves.isEmpty()) booking.moves = readOtherHours(database, booking.operationId).value(0);
    if (booking.moves.isEmpty()) return true;
    booking.appointment.deposit = {};
    booking.appointment.depositMethod.reset();
    const auto hour = readAppointment(database, booking.moves);
    if (hour && hour->state == AppointmentState::booked) {
        booking.reason += elsewhere.isEmpty() ? u". Өмнөх цаг нь хэвээр"_s
                                              : u". Өөр касс %1-д цаг өгсөн"_s.arg(hourText(hour->startsAt));
        return true;
    }
    booking.moves.clear();
    // Another desk has given them an hour, too, or the money back: what was paid isn't here.
    if (hour && hour->state == AppointmentState::cancelled && hour->deposit > Tugriks())
        booking.reason += u". Урьдчилгаа %1-тэй өмнөх цагийг нь өөр касс солисон эсвэл цуцалсан"_s.arg(
            formatMoney(hour->deposit));
    return elsewhere.isEmpty();
}

std::vector<RefusedBooking> readDoubled(Database& database) {
    std::vector<RefusedBooking> doubled;
    // The old hour couldn't be given up, and the new one stands.
    Rows steps = database.query(
        "SELECT operation_id, group_id, payload ->> '$.id' FROM outbox_records WHERE registration = ? AND "
        "state = 'rejected' AND operation_type = 'appointment.state' AND group_id IS NOT NULL AND "
        "CASE WHEN json_valid(payload) THEN payload ->> '$.id' END <> group_id ORDER BY seq",
        readRegistrationId(database));
    while (steps.next()) {
        // Where the server never knew the old hour, or this till has yet to hear of it, there is one only.
        const auto old = database.find<MirrorAppointmentRow>(steps.get<QString>(2));
        if (!old || old->state == wireText(AppointmentState::booked)) continue;
        const auto moved = readAppointment(database, steps.get<QString>(1));
        const bool isExpected = moved && moved->state == AppointmentState::booked;
        // Who has come at this hour, or won't, may still stand in the calendar at the other desk's.
        const auto open =
            !moved || isExpected ? moved : readAppointment(database, readKnownHour(database, moved->id));
        if (!open || open->state != AppointmentState::booked) continue;
        doubled.push_back(
            {.operationId = steps.get<QString>(0),
             .appointment = *open,
             .reason = u"өмнөх цагийг нь өөр касс ч өөрчилсөн. Хоёр цаг захиалсан байж магадгүй"_s,
             .doubt = DepositDoubt::movedElsewhere});
    }
    return doubled;
}

std::vector<RefusedBooking> readDoubts(Database& database, const Deposits& deposits) {
    // It is read with every sale. Whoever didn't ask for their money in two months won't.
    constexpr auto asked = 60 * 24h;
    std::vector<RefusedBooking> doubts;
    QStringList seen;
    for (const ReplayedOperation& step :
         refusedOperations(database, {u"appointment.state"_s}, now() - asked)) {
        const QString id = Fields(step.payload, {}, Fields::lenient).optionalText("id").value_or(QString());
        const auto row = seen.contains(id) ? std::nullopt : database.find<MirrorAppointmentRow>(id);
        seen << id;
        // Until the next pull nobody knows why it was refused.
        if (!row || row->depositAmount == 0 || row->state == wireText(AppointmentState::booked)) continue;
        // Most were settled long ago: only what is open is read whole.
        const DepositDoubt why = deposits.doubtOf({.id = id, .deposit = Tugriks(row->depositAmount)});
        const bool isSpent = why == DepositDoubt::gaveBackHere || readPayingSale(database, id).has_value();
        const auto appointment =
            why == DepositDoubt::none || !isSpent ? std::nullopt : readAppointment(database, id);
        if (!appointment) continue;
        RefusedBooking doubt{.operationId = step.id, .appointment = *appointment, .doubt = why};
        doubt.reason = doubtText(doubt);
        doubts.push_back(std::move(doubt));
    }
    return doubts;
}

}  // namespace

std::vector<RefusedBooking> readRefusedBookings(Database& database, const Deposits& deposits,
                                                const QStringList& onTheirWay) {
    std::vector<RefusedBooking> bookings;
    for (const OutboxRecordRow& record : readUntoldBookings(database)) {
        if (onTheirWay.contains(record.operationId)) continue;
        const auto payload = parseJson(record.payload.toUtf8());
        auto appointment = payload ? appointmentFromBookPayload(*payload) : std::nullopt;
        if (!appointment) continue;
        RefusedBooking booking{record.operationId, std::move(*appointment),
                               timeRefusal(record.reasonCode.value_or(QString())).text};
        booking.moves = readMovedBy(database, record.operationId);
        const auto earlier = std::ranges::find_if(bookings, [&](const RefusedBooking& each) {
            return each.operationId == booking.moves || each.later.contains(booking.moves);
        });
        if (earlier != bookings.end()) {
            // One guest, who is called once.
            earlier->later << record.operationId;
            earlier->appointment.startsAt = booking.appointment.startsAt;
            earlier->appointment.endsAt = booking.appointment.endsAt;
            continue;
        }
        if (findStandingHour(database, booking)) bookings.push_back(std::move(booking));
    }
    std::ranges::move(readDoubts(database, deposits), std::back_inserter(bookings));
    std::ranges::move(readDoubled(database), std::back_inserter(bookings));
    return bookings;
}

void putWholeAside(Database& database, const RefusedBooking& booking) {
    // Nobody is told of refused hours that were given up for this one, and none of them has the deposit.
    QString earlier = readMovedBy(database, booking.operationId);
    while (readVerdict(database, earlier).kind == OperationVerdict::refused)
        putAside(database, std::exchange(earlier, readMovedBy(database, earlier)));
    putAside(database, booking.operationId);
    for (const QString& id : booking.later)
        putAside(database, id);
}

}  // namespace zeq
