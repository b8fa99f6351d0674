/*
 * Carries out the operations on dining tables and their reservations, which tableOperations hands
 * out as pairs of a name and a function. Each function reads its input from the Ask, writes rows
 * of the book and throws Refused where the state forbids the step. A table is held while a row of
 * dining_table_state names it and has no released_at. claim and seat open such a row through hold;
 * release, update and putOrder get it from ownHold, which lets only the holding device through.
 * The id of that row is also the key of the table's open_table_order.
 */
#include "tests/shop/endpoints.h"

namespace zeq::shop {

namespace {

/// How the table is held now; null: it is free.
Json holderOf(const Ask& ask, const QString& table) {
    // hold writes no released_at, so a state counts as open until release adds one.
    for (const auto& [id, state] : ask.book().rows(u"dining_table_state"_s))
        if (textOf(state, "table_id") == table && textOf(state, "released_at").isEmpty()) return state;
    return nullptr;
}

// A free table and one held by another device are refused alike. The result is a copy: changes to
// it count only after keep.
Json ownHold(Ask& ask) {
    Json state = holderOf(ask, ask.text("table_id"));
    if (state.is_null() || textOf(state, "device_id") != ask.deviceId())
        throw Refused{409, u"tables.not_held"_s};
    return state;
}

void keep(Ask& ask, const Json& state) {
    ask.book().put(u"dining_table_state"_s, textOf(state, "id"), state);
}

// A device that holds the table already keeps the state's id, so an order stored under that id
// still belongs to it; opened_at is set anew.
Json hold(Ask& ask, const QString& table, Json more) {
    const Json& record = needed(ask, "dining_table", table);
    Json held = holderOf(ask, table);
    if (!held.is_null() && textOf(held, "device_id") != ask.deviceId())
        throw Refused{409, u"tables.held_elsewhere"_s};
    Json state{{"id", held.is_null() ? newId() : textOf(held, "id")},
               {"table_id", table},
               {"branch_id", record["branch_id"]},
               {"device_id", ask.deviceId()},
               {"device_name", ask.device["display_name"]},
               {"staff_id", ask.actor()},
               {"opened_at", isoText(ask.occurredAt)}};
    // Comes after the common fields, so a field in more wins over one of the same name.
    state.update(more);
    keep(ask, state);
    return {{"state_id", state["id"]}};
}

Json claim(Ask& ask) {
    return hold(ask, ask.text("table_id"), {{"guests", ask.body.value("guests", Json())}});
}

// The row stays in the book with its released_at, so the next claim gets a new id. The order is
// removed under the old one.
Json release(Ask& ask) {
    Json state = ownHold(ask);
    state.update({{"released_at", isoText(ask.occurredAt)}, {"release_reason", ask.text("reason")}});
    keep(ask, state);
    ask.book().remove(u"open_table_order"_s, textOf(state, "id"));
    return Json::object();
}

// Fields that the body doesn't name stay as they are.
Json update(Ask& ask) {
    Json state = ownHold(ask);
    if (ask.body.contains("guests")) state["guests"] = ask.body["guests"];
    // true stores the time of the request; false or another value stores null, which takes the
    // request back.
    if (ask.body.contains("bill_requested"))
        state["bill_requested_at"] =
            ask.body["bill_requested"] == true ? Json(isoText(ask.occurredAt)) : Json();
    keep(ask, state);
    return Json::object();
}

// Marks the state of the table that was opened last, released or not, and whichever device held
// it. The times are compared as texts, so they must all have the form that isoText gives. A table
// without a state is no error.
Json cleaned(Ask& ask) {
    Json last;
    for (const auto& [id, state] : ask.book().rows(u"dining_table_state"_s))
        if (textOf(state, "table_id") == ask.text("table_id") &&
            textOf(state, "opened_at") > textOf(last, "opened_at"))
            last = state;
    if (last.is_null()) return Json::object();
    last["cleaned_at"] = isoText(ask.occurredAt);
    keep(ask, last);
    return Json::object();
}

// The id is derived from day and table, so a second assignment for the same day replaces the
// first. An entry without staff_id stores null.
Json assign(Ask& ask) {
    QString day = ask.text("business_date");
    for (const Json& entry : ask.body.value("assignments", Json::array())) {
        QString table = textOf(entry, "table_id");
        needed(ask, "dining_table", table);
        ask.book().put(u"table_assignment"_s, derivedId(u"assignment:"_s + day + table),
                       {{"business_date", day},
                        {"branch_id", ask.text("branch_id")},
                        {"table_id", table},
                        {"staff_id", entry.value("staff_id", Json())},
                        {"assigned_at", isoText(ask.occurredAt)},
                        {"assigned_by_staff_id", ask.actor()},
                        {"device_id", ask.deviceId()}});
    }
    return Json::object();
}

/// A late order never replaces a newer one: its number tells.
Json putOrder(Ask& ask) {
    Json state = ownHold(ask);
    QString id = textOf(state, "id");
    const Json* known = ask.book().find(u"open_table_order"_s, id);
    // An equal number is dropped too, and the answer is the same as for a stored order: after 5,
    // another 5 or a 4 changes nothing, a 6 replaces it.
    if (known && integerOf(*known, "seq") >= integerOf(ask.body, "seq")) return Json::object();
    Json order = ask.body;
    // These replace what the body says under the same names; staff_id is that of the hold, not of
    // whoever sends the order.
    order.update({{"branch_id", state["branch_id"]},
                  {"state_id", id},
                  {"device_id", ask.deviceId()},
                  {"device_name", ask.device["display_name"]},
                  {"staff_id", state["staff_id"]}});
    ask.book().put(u"open_table_order"_s, id, order);
    return Json::object();
}

Json book(Ask& ask) {
    const Json& table = needed(ask, "dining_table", ask.text("table_id"));
    auto starts = parseIso(ask.text("starts_at"));
    if (!starts) throw Refused{400, u"reservations.starts_at"_s};
    // Without a reservation_id the operation's own id serves. With the id of a reservation that is
    // still booked, that one is changed.
    QString id = ask.text("reservation_id").isEmpty() ? ask.operationId : ask.text("reservation_id");
    const Json* known = ask.book().find(u"table_reservation"_s, id);
    if (known && (*known)["state"] != "booked") throw Refused{409, u"reservations.ended"_s};
    // Written anew from the parsed time, so that the comparisons below meet texts of one form.
    QString from = isoText(*starts);
    QString to = isoText(*starts + 2h);
    // Touching ends don't collide: beside a booking from 18:00 to 20:00, one at 20:00 passes and
    // one at 19:30 is refused. The reservation itself is skipped, so it can be moved by an hour.
    for (const auto& [key, other] : ask.book().rows(u"table_reservation"_s))
        if (key != id && other["table_id"] == table["id"] && other["state"] == "booked" &&
            textOf(other, "starts_at") < to && textOf(other, "ends_at") > from)
            throw Refused{409, u"reservations.slot_taken"_s};
    ask.book().put(u"table_reservation"_s, id,
                   {{"branch_id", table["branch_id"]},
                    {"table_id", table["id"]},
                    {"guest_name", ask.text("guest_name")},
                    {"phone", ask.text("phone")},
                    {"party_size", integerOf(ask.body, "party_size", 1)},
                    {"note", ask.text("note")},
                    {"starts_at", from},
                    {"ends_at", to},
                    {"state", "booked"}});
    return {{"reservation_id", id}};
}

// Only a booked reservation can end, and it ends once: a second call finds another state and is
// refused.
Json endBooking(Ask& ask, const char* state) {
    Json reservation = needed(ask, "table_reservation", ask.text("reservation_id"));
    if (reservation["state"] != "booked") throw Refused{409, u"reservations.ended"_s};
    reservation["state"] = state;
    reservation["ended_at"] = isoText(ask.occurredAt);
    ask.book().put(u"table_reservation"_s, textOf(reservation, "id"), reservation);
    return reservation;
}

Json seat(Ask& ask) {
    const Json& reservation = needed(ask, "table_reservation", ask.text("reservation_id"));
    QString table = textOf(reservation, "table_id");
    // Before endBooking: if another device holds the table, hold throws and the reservation stays
    // booked.
    Json answer =
        hold(ask, table, {{"reservation_id", reservation["id"]}, {"guests", reservation["party_size"]}});
    endBooking(ask, "seated");
    return answer;
}

// Whatever isn't no_show counts as cancelled.
Json end(Ask& ask) {
    endBooking(ask, ask.text("ending") == u"no_show"_s ? "no_show" : "cancelled");
    return Json::object();
}

constexpr Operation operations[] = {
    {"table.claim", claim},     {"table.release", release}, {"table.update", update},
    {"table.cleaned", cleaned}, {"table.assign", assign},   {"table.order_put", putOrder},
    {"reservation.book", book}, {"reservation.seat", seat}, {"reservation.end", end},
};

}  // namespace

std::span<const Operation> tableOperations() {
    return operations;
}

}  // namespace zeq::shop
