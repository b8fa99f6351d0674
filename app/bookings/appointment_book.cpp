/*
 * Turns what a desk wants done with an appointment into operations in the outbox, and reads the
 * result back through queries that play the outbox over the server's rows. A booking passes the
 * local checks, then one transaction that settles the deposit and queues the new hour together
 * with the end of the old one, then a wait for the verdict; a second transaction clears up after a
 * refusal unless the old hour is gone too. Changes of state take the same road without the wait.
 * Bookings still waiting are kept in a shared list, and each change of it makes the refused ones
 * be read again.
 */
#include "app/bookings/appointment_book.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/bookings/booking_resource.h"
#include "app/bookings/booking_texts.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "app/sync/verdict.h"

namespace zeq {

namespace {

// An hour that turns out to be taken later costs a call to the guest.
constexpr auto patience = 10s;

// Both comparisons in `overlaps` are strict, so hours that merely touch don't collide: 10:00 to
// 11:00 leaves 11:00 to 12:00 free at the same resource.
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
    // Runs at every co_return after the object was made, and also when the waiting coroutine is
    // destroyed. It takes out one entry, so others that were added meanwhile stay.
    ~OnItsWay() {
        QStringList left = *list;
        left.removeOne(id);
        list.set(left);
    }
};

}  // namespace

// The order of the members matters: `refused_` reads through `deposits_` and `onTheirWay_`, and
// the watch needs `refused_`. The list of those on their way isn't in the database, so a change of
// it has to invalidate `refused_` by hand. The lambdas hold `this`, so the book must stay where it
// was built.
AppointmentBook::AppointmentBook(Database& database, const Host& host)
    : database_(database),
      host_(host),
      deposits_(database, host),
      refused_(database,
               [this](Database& from) { return readRefusedBookings(from, deposits_, *onTheirWay_); }),
      wayWatch_(onTheirWay_.watch([this] { refused_.invalidate(); })) {}

std::vector<Appointment> AppointmentBook::between(QDate first, QDate last) const {
    auto appointments = readAppointments(database_, host_.answer(CurrentBranchQuery{})->id, first, last);
    fillInServices(appointments, *host_.answer(CatalogProductsQuery{}));
    return appointments;
}

// The days are asked again at each reading and not fixed here. The function given to Live holds
// `this`, so the result mustn't be read after the book is gone.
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

// Changes nothing; the first rule that is broken decides the answer. An hour without any length,
// such as one without minutes of service, already fails at the first test.
AppointmentBook::Result AppointmentBook::refusalOf(const BookingRequest& request) const {
    if (request.branchId.isEmpty() || request.endsAt() <= request.startsAt) return timeRefusal({});
    if (request.customerName.isEmpty()) return Refusal{u"Нэр оруулна уу"_s, u"booking-new-name"_s};
    const QDate day = businessDay(request.startsAt);
    if (day < today()) return Refusal{u"Энэ өдөр өнгөрсөн"_s, u"booking-time"_s};
    const DayHours hours = readBookingHours(database_, request.branchId).forDay(day);
    // Counted from the start of the day on which the appointment begins, so an end after that day
    // goes on counting instead of starting again: 9 hours 30 minutes give 570, 25 hours give 1500.
    const auto minutes = [&](Instant time) { return (time - startOfDay(day)) / 1min; };
    // `isOpen` has to be asked first, as the two limits are dereferenced after it. Starting right
    // at opening and ending right at closing are both allowed.
    if (!hours.isOpen() || minutes(request.startsAt) < *hours.opens ||
        minutes(request.endsAt()) > *hours.closes)
        return timeRefusal(u"booking.closed"_s);
    // Reads up to the day of the end, so that an hour running past the end of the day also meets
    // those of the next one.
    for (const Appointment& other :
         readAppointments(database_, request.branchId, day, businessDay(request.endsAt()))) {
        // The hour that is given up for this one doesn't count: moving 10:00 to 11:00 by half an
        // hour would otherwise collide with itself.
        if (other.id != request.moves && takesTime(other.state) && isInTheWay(other, request))
            return timeRefusal(u"booking.slot_taken"_s);
    }
    return {};
}

// Looks up each earlier hour again inside the transaction of `queueBooking`, as it may have
// changed since the screen showed it. If several apply, the later one overwrites the deposit:
// `moves` beats `replaces`, and `follows` beats both. `isPaidAhead` tells the caller not to take a
// deposit again. A replaced booking sets it even with a deposit of zero, whereas a moved one
// without a deposit leaves the request's own to be taken.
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
        // Who has arrived, or was given up meanwhile, can't be moved any more.
        if (!moved || moved->state != AppointmentState::booked) return settledMeanwhile();
        if (moved->deposit > Tugriks()) take(*moved);
    }
    if (!request.follows.isEmpty()) {
        const auto missed = readAppointment(database_, request.follows);
        if (!missed || !deposits_.hasLeft(*missed)) return settledMeanwhile();
        take(*missed);
        // Needs the id of the new booking, which `book` therefore gives before anything is queued.
        deposits_.takeAlong(*missed, request.id);
    }
    // Comes last, because the checks above may still refuse. `queueBooking` can't refuse after
    // this, since a replaced booking has set `isPaidAhead`.
    if (replaced) putWholeAside(database_, *replaced);
    return {};
}

// Keeps the greatest id, compared as text, among the hours of the visit that this till knows from
// elsewhere. A former hour that another till booked counts itself; one that was booked here passes
// on what was noted for it. So if A was booked here with K noted, moving A compares K and not A.
// Without a former hour nothing is stored.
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
            if (auto refusal = deposits_.take(request)) return refusal;
        }
        // Has to follow `takeDepositAlong`, which may have filled in `moves` from the replaced
        // booking.
        noteKnownHours(request);
        // Half an hour later at the same person: the old hour holds a part of the new one.
        const auto moved = request.moves.isEmpty() ? std::nullopt : readAppointment(database_, request.moves);
        const bool overlaps = moved && isInTheWay(*moved, request);
        // From 10:00–11:00 to 10:30–11:30 the cancellation must be queued before the booking, or
        // the old hour would stand in the way of the new one. The operation's id goes back to
        // `book`, which asks for its verdict.
        if (overlaps) freeing = queueState(request.moves, AppointmentState::cancelled, request.id);
        // Moves of a booking that is refused fall with it: it is the first of its group.
        enqueueOutboxOperation(database_, {u"appointment.book"_s, now(), appointmentBookPayload(request),
                                           request.id, request.id});
        // In its group the old hour is given up with the new one, or not at all.
        if (moved && !overlaps) queueState(request.moves, AppointmentState::cancelled, request.id);
        // So is any that a refused change before this one has left them.
        for (const QString& other : readHoursLeftBehind(database_, request.moves))
            queueState(other, AppointmentState::cancelled, request.id);
        return {};
    });
}

Task<AppointmentBook::Result> AppointmentBook::book(BookingRequest request) {
    // The id is needed first: it names the operation and its group, and is the entry in the list
    // of those on their way.
    if (request.id.isEmpty()) request.takeId();
    request.branchId = host_.answer(CurrentBranchQuery{})->id;
    request.customerName = request.customerName.trimmed();
    request.note = request.note.trimmed();
    // Keeps digits alone: "(11) 22-33" becomes "112233".
    request.customerPhone.removeIf([](QChar character) { return !character.isDigit(); });
    const auto& person = *host_.answer(SignedInStaffQuery{});
    if (!request.staffId && person) request.staffId = person->staffId;
    std::vector<Product> services;
    // A service that the catalogue lacks stays in the request but adds nothing to the price that
    // limits the deposit below.
    for (const auto& [productId, minutes] : request.services) {
        const Product* service = host_.answer(CatalogProductsQuery{})->find(productId);
        if (service) services.push_back(*service);
    }
    // A deposit that comes along from an earlier hour was paid already and isn't measured against
    // the new price. For a new booking a deposit equal to the price passes.
    const bool isNew = request.replaces.isEmpty() && request.moves.isEmpty() && request.follows.isEmpty();
    if (isNew && request.deposit > tillPriceOf(services, priceRules(host_)))
        co_return Refusal{u"Урьдчилгаа үнээс их"_s, u"booking-sum-deposit"_s};
    // Nothing is awaited between this check and the queueing, so no other coroutine of the same
    // thread can book the hour in between.
    if (auto refusal = refusalOf(request)) co_return refusal;

    // Must exist before the booking is queued and live until the end: while the id is listed, the
    // refused bookings leave it out, and the guest isn't reported twice.
    const OnItsWay onItsWay(onTheirWay_, request.id);
    QString freeing;
    if (auto refusal = queueBooking(request, freeing)) co_return refusal;
    const OperationVerdict verdict = co_await host_.carryOut(HearVerdictCommand{{}, request.id, patience});
    if (verdict.kind != OperationVerdict::refused) co_return std::nullopt;
    // Whose old hour is gone, too, stays among the refused, with what they paid.
    const auto isRefused = [this](const QString& id) {
        return readVerdict(database_, id).kind == OperationVerdict::refused;
    };
    // The old hour is gone if its cancellation was queued first and wasn't refused. It is gone as
    // well if that step was refused but the old booking itself was too. Example: 10:00 moves to
    // 10:30, the step is accepted and the booking refused; the guest then has neither hour, and
    // the clearing up below is skipped.
    const bool isFreed = !freeing.isEmpty() && (!isRefused(freeing) || isRefused(request.moves));
    if (!isFreed) {
        // Takes back what `queueBooking` did for this request, including the replaced booking that
        // was put aside there. In one transaction, so that no deposit is left without its booking.
        database_.transaction([&] {
            deposits_.forget(request.id);
            putAside(database_, request.id);
            if (!request.replaces.isEmpty()) takeUpAgain(database_, request.replaces);
        });
    }
    // Whoever was faster stands in the calendar before another time is chosen.
    news_.start(host_.carryOut(SyncPullCommand()), u"hear who has the hour"_s);
    Refusal refusal = timeRefusal(verdict.reasonCode);
    refusal.text = request.customerName + u": "_s + refusal.text;
    co_return refusal;
}

// Only queues the step. The new state shows because reading an appointment plays the outbox over
// its row.
QString AppointmentBook::queueState(const QString& id, AppointmentState state, std::optional<QString> group) {
    // Only a refused booking may hold up its moves. What another till booked has none here.
    if (!group && isBookedHere(database_, id)) group = id;
    return enqueueOutboxOperation(
        database_, {u"appointment.state"_s, now(), Json{{"id", id}, {"state", wireText(state)}}, group});
}

AppointmentBook::Result AppointmentBook::move(const QString& id, AppointmentState state, DepositEnd deposit) {
    const auto appointment = readAppointment(database_, id);
    if (!appointment || !canMoveBookingTo(appointment->state, state))
        return Refusal{u"Төлөв солигдсонгүй"_s, {}};
    const bool isOver = state == AppointmentState::noShow || state == AppointmentState::cancelled;
    // Taken from the state before the step. The loop below follows a chain: if C was to replace B,
    // and B to replace A, with both cancellations still pending, it queues B and then A again
    // outside those groups.
    const bool wasExpected = appointment->state == AppointmentState::booked;
    auto refusal = database_.transaction([&]() -> Result {
        if (isOver) {
            // Comes before any step is queued, as ending the deposit may be refused.
            if (auto refusal = deposits_.end(*appointment, deposit)) return refusal;
        }
        queueState(id, state);
        // They came at this hour, or won't come at all: the old one goes also where the server refuses this
        // one.
        for (QString old = wasExpected ? readWaitingToGo(database_, id) : QString(); !old.isEmpty();
             old = readWaitingToGo(database_, old))
            queueState(old, AppointmentState::cancelled);
        // Nor at any that a refused change has left them, or, once they are here, another desk.
        QStringList others;
        // On arrival every other hour of the visit that is still booked goes. When the guest
        // doesn't come, only those go that this till had already tried to give up.
        if (state == AppointmentState::arrived) others = readOtherHours(database_, id);
        if (isOver) others = readHoursLeftBehind(database_, id);
        for (const QString& other : others)
            queueState(other, AppointmentState::cancelled);
        return {};
    });
    // The next desk mustn't give up who sits here, nor pay a deposit back once more.
    if (!refusal) news_.start(host_.carryOut(PushNowCommand()), u"tell who has come or gone"_s);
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

// Tries both steps in turn from the state reached so far and skips what isn't allowed, so a guest
// who is already being served gets the last one alone. A receipt without an appointment finds none
// and changes nothing. Storing the sale is what makes `setVisitLines` refuse afterwards.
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
    deposits_.giveRest(*appointment, receipt);
}

// Reads the database anew instead of asking `refused_`, so that a caller within a transaction sees
// the present state. Those on their way aren't found.
std::optional<RefusedBooking> AppointmentBook::findRefused(const QString& operationId) const {
    for (RefusedBooking& each : readRefusedBookings(database_, deposits_, *onTheirWay_)) {
        if (each.operationId == operationId) return std::move(each);
    }
    return {};
}

// The second lookup, inside the transaction, keeps a deposit from being ended twice: when two
// screens settle the same booking, the later one finds nothing.
AppointmentBook::Result AppointmentBook::settleRefused(const RefusedBooking& booking, DepositEnd deposit) {
    return database_.transaction([&]() -> Result {
        const auto present = findRefused(booking.operationId);
        if (!present) return settledMeanwhile();
        if (auto refusal = deposits_.end(booking.appointment, deposit)) return refusal;
        putWholeAside(database_, *present);
        return {};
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
    if (!refusal) news_.start(host_.carryOut(PushNowCommand()), u"tell which hour a guest has"_s);
    return refusal;
}

}  // namespace zeq
