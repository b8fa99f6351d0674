/*
 * Applies the queued operations for appointments, order numbers and paused items. Each function
 * reads the request's body, refuses by throwing, and otherwise writes its records to the book.
 * Booking checks products, opening hours and the resource's other appointments before its first
 * write. Later changes of state go through moved, which holds appointments and order numbers to
 * the steps that their callers list.
 */
#include "tests/shop/endpoints.h"

namespace zeq::shop {

namespace {

bool isOpen(const Ask& ask, const QString& branch, Instant from, Instant to) {
    // Qt counts the days from Monday as 1, the stored weekday from 0.
    int weekday = businessDay(from).dayOfWeek() - 1;
    for (const auto& [id, hours] : ask.book().rows(u"branch_hours"_s)) {
        if (textOf(hours, "branch_id") != branch || integerOf(hours, "weekday") != weekday) continue;
        int start = minuteOfDay(from);
        auto length = std::chrono::duration_cast<std::chrono::minutes>(to - from).count();
        // A null opens_minute means closed all day. With hours from 540 to 1080, a start at 1050
        // for 60 minutes ends at 1110 and doesn't fit. Adding the length to the start lets the end
        // run on past midnight instead of beginning again at 0.
        return !hours["opens_minute"].is_null() && start >= hours["opens_minute"].get<int>() &&
               start + length <= hours["closes_minute"].get<int>();
    }
    // A branch without a row for that weekday takes bookings at any time.
    return true;
}

bool isTaken(const Ask& ask, const QString& id, const QString& resource, const QString& from,
             const QString& to) {
    // Appointments that are done, cancelled or no_show no longer hold their slot.
    static const Json busy = {"booked", "arrived", "in_service"};
    return std::ranges::any_of(ask.book().rows(u"appointment"_s), [&](const auto& row) {
        const Json& other = row.second;
        // The appointment's own id is left out, so that it doesn't collide with itself. Both
        // comparisons are strict: an appointment that ends at 10:00 leaves 10:00 free. The times
        // are compared as text, so they all need the form that isoText gives.
        return row.first != id && textOf(other, "resource_id") == resource &&
               std::ranges::find(busy, other["state"]) != busy.end() && textOf(other, "starts_at") < to &&
               textOf(other, "ends_at") > from;
    });
}

void addServices(Ask& ask, const QString& appointment) {
    int sort = 0;
    for (const Json& wanted : ask.body.value("services", Json::array())) {
        const Json& product = needed(ask, "product", textOf(wanted, "product_id"));
        // The ids derive from the appointment and the position, so writing the same services again
        // replaces the rows instead of adding more. Name and price are copied from the product, so
        // a later change of it leaves the booking as it was.
        ask.book().put(u"appointment_service"_s, derivedId(appointment + QString::number(sort)),
                       {{"appointment_id", appointment},
                        {"branch_id", ask.text("branch_id")},
                        {"product_id", product["id"]},
                        {"name", product["name"]},
                        {"duration_minutes", integerOf(wanted, "duration_minutes")},
                        {"price_amount", product["price_amount"]},
                        {"price_currency", "MNT"},
                        {"price_exponent", 0},
                        {"sort", sort}});
        ++sort;
    }
}

Json bookAppointment(Ask& ask) {
    QString id = ask.text("id");
    QString branch = ask.text("branch_id");
    QString resource = ask.text("resource_id");
    needed(ask, "booking_resource", resource);
    auto starts = parseIso(ask.text("starts_at"));
    if (!starts || id.isEmpty()) throw Refused{400, u"booking.starts_at"_s};
    int minutes = 0;
    // Looks up each product before anything is written, so that addServices doesn't meet a missing
    // one after the appointment is stored. The durations add up to the end: 30 and 45 minutes from
    // 10:00 give 11:15.
    for (const Json& wanted : ask.body.value("services", Json::array())) {
        needed(ask, "product", textOf(wanted, "product_id"));
        minutes += int(integerOf(wanted, "duration_minutes"));
    }
    Instant ends = *starts + std::chrono::minutes(minutes);
    if (!isOpen(ask, branch, *starts, ends)) throw Refused{409, u"booking.closed"_s};
    if (isTaken(ask, id, resource, isoText(*starts), isoText(ends)))
        throw Refused{409, u"booking.slot_taken"_s};
    Json deposit = ask.body.value("deposit", Json::object());
    ask.book().put(u"appointment"_s, id,
                   {{"branch_id", branch},
                    {"resource_id", resource},
                    {"customer_id", ask.body.value("customer_id", Json())},
                    {"customer_name", ask.text("customer_name")},
                    {"customer_phone", ask.text("customer_phone")},
                    {"starts_at", isoText(*starts)},
                    {"ends_at", isoText(ends)},
                    {"state", "booked"},
                    {"note", ask.text("note")},
                    {"deposit_amount", moneyOf(deposit, "amount")},
                    {"deposit_currency", "MNT"},
                    {"deposit_exponent", 0},
                    {"deposit_method", deposit.value("method", Json())},
                    {"device_id", ask.deviceId()},
                    {"staff_id", ask.actor()}});
    addServices(ask, id);
    return {{"appointment_id", id}};
}

// One state and the states that may follow it.
struct Step {
    const char* from;
    std::vector<const char*> to;
};

/// Refuses a step that leads nowhere; the same state again is no step.
Json moved(Json record, const QString& state, std::initializer_list<Step> steps, const char* refusal) {
    // The record is a copy, so the book stays unchanged until the caller puts it. A state without
    // a step of its own is final, and asking for the current state again is refused unless a step
    // lists it.
    for (const Step& step : steps)
        if (record["state"] == step.from &&
            std::ranges::any_of(step.to, [&](const char* to) { return state == QLatin1StringView(to); })) {
            record["state"] = state;
            return record;
        }
    throw Refused{409, QLatin1StringView(refusal), state};
}

Json moveAppointment(Ask& ask) {
    // From done, no_show and cancelled no step leads on, and an appointment in service can only
    // become done.
    Json appointment = moved(needed(ask, "appointment", ask.text("id")), ask.text("state"),
                             {{"booked", {"arrived", "no_show", "cancelled"}},
                              {"arrived", {"in_service", "cancelled"}},
                              {"in_service", {"done"}}},
                             "booking.invalid_state");
    ask.book().put(u"appointment"_s, ask.text("id"), appointment);
    return Json::object();
}

Json openNumber(Ask& ask) {
    for (const auto& [id, other] : ask.book().rows(u"order_number"_s)) {
        // A key that the body lacks compares as null. The state isn't looked at, so a number that
        // was handed over or cancelled stays taken for its branch, business date and prefix.
        auto same = [&](const char* key) { return other[key] == ask.body.value(key, Json()); };
        if (same("branch_id") && same("business_date") && same("prefix") && same("number"))
            throw Refused{409, u"order_numbers.taken"_s};
    }
    Json number = ask.body;
    // Goes over the copied body, so that a state, device_id or created_at from the sender doesn't
    // count.
    number.update(
        {{"state", "preparing"}, {"device_id", ask.deviceId()}, {"created_at", isoText(ask.occurredAt)}});
    ask.book().put(u"order_number"_s, ask.text("id"), number);
    return Json::object();
}

Json moveNumber(Ask& ask) {
    QString state = ask.text("state");
    Json number = moved(needed(ask, "order_number", ask.text("id")), state,
                        {{"preparing", {"ready", "cancelled"}}, {"ready", {"handed", "cancelled"}}},
                        "order_numbers.invalid_state");
    // Takes the moment of the operation rather than the present one, as a queued operation can
    // arrive later than it happened.
    if (state == u"ready"_s) number["ready_at"] = isoText(ask.occurredAt);
    if (state == u"handed"_s) number["handed_at"] = isoText(ask.occurredAt);
    ask.book().put(u"order_number"_s, ask.text("id"), number);
    return Json::object();
}

QString pauseId(const Ask& ask) {
    // One id for a branch and product: pausing twice rewrites the same row, and resuming finds it
    // without a search.
    return derivedId(u"pause:"_s + ask.text("branch_id") + ask.text("product_id"));
}

Json pauseItem(Ask& ask) {
    needed(ask, "product", ask.text("product_id"));
    ask.book().put(u"item_pause"_s, pauseId(ask),
                   {{"branch_id", ask.text("branch_id")},
                    {"product_id", ask.text("product_id")},
                    {"paused_at", isoText(ask.occurredAt)},
                    {"staff_id", ask.actor()},
                    {"device_id", ask.deviceId()}});
    return Json::object();
}

Json resumeItem(Ask& ask) {
    // Removing a pause that isn't there does nothing, so resuming twice succeeds.
    ask.book().remove(u"item_pause"_s, pauseId(ask));
    return Json::object();
}

constexpr Operation operations[] = {
    {"appointment.book", bookAppointment},
    {"appointment.state", moveAppointment},
    {"order_number.open", openNumber},
    {"order_number.state", moveNumber},
    {"item.pause", pauseItem},
    {"item.resume", resumeItem},
};

}  // namespace

std::span<const Operation> bookingOperations() {
    return operations;
}

}  // namespace zeq::shop
