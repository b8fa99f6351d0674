/*
 * Keeps the rules of an appointment: which state may follow which, when it can be paid, how it
 * gets its id, and how a request becomes a record or JSON. appointmentBookPayload() writes the
 * format that appointmentFromBookPayload() reads, so a key changed in one must change in the
 * other. The reader rebuilds a request and passes it to appointmentFromRequest(), so both ways
 * lead to the same kind of record. Requests carry no names or prices of services; fillInServices()
 * adds those from the catalogue.
 */
#include "app/bookings/appointment.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

// The last part of an id, which nothing but chance makes.
constexpr qsizetype visitKeyLength = 12;

template <>
std::span<const Name<AppointmentState>> namesOf<AppointmentState>() {
    using enum AppointmentState;
    // The second column is the text on the wire and the third is what people read, so a label can
    // be reworded without touching the data.
    static constexpr Name<AppointmentState> names[] = {{booked, u"booked", u"Захиалсан"},
                                                       {arrived, u"arrived", u"Ирсэн"},
                                                       {inService, u"in_service", u"Үйлчилж байна"},
                                                       {done, u"done", u"Дууссан"},
                                                       {noShow, u"no_show", u"Ирээгүй"},
                                                       {cancelled, u"cancelled", u"Цуцалсан"}};
    return names;
}

template <>
std::span<const Name<DepositMethod>> namesOf<DepositMethod>() {
    using enum DepositMethod;
    static constexpr Name<DepositMethod> names[] = {
        {cash, u"cash", u"Бэлэн"}, {card, u"card", u"Карт"}, {transfer, u"transfer", u"Шилжүүлэг"}};
    return names;
}

std::vector<AppointmentState> nextBookingStatuses(AppointmentState from) {
    using enum AppointmentState;
    // A person who has arrived can't become a no-show, and a service that has begun can only be
    // finished. The empty list at the end marks the final states: done, no-show and cancelled.
    if (from == booked) return {arrived, noShow, cancelled};
    if (from == arrived) return {inService, cancelled};
    if (from == inService) return {done};
    return {};
}

bool isGivenUp(AppointmentState state) {
    return state == AppointmentState::noShow || state == AppointmentState::cancelled;
}

bool canMoveBookingTo(AppointmentState from, AppointmentState to) {
    return std::ranges::count(nextBookingStatuses(from), to) > 0;
}

bool takesTime(AppointmentState state) {
    // Relies on the order in which the enum declares its states: those that still hold their time
    // come first, up to inService. A new state's place there decides what this returns, and the
    // same goes for canBePaid().
    return state <= AppointmentState::inService;
}

bool Appointment::canBePaid() const {
    // An appointment that has an order already can't be paid a second time. After a no-show or a
    // cancellation cameHere decides, so somebody who came and then cancelled can still pay;
    // otherwise it takes at least an arrival.
    return !orderId && (isGivenUp(state) ? cameHere : state >= AppointmentState::arrived);
}

QString Appointment::serviceNames() const {
    QStringList names;
    for (const AppointmentService& service : services)
        names << service.name;
    return names.join(u" + "_s);
}

Instant BookingRequest::endsAt() const {
    // The services run one after another: 30 and 45 minutes from 10:00 end at 11:15. Without
    // services the end equals the start.
    std::chrono::minutes length{0};
    for (const Service& service : services)
        length += std::chrono::minutes(service.minutes);
    return startsAt + length;
}

QString visitKeyOf(const QString& appointmentId) {
    return appointmentId.right(visitKeyLength);
}

void BookingRequest::takeId() {
    // The first that is set wins: moves, then follows, then replaces. If none is, former is empty,
    // fails the UUID test below and the id is wholly new.
    const QString former = !moves.isEmpty() ? moves : !follows.isEmpty() ? follows : replaces;
    if (!isUuid(former)) return void(id = newUuidV7());
    // It also sorts behind that one, though the clock of the till that gave it may be ahead.
    const Instant given(milliseconds((former.first(8) + former.mid(9, 4)).toLongLong(nullptr, 16)));
    // The first 12 hex digits of a version 7 UUID are its time in milliseconds. If the former id
    // was given at .500 and this clock says .200, the new one takes .501. Its last 12 characters
    // are then swapped for the former's, so visitKeyOf() gives the same key for both.
    id = newUuidV7(std::max(now(), given + 1ms)).chopped(visitKeyLength) + visitKeyOf(former);
}

Appointment appointmentFromRequest(const BookingRequest& request) {
    Appointment appointment{.id = request.id,
                            .branchId = request.branchId,
                            .resourceId = request.resourceId,
                            .customerName = request.customerName,
                            .customerPhone = request.customerPhone,
                            .note = request.note,
                            .customerId = request.customerId,
                            .startsAt = request.startsAt,
                            .endsAt = request.endsAt()};
    // An amount without a method, or a method without an amount, is no deposit. The payload
    // applies the same test, so record and message agree.
    if (request.deposit > Tugriks() && request.depositMethod) {
        appointment.deposit = request.deposit;
        appointment.depositMethod = request.depositMethod;
    }
    for (const auto& [productId, minutes] : request.services)
        appointment.services.push_back({.productId = productId, .minutes = minutes});
    return appointment;
}

Json appointmentBookPayload(const BookingRequest& request) {
    Json payload{{"id", request.id}, {"branch_id", request.branchId}, {"resource_id", request.resourceId}};
    // Optional parts are left out rather than sent empty, and the reader turns a missing key back
    // into an empty value.
    if (request.customerId) payload["customer_id"] = *request.customerId;
    payload["customer_name"] = request.customerName;
    if (!request.customerPhone.isEmpty()) payload["customer_phone"] = request.customerPhone;
    payload["starts_at"] = isoText(request.startsAt);
    payload["services"] = Json::array();
    for (const auto& [productId, minutes] : request.services)
        payload["services"].push_back({{"product_id", productId}, {"duration_minutes", minutes}});
    if (!request.note.isEmpty()) payload["note"] = request.note;
    if (request.deposit > Tugriks() && request.depositMethod) {
        payload["deposit"] = {{"amount", moneyJson(request.deposit)},
                              {"method", wireText(*request.depositMethod)}};
    }
    if (request.staffId) payload["staff_id"] = *request.staffId;
    return payload;
}

std::optional<Appointment> appointmentFromBookPayload(const Json& payload) {
    const Fields fields(payload, {}, Fields::lenient);
    const auto id = fields.optionalText("id"), branch = fields.optionalText("branch_id"),
               resource = fields.optionalText("resource_id"), name = fields.optionalText("customer_name");
    const auto startsAt = fields.optionalTime("starts_at");
    // Without these nothing can be placed in the calendar, so the whole payload is given up. The
    // services must be an array, but an empty one will do.
    if (!id || !branch || !resource || !name || !startsAt || !fields.member("services").is_array()) return {};
    BookingRequest request{.id = *id,
                           .branchId = *branch,
                           .resourceId = *resource,
                           .customerName = *name,
                           .customerPhone = fields.optionalText("customer_phone").value_or(QString()),
                           .note = fields.optionalText("note").value_or(QString()),
                           .customerId = fields.optionalText("customer_id"),
                           .startsAt = *startsAt};
    for (const Fields& service : fields.optionalObjects("services")) {
        const auto product = service.optionalText("product_id");
        const auto minutes = service.optionalInteger("duration_minutes");
        // An entry that lacks its product or its minutes is skipped, and the others still count.
        if (product && minutes) request.services.push_back({*product, int(*minutes)});
    }
    const auto deposit = fields.optionalObject("deposit");
    const auto amount = deposit ? deposit->optionalObject("amount") : std::nullopt;
    if (amount) {
        request.deposit = Tugriks(amount->optionalInteger("amount").value_or(0));
        // A missing or unknown method leaves no method here, and appointmentFromRequest() then
        // leaves the deposit out.
        request.depositMethod = fromWire<DepositMethod>(deposit->optionalText("method").value_or(QString()));
    }
    return appointmentFromRequest(request);
}

void fillInServices(std::vector<Appointment>& appointments, const ProductList& products) {
    for (Appointment& appointment : appointments) {
        for (AppointmentService& service : appointment.services) {
            // An empty name marks a service that is still to be filled in; one that has a name
            // keeps its price too.
            if (!service.name.isEmpty()) continue;
            const Product* product = products.find(service.productId);
            service.name = product ? product->name : u"—"_s;
            service.price = product ? product->price : Tugriks();
        }
    }
}

std::vector<Appointment> bookingsOnDay(const std::vector<Appointment>& appointments, QDate day) {
    std::vector<Appointment> found;
    std::ranges::copy_if(appointments, std::back_inserter(found), [&](const Appointment& each) {
        // Ends at the start of the next day and not 24 hours on, which also fits days when the
        // clocks change. An appointment from 23:30 to 00:30 is found on both days.
        return each.overlaps(startOfDay(day), startOfDay(day.addDays(1)));
    });
    // Stable, so appointments that start together keep the order in which they were given.
    std::ranges::stable_sort(found, {}, &Appointment::startsAt);
    return found;
}

}  // namespace zeq
