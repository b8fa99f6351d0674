/*
 * Answers the requests about staff and roles: hiring, changing and ending employment, PINs, and
 * who has which role. The table at the end leads each path to its handler, which gets the kind of
 * record as its second argument. Most handlers only prepare the body and leave the storing to the
 * shared record functions. Those that touch a PIN or a role check further rights first and store
 * last, so that a refusal leaves the book as it was.
 */
#include "app/core/text.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"
#include "tests/shop/secrets.h"

namespace zeq::shop {

namespace {

constexpr const char* permissions[] = {
    "locations.read", "locations.write",  "catalog.read",       "catalog.write",   "catalog.import",
    "inventory.read", "inventory.adjust", "inventory.transfer", "purchasing.read", "purchasing.write",
    "orders.create",  "orders.read",      "orders.read_all",    "orders.discount", "orders.void",
    "returns.create", "kitchen.void",     "payments.refund",    "fiscal.read",     "fiscal.retry",
    "tax.read",       "tax.write",        "customers.read",     "customers.write", "loyalty.read",
    "loyalty.write",  "staff.read",       "staff.write",        "staff.reset_pin", "shifts.read",
    "shifts.manage",  "roles.read",       "roles.write",        "reports.read",    "reports.export",
    "settings.read",  "settings.write",   "devices.read",       "audit.read"};

Json listPermissions(Ask&, const char*) {
    Json list = Json::array();
    for (const char* code : permissions)
        list.push_back({{"code", code}});
    return {{"permissions", list}};
}

// Takes exactly four digits and refuses all else with 400. The PIN stays text throughout, so
// "0042" keeps its zeros.
QString pinHash(const Ask& ask, const QString& pin) {
    static const QRegularExpression form(u"[0-9]{4}"_s);
    if (!matchesWhole(form, pin)) throw Refused{400, u"staff.pin"_s};
    return hashSecret(pin, ask.business.pinCost);
}

// These fields are for the handlers only and must not end up in the stored record. Whoever needs
// one has to read it before this call.
Json withoutSecrets(Json body) {
    for (const char* key : {"can_sign_in", "pin", "password", "new_password"})
        body.erase(key);
    return body;
}

Json createMember(Ask& ask, const char* kind) {
    QString pin = ask.text("pin");
    ask.body = withoutSecrets(ask.body);
    // Whatever roles the request names, a new member starts with none: they are given by setRole,
    // which checks the giver's rights. Without a PIN the hash is null.
    ask.body["role_ids"] = Json::array();
    ask.body["pin_hash"] = pin.isEmpty() ? Json() : Json(pinHash(ask, pin));
    return createRecord(ask, kind);
}

Json changeMember(Ask& ask, const char* kind) {
    // Read before it is stripped from the body. Left out, it counts as true; only an explicit
    // false takes away the PIN and the roles.
    bool maySignIn = ask.body.value("can_sign_in", true);
    ask.body = withoutSecrets(ask.body);
    if (!maySignIn) ask.body.update({{"pin_hash", nullptr}, {"role_ids", Json::array()}});
    return changeRecord(ask, kind);
}

/// Who may not grant rights gives none, and takes over none, that they don't hold themselves.
void needRightsOf(const Ask& ask, const Json& roleIds) {
    if (hasPermission(ask, "roles.write")) return;
    // Ids without a role in the book are passed over, and rights that begin with "menu." aren't
    // compared.
    for (const Json& id : roleIds)
        if (const Json* role = ask.book().find(u"roles"_s, id.get<QString>()))
            for (const Json& right : role->at("permissions"))
                if (const auto code = right.get<std::string>(); !code.starts_with("menu."))
                    needPermission(ask, code.c_str());
}

Json setPin(Ask& ask, const char* kind) {
    Json member = seenRecord(ask, kind);
    // Whoever sets somebody else's PIN could then sign in as them, so they must hold that member's
    // rights already. One's own PIN needs no such comparison.
    if (ask.parts[0] != ask.staffId()) needRightsOf(ask, member["role_ids"]);
    if (isOwner(ask.business, member) && !hasPermission(ask, ownersOnly.data()))
        throw Refused{403, u"authz.permission_denied"_s, u"Only an owner sets an owner's PIN."_s};
    member["pin_hash"] = pinHash(ask, ask.text("pin"));
    return keepRecord(ask, kind, ask.parts[0], member);
}

Json setRole(Ask& ask, const char* kind) {
    Json member = needed(ask, kind, ask.parts[0]);
    needed(ask, "roles", ask.text("role_id"));
    // Either right is enough, which the table's single permission can't express, so its entry is
    // empty and the check is made here.
    if (!hasPermission(ask, "roles.write")) needPermission(ask, "staff.write");
    // Both the roles that are taken away and the one that is given are compared, and before
    // anything is removed.
    needRightsOf(ask, member["role_ids"]);
    needRightsOf(ask, Json::array({ask.text("role_id")}));
    // A role made for this one person goes with the change.
    for (const Json& id : member["role_ids"])
        if (const Json* role = ask.book().find(u"roles"_s, id.get<QString>()))
            if (textOf(*role, "code") == u"person:"_s + ask.parts[0])
                ask.book().remove(u"roles"_s, id.get<QString>());
    // The new role replaces the whole list; a member has just this one afterwards.
    member["role_ids"] = {ask.text("role_id")};
    ask.book().amend(QLatin1StringView(kind), ask.parts[0], member);
    return {{"id", ask.parts[0]}, {"version", member["version"]}};
}

Json endEmployment(Ask& ask, const char* kind) {
    // Replaces the whole body, so that a termination changes nothing but the status, whatever was
    // sent with it.
    ask.body = {{"status", "terminated"}};
    return changeRecord(ask, kind);
}

// The star in a path stands for the record's id, which the handlers read as ask.parts[0].
constexpr Endpoint endpoints[] = {
    {"GET", "/staff/permission-catalogue", "", listPermissions},
    {"POST", "/staff/employees", "staff.write", createMember, "staff"},
    {"PUT", "/staff/employees/*", "staff.write", changeMember, "staff"},
    {"PUT", "/staff/employees/*/pin", "staff.reset_pin", setPin, "staff"},
    // Whoever may grant rights, and whoever takes people on.
    {"PUT", "/staff/employees/*/role", "", setRole, "staff"},
    {"POST", "/staff/employees/*/termination", "staff.write", endEmployment, "staff"},
    {"POST", "/staff/roles", "roles.write", createRecord, "roles"},
    {"PUT", "/staff/roles/*", "roles.write", changeRecord, "roles"},
    {"DELETE", "/staff/roles/*", "roles.write", removeRecord, "roles"},
};

}  // namespace

std::span<const Endpoint> staffEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
