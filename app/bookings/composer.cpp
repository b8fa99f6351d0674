/*
 * Holds a booking while it is being made and works out what it comes to. A draft starts empty or
 * from an existing appointment, lives in the shared panel and is edited through ShownDraft.
 * DraftFacts then derives day, free times, taker, price and deposit from the draft and the current
 * data, without changing either. Once its `missing` is empty, request() turns both into what is
 * sent to be booked.
 */
#include "app/bookings/composer.h"

#include <algorithm>

#include "app/bookings/booking_texts.h"
#include "app/bookings/deposits.h"
#include "app/core/dots.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

const QString anybody = u"Хэн ч болно"_s;
constexpr auto quarter = 15min;

/// A time is offered until it begins. Who was promised it keeps it while its quarter runs: the guest stands
/// here, and their name is still being typed.
Instant offeredFrom(const AppointmentDraft& draft, Instant now) {
    // A start at 10:00 is still offered at 10:07, since this gives 10:00. From 10:15 on it gives
    // the present moment, and the start drops out. For a start still to come, min() gives the
    // present too.
    return draft.start && now - *draft.start < quarter ? std::min(now, *draft.start) : now;
}

// A single match is taken even if the draft names nobody or somebody else. Among several, only the
// one whose id the draft holds counts.
std::optional<FoundMember> customerOf(const AppointmentDraft& draft, const std::vector<FoundMember>& found) {
    if (draft.isNewCustomer) return {};
    for (const FoundMember& member : found) {
        if (member.id == draft.customerId || found.size() == 1) return member;
    }
    return {};
}

}  // namespace

// Start and deposit stay unset, so a new time must be chosen. Services without a product id are
// left out, because DraftFacts finds services by that id.
AppointmentDraft draftAgain(const Appointment& appointment) {
    AppointmentDraft draft{.phone = appointment.customerPhone,
                           .name = appointment.customerName,
                           .customerId = appointment.customerId,
                           .resourceId = appointment.resourceId,
                           // Mostly it is another hour of the same day.
                           .day = businessDay(appointment.startsAt)};
    for (const AppointmentService& service : appointment.services) {
        if (!service.productId.isEmpty()) draft.serviceIds << service.productId;
    }
    return draft;
}

static AppointmentDraft draftWithDeposit(const Appointment& appointment) {
    AppointmentDraft draft = draftAgain(appointment);
    if (appointment.deposit <= Tugriks()) return draft;
    draft.isPaidAhead = true;
    draft.deposit = appointment.deposit;
    // The method must be set, because DraftFacts counts a deposit only for a draft that has one.
    draft.depositMethod = appointment.depositMethod.value_or(DepositMethod::cash);
    return draft;
}

AppointmentDraft draftMoving(const Appointment& appointment) {
    AppointmentDraft draft = draftWithDeposit(appointment);
    draft.moves = appointment.id;
    return draft;
}

AppointmentDraft draftFollowing(const Appointment& appointment) {
    AppointmentDraft draft = draftWithDeposit(appointment);
    draft.follows = appointment.id;
    return draft;
}

// A chosen start decides over `day`, and an invalid day means today. A draft left open since
// yesterday moves on to today.
QDate dayOf(const AppointmentDraft& draft, Instant now) {
    const QDate today = businessDay(now);
    return draft.start ? std::max(businessDay(*draft.start), today)
                       : std::max(draft.day.isValid() ? draft.day : today, today);
}

// While the calendar or a visit shows, this gives an empty draft, so change() on such a panel
// opens a new one.
AppointmentDraft ShownDraft::operator*() const {
    const auto* draft = std::get_if<AppointmentDraft>(&*panel_);
    return draft ? *draft : AppointmentDraft();
}

// Edits a copy and sets the panel once, so nobody sees a half-edited draft.
void ShownDraft::change(const std::function<void(AppointmentDraft&)>& edit) {
    AppointmentDraft draft = **this;
    edit(draft);
    panel_.set(std::move(draft));
}

void ShownDraft::close() {
    const QString visitId = (**this).visitId;
    panel_.set(visitId.isEmpty() ? BookingPanel() : VisitTarget{visitId});
}

// The initializers build on each other: `wish` needs `day`, and `customerName` needs `customer`.
// Their order of declaration in the struct has to keep that.
DraftFacts::DraftFacts(const AppointmentDraft& draft, const Inputs& inputs)
    : day(dayOf(draft, inputs.now)),
      wish{.day = day, .hours = inputs.hours.forDay(day)},
      customer(customerOf(draft, inputs.found)),
      customerName(customer ? customer->name : draft.name.trimmed()) {
    const auto resourceWith = [&](const QString& id) -> const BookingResource* {
        const auto found = std::ranges::find(inputs.resources, id, &BookingResource::id);
        // An inactive column counts as not found, so a draft that asks for it falls back to
        // anybody.
        return found == inputs.resources.end() || !found->active ? nullptr : &*found;
    };
    const BookingResource* asked = resourceWith(draft.resourceId);
    if (asked) wish.resourceId = asked->id;
    for (const QString& id : draft.serviceIds) {
        const Product* service = inputs.products.find(id);
        // Services that were withdrawn or have no positive duration drop out of the wish, and so
        // out of time, price and request.
        const bool isOffered = service && service->active && service->durationMinutes.value_or(0) > 0;
        if (isOffered) wish.services.push_back(*service);
    }
    std::vector<Appointment> others = inputs.appointments;
    // Its hour is free for whoever gives it up.
    std::erase_if(others, [&](const Appointment& each) { return each.id == draft.moves; });
    times = freeSlotsForDay(wish, bookingCandidates(wish, inputs.resources), others,
                            offeredFrom(draft, inputs.now));
    for (const BookingSlot& slot : times) {
        // A start that is no longer offered, or for which nobody is free, leaves `chosen` empty
        // although the draft still holds it.
        if (slot.start == draft.start && !slot.resourceId.isEmpty()) chosen = slot;
    }
    const BookingResource* taker = chosen ? resourceWith(chosen->resourceId) : asked;
    resourceId = taker ? taker->id : QString();
    resourceName = taker ? taker->name : anybody;
    price = tillPriceOf(wish.services, inputs.prices);
    // Without a method the deposit stays zero, whatever was typed. With one and nothing typed, a
    // price of 50 000 gives 10 000.
    if (draft.depositMethod) deposit = draft.deposit.value_or(usualDeposit(price));
    // What was paid earlier may exceed the new price, as it isn't taken again. Without services
    // there is no price to compare with.
    if (!draft.isPaidAhead && !wish.services.empty() && deposit > price)
        depositProblem = u"Урьдчилгаа үнээс их"_s;

    const bool hasFree =
        std::ranges::any_of(times, [](const auto& slot) { return !slot.resourceId.isEmpty(); });
    if (!wish.hours.isOpen())
        timesNote = u"Амарна"_s;
    else if (wish.minutes() == 0)
        timesNote = u"Үйлчилгээ сонгоно уу"_s;
    else if (hasFree)
        timesNote =
            withDots({asked ? asked->name : anybody, formatDurationMinutes(wish.minutes()) + u" сул цаг"_s});
    else
        timesNote = u"Сул цаг алга"_s;

    // Only the first gap is named, in this order. With none left, `missing` takes over the
    // deposit's problem, which may be empty.
    if (customerName.isEmpty())
        missing = u"Нэр оруулна уу"_s;
    else if (wish.services.empty())
        missing = u"Үйлчилгээ сонгоно уу"_s;
    else if (!chosen)
        missing = u"Цаг сонгоно уу"_s;
    else
        missing = depositProblem;
}

bool DraftFacts::isFreeAt(Instant start) const {
    return std::ranges::any_of(
        times, [&](const BookingSlot& slot) { return slot.start == start && !slot.resourceId.isEmpty(); });
}

// Call it only when `missing` is empty: without a chosen start, value() throws.
BookingRequest DraftFacts::request(const AppointmentDraft& draft) const {
    BookingRequest request{.resourceId = resourceId,
                           .customerName = customerName,
                           .customerPhone = draft.phone,
                           .startsAt = chosen.value().start,
                           .deposit = deposit,
                           .replaces = draft.replaces,
                           .moves = draft.moves,
                           .follows = draft.follows};
    // Who was known before stays known without a line, too.
    if (!draft.isNewCustomer) request.customerId = customer ? std::optional(customer->id) : draft.customerId;
    // A typed deposit of zero sends no method either.
    if (deposit > Tugriks()) request.depositMethod = draft.depositMethod;
    // The duration can be read without a test, because the constructor let in only services that
    // have one.
    for (const Product& service : wish.services)
        request.services.push_back({service.id, int(*service.durationMinutes)});
    return request;
}

}  // namespace zeq
