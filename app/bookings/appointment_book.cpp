#include "app/bookings/appointment_book.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/bookings/booking_resource.h"
#include "app/bookings/booking_texts.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/drawer.h"
#include "app/database/rows/sync.h"
#include "app/drawer/drawer.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "app/sync/verdict.h"

namespace zeq {

namespace {

// An hour that turns out to be taken later costs a call to the guest.
constexpr auto patience = 10s;

Refusal timeRefusal(const QString& reasonCode) {
    if (reasonCode == u"booking.slot_taken") return {u"Энэ цаг аль хэдийн захиалагдсан"_s, u"booking-time"_s};
    if (reasonCode == u"booking.closed") return {u"Энэ цагт ажиллахгүй"_s, u"booking-time"_s};
    return {u"Захиалга хадгалагдсангүй"_s, {}};
}

Refusal settledMeanwhile() {
    return {u"Энэ захиалгыг аль хэдийн шийдсэн байна."_s, {}};
}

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

QString doubtText(const RefusedBooking& booking) {
    const QString deposit = u"урьдчилгаа %1 "_s.arg(formatMoney(booking.appointment.deposit));
    if (booking.doubt == DepositDoubt::closedElsewhere)
        return deposit + u"төлбөрт тооцсон. Өөр касс захиалгыг хааж, буцааж өгсөн байж магадгүй"_s;
    return deposit + (isGivenUp(booking.appointment.state)
                          ? u"буцааж өгсөн. Өөр касс ч хаасан тул хоёр буцаасан байж магадгүй"_s
                          : u"буцааж өгсөн ч өөр касс төлбөрт нь тооцно. Дахин авна уу"_s);
}

bool isInTheWay(const Appointment& other, const BookingRequest& request) {
    return other.resourceId == request.resourceId && other.overlaps(request.startsAt, request.endsAt());
}

/// Keeps an id in the list while somebody waits.
struct OnItsWay {
    Observable<QStringList>& list;
    QString id;
    OnItsWay(Observable<QStringList>& list, const QString& id) : list(list), id(id) {
        list.set(*list + QStringList(id));
    }
    ~OnItsWay() {
        QStringList left = *list;
        left.removeOne(id);
        list.set(left);
    }
};

}  // namespace

Tugriks usualDeposit(Tugriks price) {
    return shareOf(price, BasisPoints(2000)).value_or(Tugriks());
}

Tugriks depositRest(const Appointment& appointment, const LocalReceipt& receipt) {
    Tugriks rest = appointment.deposit;
    for (const PaymentTender& tender : receipt.payments) {
        if (tender.deposit) rest -= tender.amount;
    }
    return rest;
}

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

AppointmentBook::AppointmentBook(Database& database, const Host& host)
    : database_(database),
      host_(host),
      refused_(database, [this](Database&) { return readRefused(); }),
      wayWatch_(onTheirWay_.watch([this] { refused_.invalidate(); })) {}

std::vector<Appointment> AppointmentBook::between(QDate first, QDate last) const {
    auto appointments = readAppointments(database_, host_.answer(CurrentBranchQuery{})->id, first, last);
    fillInServices(appointments, *host_.answer(CatalogProductsQuery{}));
    return appointments;
}

Live<std::vector<Appointment>> AppointmentBook::follow(std::function<Days()> days) const {
    return {database_, [this, days = std::move(days)](Database&) {
                const auto [first, last] = days();
                return between(first, last);
            }};
}

Live<std::optional<Appointment>> AppointmentBook::followOne(std::function<QString()> id) const {
    return {database_, [this, id = std::move(id)](Database&) { return find(id()); }};
}

Live<std::set<QDate>> AppointmentBook::followBookedDays(std::function<Days()> days) const {
    return {database_, [this, days = std::move(days)](Database& database) {
                const auto [first, last] = days();
                return readBookedDays(database, host_.answer(CurrentBranchQuery{})->id, first, last);
            }};
}

std::optional<Appointment> AppointmentBook::find(const QString& id) const {
    const auto found = readAppointment(database_, id);
    if (!found) return {};
    std::vector<Appointment> appointments{*found};
    fillInServices(appointments, *host_.answer(CatalogProductsQuery{}));
    return appointments.front();
}

AppointmentBook::Result AppointmentBook::refusalOf(const BookingRequest& request) const {
    if (request.branchId.isEmpty() || request.endsAt() <= request.startsAt) return timeRefusal({});
    if (request.customerName.isEmpty()) return Refusal{u"Нэр оруулна уу"_s, u"booking-new-name"_s};
    const QDate day = businessDay(request.startsAt);
    if (day < today()) return Refusal{u"Энэ өдөр өнгөрсөн"_s, u"booking-time"_s};
    const DayHours hours = readBookingHours(database_, request.branchId).forDay(day);
    const auto minutes = [&](Instant time) { return (time - startOfDay(day)) / 1min; };
    if (!hours.isOpen() || minutes(request.startsAt) < *hours.opens ||
        minutes(request.endsAt()) > *hours.closes)
        return timeRefusal(u"booking.closed"_s);
    for (const Appointment& other :
         readAppointments(database_, request.branchId, day, businessDay(request.endsAt()))) {
        if (other.id != request.moves && takesTime(other.state) && isInTheWay(other, request))
            return timeRefusal(u"booking.slot_taken"_s);
    }
    return {};
}

AppointmentBook::Result AppointmentBook::takeDepositAlong(BookingRequest& request, bool& isPaidAhead) {
    const auto take = [&](const Appointment& earlier) {
        isPaidAhead = true;
        request.deposit = earlier.deposit;
        request.depositMethod = earlier.depositMethod.value_or(DepositMethod::cash);
    };
    const auto replaced = request.replaces.isEmpty() ? std::nullopt : findRefused(request.replaces);
    if (!request.replaces.isEmpty()) {
        if (!replaced) return settledMeanwhile();
        take(replaced->appointment);
        // Another desk may have given them an hour since, which has the deposit.
        if (request.moves.isEmpty()) request.moves = replaced->moves;
    }
    if (!request.moves.isEmpty()) {
        const auto moved = readAppointment(database_, request.moves);
        if (!moved || moved->state != AppointmentState::booked) return settledMeanwhile();
        if (moved->deposit > Tugriks()) take(*moved);
    }
    if (!request.follows.isEmpty()) {
        const auto missed = readAppointment(database_, request.follows);
        if (!missed || !hasLeftDeposit(*missed)) return settledMeanwhile();
        take(*missed);
        const QString sum = missed->customerName + u": "_s + formatMoney(missed->deposit);
        host_.write(MoveDepositCashChange{{}, request.id, {}, sum + u" шинэ цагт тооцно"_s});
    }
    if (replaced) putWholeAside(*replaced);
    return {};
}

AppointmentBook::Result AppointmentBook::takeDeposit(const BookingRequest& request) {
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

void AppointmentBook::noteKnownHours(const BookingRequest& request) {
    QString known = readKnownHour(database_, request.id);
    bool isFirst = true;
    for (const QString& former : {request.moves, request.follows, request.replaces}) {
        if (former.isEmpty()) continue;
        isFirst = false;
        known = std::max(known, isBookedHere(database_, former) ? readFormerHour(database_, former) : former);
    }
    if (!isFirst) storeFormerHour(database_, request.id, known);
}

AppointmentBook::Result AppointmentBook::queueBooking(BookingRequest& request, QString& freeing) {
    return database_.transaction([&]() -> Result {
        bool isPaidAhead = false;
        if (auto refusal = takeDepositAlong(request, isPaidAhead)) return refusal;
        if (!isPaidAhead) {
            if (auto refusal = takeDeposit(request)) return refusal;
        }
        noteKnownHours(request);
        // Half an hour later at the same person: the old hour holds a part of the new one.
        const auto moved = request.moves.isEmpty() ? std::nullopt : readAppointment(database_, request.moves);
        const bool overlaps = moved && isInTheWay(*moved, request);
        if (overlaps) freeing = queueState(request.moves, AppointmentState::cancelled, request.id);
        // Moves of a booking that is refused fall with it: it is the first of its group.
        enqueueOutboxOperation(database_, {u"appointment.book"_s, now(), appointmentBookPayload(request),
                                           request.id, request.id});
        // In its group the old hour is given up with the new one, or not at all.
        if (moved && !overlaps) queueState(request.moves, AppointmentState::cancelled, request.id);
        return {};
    });
}

Task<AppointmentBook::Result> AppointmentBook::book(BookingRequest request) {
    if (request.id.isEmpty()) request.takeId();
    request.branchId = host_.answer(CurrentBranchQuery{})->id;
    request.customerName = request.customerName.trimmed();
    request.note = request.note.trimmed();
    request.customerPhone.removeIf([](QChar character) { return !character.isDigit(); });
    const auto& person = *host_.answer(SignedInStaffQuery{});
    if (!request.staffId && person) request.staffId = person->staffId;
    std::vector<Product> services;
    for (const auto& [productId, minutes] : request.services) {
        const Product* service = host_.answer(CatalogProductsQuery{})->find(productId);
        if (service) services.push_back(*service);
    }
    const bool isNew = request.replaces.isEmpty() && request.moves.isEmpty() && request.follows.isEmpty();
    if (isNew && request.deposit > tillPriceOf(services, priceRules(host_)))
        co_return Refusal{u"Урьдчилгаа үнээс их"_s, u"booking-sum-deposit"_s};
    if (auto refusal = refusalOf(request)) co_return refusal;

    const OnItsWay onItsWay(onTheirWay_, request.id);
    QString freeing;
    if (auto refusal = queueBooking(request, freeing)) co_return refusal;
    const OperationVerdict verdict = co_await host_.carryOut(HearVerdictCommand{{}, request.id, patience});
    if (verdict.kind != OperationVerdict::refused) co_return std::nullopt;
    // Whose old hour is gone, too, stays among the refused, with what they paid.
    const auto isRefused = [this](const QString& id) {
        return readVerdict(database_, id).kind == OperationVerdict::refused;
    };
    const bool isFreed = !freeing.isEmpty() && (!isRefused(freeing) || isRefused(request.moves));
    if (!isFreed) {
        database_.transaction([&] {
            host_.write(ForgetDepositCashChange{{}, request.id});
            putAside(database_, request.id);
            if (!request.replaces.isEmpty()) takeUpAgain(database_, request.replaces);
        });
    }
    // Whoever was faster stands in the calendar before another time is chosen.
    news_.start(hearOthers(), u"hear who has the hour"_s);
    Refusal refusal = timeRefusal(verdict.reasonCode);
    refusal.text = request.customerName + u": "_s + refusal.text;
    co_return refusal;
}

Task<> AppointmentBook::hearOthers() {
    co_await host_.carryOut(SyncPullCommand());
}

Task<> AppointmentBook::tellOthers() {
    co_await host_.carryOut(PushNowCommand());
}

QString AppointmentBook::queueState(const QString& id, AppointmentState state, std::optional<QString> group) {
    // Only a refused booking may hold up its moves. What another till booked has none here.
    if (!group && isBookedHere(database_, id)) group = id;
    return enqueueOutboxOperation(
        database_, {u"appointment.state"_s, now(), Json{{"id", id}, {"state", wireText(state)}}, group});
}

AppointmentBook::Result AppointmentBook::endDeposit(const Appointment& appointment, DepositEnd end) {
    const DepositDoubt doubt = depositDoubt(appointment);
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

AppointmentBook::Result AppointmentBook::move(const QString& id, AppointmentState state, DepositEnd deposit) {
    const auto appointment = readAppointment(database_, id);
    if (!appointment || !canMoveBookingTo(appointment->state, state))
        return Refusal{u"Төлөв солигдсонгүй"_s, {}};
    const bool isOver = state == AppointmentState::noShow || state == AppointmentState::cancelled;
    const bool wasExpected = appointment->state == AppointmentState::booked;
    auto refusal = database_.transaction([&]() -> Result {
        if (isOver && !appointment->orderId) {
            if (auto refusal = endDeposit(*appointment, deposit)) return refusal;
        }
        queueState(id, state);
        // They came at this hour, or won't come at all: the old one goes also where the server refuses this
        // one.
        for (QString old = wasExpected ? readWaitingToGo(database_, id) : QString(); !old.isEmpty();
             old = readWaitingToGo(database_, old))
            queueState(old, AppointmentState::cancelled);
        // Nor at any that a refused change or another desk has left them.
        if (state == AppointmentState::arrived) {
            for (const QString& other : readOtherHours(database_, id))
                queueState(other, AppointmentState::cancelled);
        }
        return {};
    });
    // The next desk mustn't give up who sits here, nor pay a deposit back once more.
    if (!refusal) news_.start(tellOthers(), u"tell who has come or gone"_s);
    return refusal;
}

bool AppointmentBook::hasLeftDeposit(const Appointment& appointment) const {
    // Whoever has come all the same pays with it.
    return isGivenUp(appointment.state) && !appointment.orderId && !appointment.cameHere &&
           appointment.deposit > Tugriks() && !isDepositGone(database_, appointment.id);
}

bool AppointmentBook::hasKeptDeposit(const Appointment& appointment) const {
    const QString kept = keptId(appointment);
    return database_
        .value<qint64>("SELECT 1 FROM local_drawer_moves WHERE id > ? AND id < ?", kept, kept + u'~')
        .has_value();
}

DepositDoubt AppointmentBook::depositDoubt(const Appointment& appointment) const {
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

bool AppointmentBook::isGivenUpAtServer(const QString& id) const {
    const auto row = database_.find<MirrorAppointmentRow>(id);
    const auto state = row ? fromWire<AppointmentState>(row->state) : std::nullopt;
    return state && isGivenUp(*state);
}

AppointmentBook::Result AppointmentBook::endDoubt(const Appointment& appointment, bool isPaidAgain) {
    return database_.transaction([&]() -> Result {
        if (depositDoubt(appointment) == DepositDoubt::none) return settledMeanwhile();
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

AppointmentBook::Result AppointmentBook::endDoubled(const RefusedBooking& booking, bool comes) {
    auto refusal = database_.transaction([&]() -> Result {
        if (!findRefused(booking.operationId)) return settledMeanwhile();
        putAside(database_, booking.operationId);
        // What was paid ahead counts for the other hour.
        if (!comes) queueState(booking.appointment.id, AppointmentState::cancelled);
        return {};
    });
    if (!refusal) news_.start(tellOthers(), u"tell which hour a guest has"_s);
    return refusal;
}

VisitLines AppointmentBook::visitLines(const Appointment& appointment) const {
    const auto changed = readVisitLines(database_, appointment.id);
    return changed ? *changed : visitLinesFromAppointment(appointment);
}

bool AppointmentBook::setVisitLines(const QString& id, const VisitLines& lines) {
    if (readPayingSale(database_, id)) return false;
    storeVisitLines(database_, id, lines);
    return true;
}

void AppointmentBook::finishPaid(const LocalReceipt& receipt) {
    const auto appointment = readAppointment(database_, receipt.appointmentId.value_or(QString()));
    if (!appointment) return;
    AppointmentState state = appointment->state;
    for (const AppointmentState next : {AppointmentState::inService, AppointmentState::done}) {
        if (!canMoveBookingTo(state, next)) continue;
        queueState(appointment->id, next);
        state = next;
    }
    // Another desk has just given them up, and may have given the deposit back: by the server's refusal
    // somebody is asked.
    if (isGivenUp(state)) queueState(appointment->id, AppointmentState::done);
    storePayingSale(database_, appointment->id, receipt.id);
    Appointment left = *appointment;
    left.deposit = depositRest(*appointment, receipt);
    if (left.deposit <= Tugriks()) return;
    const auto chosen = restEnds_.find(left.id);
    const DepositEnd end = chosen == restEnds_.end() ? DepositEnd::givenBack : chosen->second;
    host_.write(moveBack(left, end, restId(receipt, end)));
}

void AppointmentBook::setRestEnd(const QString& id, DepositEnd end) {
    restEnds_[id] = end;
}

DepositEnd AppointmentBook::restEndOf(const LocalReceipt& receipt) const {
    const bool isSent = database_.find<LocalDrawerMoveRow>(restId(receipt, DepositEnd::sentBack)).has_value();
    return isSent ? DepositEnd::sentBack : DepositEnd::givenBack;
}

std::vector<RefusedBooking> AppointmentBook::readRefused() const {
    std::vector<RefusedBooking> bookings;
    for (const OutboxRecordRow& record : database_.all<OutboxRecordRow>(
             "WHERE registration = ? AND state = 'rejected' AND operation_type = 'appointment.book' AND " +
                 guestIsExpected + " ORDER BY seq",
             readRegistrationId(database_))) {
        if (onTheirWay_->contains(record.operationId)) continue;
        const auto payload = parseJson(record.payload.toUtf8());
        auto appointment = payload ? appointmentFromBookPayload(*payload) : std::nullopt;
        if (!appointment) continue;
        RefusedBooking booking{record.operationId, std::move(*appointment),
                               timeRefusal(record.reasonCode.value_or(QString())).text};
        booking.moves = readMovedBy(database_, record.operationId);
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
        if (findStandingHour(booking)) bookings.push_back(std::move(booking));
    }
    std::ranges::move(readDoubts(), std::back_inserter(bookings));
    std::ranges::move(readDoubled(), std::back_inserter(bookings));
    return bookings;
}

bool AppointmentBook::findStandingHour(RefusedBooking& booking) const {
    // Where the old hour was refused, too, nobody else has what was paid ahead.
    if (readVerdict(database_, booking.moves).kind == OperationVerdict::refused) booking.moves.clear();
    const QString elsewhere = readHourElsewhere(database_, booking.operationId);
    if (!elsewhere.isEmpty()) booking.moves = elsewhere;
    // Of several changes one before the last was taken.
    if (booking.moves.isEmpty()) booking.moves = readOtherHours(database_, booking.operationId).value(0);
    if (booking.moves.isEmpty()) return true;
    booking.appointment.deposit = {};
    booking.appointment.depositMethod.reset();
    const auto hour = readAppointment(database_, booking.moves);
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

std::vector<RefusedBooking> AppointmentBook::readDoubled() const {
    std::vector<RefusedBooking> doubled;
    // The old hour couldn't be given up, and the new one stands.
    Rows steps = database_.query(
        "SELECT operation_id, group_id, payload ->> '$.id' FROM outbox_records WHERE registration = ? AND "
        "state = 'rejected' AND operation_type = 'appointment.state' AND group_id IS NOT NULL AND "
        "CASE WHEN json_valid(payload) THEN payload ->> '$.id' END <> group_id ORDER BY seq",
        readRegistrationId(database_));
    while (steps.next()) {
        // Where the server never knew the old hour, or this till has yet to hear of it, there is one only.
        const auto old = database_.find<MirrorAppointmentRow>(steps.get<QString>(2));
        if (!old || old->state == wireText(AppointmentState::booked)) continue;
        const auto moved = readAppointment(database_, steps.get<QString>(1));
        const bool isExpected = moved && moved->state == AppointmentState::booked;
        // Who has come at this hour, or won't, may still stand in the calendar at the other desk's.
        const auto open =
            !moved || isExpected ? moved : readAppointment(database_, readKnownHour(database_, moved->id));
        if (!open || open->state != AppointmentState::booked) continue;
        doubled.push_back(
            {.operationId = steps.get<QString>(0),
             .appointment = *open,
             .reason = u"өмнөх цагийг нь өөр касс ч өөрчилсөн. Хоёр цаг захиалсан байж магадгүй"_s,
             .doubt = DepositDoubt::movedElsewhere});
    }
    return doubled;
}

std::vector<RefusedBooking> AppointmentBook::readDoubts() const {
    // It is read with every sale. Whoever didn't ask for their money in two months won't.
    constexpr auto asked = 60 * 24h;
    std::vector<RefusedBooking> doubts;
    QStringList seen;
    for (const ReplayedOperation& step :
         refusedOperations(database_, {u"appointment.state"_s}, now() - asked)) {
        const QString id = Fields(step.payload, {}, Fields::lenient).optionalText("id").value_or(QString());
        const auto row = seen.contains(id) ? std::nullopt : database_.find<MirrorAppointmentRow>(id);
        seen << id;
        // Until the next pull nobody knows why it was refused.
        if (!row || row->depositAmount == 0 || row->state == wireText(AppointmentState::booked)) continue;
        // Most were settled long ago: only what is open is read whole.
        const DepositDoubt why = depositDoubt({.id = id, .deposit = Tugriks(row->depositAmount)});
        const bool isSpent = why == DepositDoubt::gaveBackHere || readPayingSale(database_, id).has_value();
        const auto appointment =
            why == DepositDoubt::none || !isSpent ? std::nullopt : readAppointment(database_, id);
        if (!appointment) continue;
        RefusedBooking doubt{.operationId = step.id, .appointment = *appointment, .doubt = why};
        doubt.reason = doubtText(doubt);
        doubts.push_back(std::move(doubt));
    }
    return doubts;
}

std::optional<RefusedBooking> AppointmentBook::findRefused(const QString& operationId) const {
    for (RefusedBooking& each : readRefused()) {
        if (each.operationId == operationId) return std::move(each);
    }
    return {};
}

AppointmentBook::Result AppointmentBook::settleRefused(const RefusedBooking& booking, DepositEnd deposit) {
    return database_.transaction([&]() -> Result {
        const auto present = findRefused(booking.operationId);
        if (!present) return settledMeanwhile();
        if (auto refusal = endDeposit(booking.appointment, deposit)) return refusal;
        putWholeAside(*present);
        return {};
    });
}

void AppointmentBook::putWholeAside(const RefusedBooking& booking) {
    // Nobody is told of refused hours that were given up for this one, and none of them has the deposit.
    QString earlier = readMovedBy(database_, booking.operationId);
    while (readVerdict(database_, earlier).kind == OperationVerdict::refused)
        putAside(database_, std::exchange(earlier, readMovedBy(database_, earlier)));
    putAside(database_, booking.operationId);
    for (const QString& id : booking.later)
        putAside(database_, id);
}

}  // namespace zeq
