#include "app/bookings/deposits.h"

#include <algorithm>

#include "app/bookings/appointment_list.h"
#include "app/bookings/booking_texts.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/drawer.h"
#include "app/drawer/drawer.h"

namespace zeq {

namespace {

/// Of the drawer's move with which the question whether a deposit went twice was ended.
QString endedId(const Appointment& appointment) {
    return appointment.id + u":again"_s;
}

/// The same where the appointment still stood at the server: only what this till had given back is settled.
QString endedHereId(const Appointment& appointment) {
    return appointment.id + u":again:here"_s;
}

/// What went back by transfer is written down below it.
QString sentId(const Appointment& appointment) {
    return appointment.id + u":sent:"_s;
}

/// And what stayed with the shop, below this.
QString keptId(const Appointment& appointment) {
    return appointment.id + u":kept:"_s;
}

/// What a visit left of its deposit. It stands under the sale: the deposit itself counted.
QString restId(const LocalReceipt& receipt, DepositEnd end) {
    return receipt.id + u":rest:"_s + wireText(end);
}

/// The whole deposit goes back, from the drawer or the way it came.
MoveDepositCashChange moveBack(const Appointment& appointment, DepositEnd end, const QString& id) {
    const QString sum = appointment.customerName + u": "_s + formatMoney(appointment.deposit);
    const bool isSent = end == DepositEnd::sentBack;
    if (isSent && appointment.depositMethod == DepositMethod::transfer)
        return {{}, id, {}, sum + u" шилжүүлгээр буцаасан"_s};
    return {{}, id, -appointment.deposit, isSent ? sum + u" буцаасан"_s : appointment.customerName, isSent};
}

/// What was paid ahead and the visit didn't cost.
Tugriks depositRest(const Appointment& appointment, const LocalReceipt& receipt) {
    Tugriks rest = appointment.deposit;
    for (const PaymentTender& tender : receipt.payments) {
        if (tender.deposit) rest -= tender.amount;
    }
    return rest;
}

/// Whether a later hour of the guest has what was paid ahead with this one, or it went back here.
bool isDepositGone(Database& database, const QString& appointmentId) {
    // A refused hour has it until somebody has settled that.
    return database
        .value<qint64>(
            "SELECT 1 FROM mirror_appointments WHERE substr(id, 25) = ?1 AND id > ?2 AND deposit_amount > 0 "
            "UNION ALL SELECT 1 FROM outbox_records WHERE operation_type = 'appointment.book' AND state <> "
            "'aside' AND substr(operation_id, 25) = ?1 AND operation_id > ?2 AND json_valid(payload) AND "
            "payload ->> '$.deposit.amount.amount' > 0 "
            // What was changed before hours had that in common.
            "UNION ALL SELECT 1 FROM outbox_records WHERE operation_type = 'appointment.state' AND "
            "CASE WHEN json_valid(payload) THEN payload ->> '$.id' END = ?2 AND group_id <> ?2 AND state NOT "
            "IN ('rejected', 'blocked', 'aside') "
            "UNION ALL SELECT 1 FROM local_drawer_moves WHERE substr(id, 25, 18) = ?1 || ':sent:' "
            "UNION ALL SELECT 1 WHERE (SELECT SUM(amount) FROM local_drawer_moves WHERE substr(id, 25, 13) = "
            "?1 || ':') < 0",
            visitKeyOf(appointmentId), appointmentId)
        .has_value();
}

}  // namespace

template <>
std::span<const Name<DepositEnd>> namesOf<DepositEnd>() {
    static constexpr Name<DepositEnd> names[] = {{DepositEnd::givenBack, u"back", u"бэлнээр буцаана"},
                                                 {DepositEnd::sentBack, u"sent", u"картаар буцаана"},
                                                 {DepositEnd::kept, u"keep", u"үлдэнэ"}};
    return names;
}

std::vector<DepositEnd> depositEnds(const Appointment& appointment) {
    if (appointment.deposit <= Tugriks()) return {};
    if (appointment.depositMethod.value_or(DepositMethod::cash) == DepositMethod::cash)
        return {DepositEnd::givenBack, DepositEnd::kept};
    return {DepositEnd::sentBack, DepositEnd::givenBack, DepositEnd::kept};
}

QString depositEndText(const Appointment& appointment, DepositEnd end) {
    const bool isTransfer =
        end == DepositEnd::sentBack && appointment.depositMethod == DepositMethod::transfer;
    return formatMoney(appointment.deposit) + u' ' + (isTransfer ? u"шилжүүлгээр буцаана"_s : labelOf(end));
}

Tugriks usualDeposit(Tugriks price) {
    return shareOf(price, BasisPoints(2000)).value_or(Tugriks());
}

Deposits::Result Deposits::take(const BookingRequest& request) {
    if (request.deposit <= Tugriks() || !request.depositMethod) return {};
    const bool isCash = request.depositMethod == DepositMethod::cash;
    const bool isCard = request.depositMethod == DepositMethod::card;
    // The card terminal's sum has it, and the day's sales don't: the day's paper has to say why.
    QString note = request.customerName;
    if (!isCash) note += u": "_s + formatMoney(request.deposit);
    if (!isCash && !isCard) note += u", "_s + labelOf(*request.depositMethod);
    return host_.write(
        MoveDepositCashChange{{}, request.id, isCash || isCard ? request.deposit : Tugriks(), note, isCard});
}

void Deposits::takeAlong(const Appointment& missed, const QString& bookingId) {
    const QString sum = missed.customerName + u": "_s + formatMoney(missed.deposit);
    host_.write(MoveDepositCashChange{{}, bookingId, {}, sum + u" шинэ цагт тооцно"_s});
}

void Deposits::forget(const QString& bookingId) {
    host_.write(ForgetDepositCashChange{{}, bookingId});
}

Deposits::Result Deposits::end(const Appointment& appointment, DepositEnd end) {
    const DepositDoubt doubt = doubtOf(appointment);
    if (appointment.deposit.isZero() || doubt == DepositDoubt::gaveBackHere) return {};
    if (end == DepositEnd::kept) {
        const QString sum = appointment.customerName + u": "_s + formatMoney(appointment.deposit);
        host_.write(MoveDepositCashChange{{}, keptId(appointment) + newUuidV7(), {}, sum + u" үлдсэн"_s});
        return {};
    }
    // Whoever was told that another till may have given it back has decided.
    const bool isDecided = doubt == DepositDoubt::closedElsewhere;
    const bool isTransfer =
        end == DepositEnd::sentBack && appointment.depositMethod == DepositMethod::transfer;
    const QString id = isDecided    ? endedId(appointment)
                       : isTransfer ? sentId(appointment) + newUuidV7()
                                    : appointment.id + u":back:"_s + newUuidV7();
    return host_.write(moveBack(appointment, end, id));
}

bool Deposits::hasLeft(const Appointment& appointment) const {
    // Whoever has come all the same pays with it.
    return isGivenUp(appointment.state) && !appointment.orderId && !appointment.cameHere &&
           appointment.deposit > Tugriks() && !isDepositGone(database_, appointment.id);
}

bool Deposits::hasKept(const Appointment& appointment) const {
    const QString kept = keptId(appointment);
    return database_
        .value<qint64>("SELECT 1 FROM local_drawer_moves WHERE id > ? AND id < ?", kept, kept + u'~')
        .has_value();
}

DepositDoubt Deposits::doubtOf(const Appointment& appointment) const {
    if (appointment.deposit.isZero() || database_.find<LocalDrawerMoveRow>(endedId(appointment)))
        return DepositDoubt::none;
    // The semicolon follows the colon.
    const auto moved =
        database_.value<qint64>("SELECT SUM(amount) FROM local_drawer_moves WHERE id > ? AND id < ?",
                                appointment.id + u':', appointment.id + u';');
    // A transfer moves nothing here: that it was written down tells.
    const QString sent = sentId(appointment);
    const bool wasSent =
        database_.value<qint64>("SELECT 1 FROM local_drawer_moves WHERE id > ? AND id < ?", sent, sent + u'~')
            .has_value();
    const bool isEndedHere = database_.find<LocalDrawerMoveRow>(endedHereId(appointment)).has_value();
    if (!isEndedHere && (moved.value_or(0) < 0 || wasSent)) return DepositDoubt::gaveBackHere;
    return isGivenUpAtServer(appointment.id) ? DepositDoubt::closedElsewhere : DepositDoubt::none;
}

bool Deposits::isGivenUpAtServer(const QString& appointmentId) const {
    const auto row = database_.find<MirrorAppointmentRow>(appointmentId);
    const auto state = row ? fromWire<AppointmentState>(row->state) : std::nullopt;
    return state && isGivenUp(*state);
}

Deposits::Result Deposits::endDoubt(const Appointment& appointment, bool isPaidAgain) {
    return database_.transaction([&]() -> Result {
        if (doubtOf(appointment) == DepositDoubt::none) return settledMeanwhile();
        const QString note = isPaidAgain ? appointment.customerName
                                         : u"%1: %2 дахин аваагүй"_s.arg(appointment.customerName,
                                                                         formatMoney(appointment.deposit));
        // A further desk may give them up, and the deposit back, behind this answer.
        const QString id =
            isGivenUpAtServer(appointment.id) ? endedId(appointment) : endedHereId(appointment);
        return host_.write(
            MoveDepositCashChange{{}, id, isPaidAgain ? appointment.deposit : Tugriks(), note});
    });
}

void Deposits::setRestEnd(const QString& appointmentId, DepositEnd end) {
    restEnds_[appointmentId] = end;
}

void Deposits::giveRest(const Appointment& appointment, const LocalReceipt& receipt) {
    Appointment left = appointment;
    left.deposit = depositRest(appointment, receipt);
    if (left.deposit <= Tugriks()) return;
    const auto chosen = restEnds_.find(left.id);
    const DepositEnd end = chosen == restEnds_.end() ? DepositEnd::givenBack : chosen->second;
    host_.write(moveBack(left, end, restId(receipt, end)));
}

DepositRest Deposits::rest(const LocalReceipt& receipt) const {
    const auto visit =
        receipt.appointmentId ? readAppointment(database_, *receipt.appointmentId) : std::nullopt;
    if (!visit) return {};
    Appointment left = *visit;
    left.deposit = std::max(depositRest(*visit, receipt), Tugriks());
    const bool isSent = database_.find<LocalDrawerMoveRow>(restId(receipt, DepositEnd::sentBack)).has_value();
    return {left.customerName, left.deposit, isSent ? depositEndText(left, DepositEnd::sentBack) : QString()};
}

}  // namespace zeq
