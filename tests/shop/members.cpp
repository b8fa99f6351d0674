/*
 * Keeps the shop's members and what they owe. A member, the credit balance and the ledger entries
 * are separate rows: the balance row holds the terms of credit beside the running debt, and
 * bookEntry is the one place here that moves the debt, writing an entry and the new balance
 * together. Terms reach the balance from the member's tier or are set for the member alone.
 * Endpoints serve lists, edits, write-offs and reversals, while charges and repayments come as
 * operations. Edits of policy and terms must name the version they were based on.
 */
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"
#include "tests/shop/secrets.h"

namespace zeq::shop {

namespace {

/// At most "limit" records after the one that the cursor names.
Json pageOf(Ask& ask, const char* list, const std::vector<Json>& records) {
    // The cursor is simply the count of records already given, as text. With 450 records and a
    // limit of 200, the pages start at 0, 200 and 400, and the last one has a null cursor.
    size_t from = ask.query.contains(u"cursor"_s) ? ask.query[u"cursor"_s].toULongLong() : 0;
    size_t limit = ask.query.contains(u"limit"_s) ? ask.query[u"limit"_s].toULongLong() : 200;
    Json page = Json::array();
    for (size_t i = from; i < records.size() && i < from + limit; ++i)
        page.push_back(records[i]);
    // With exactly 200 records and a limit of 200 this is false, so no empty page follows.
    bool more = from + limit < records.size();
    return {{list, page}, {"next_cursor", more ? Json(QString::number(from + limit)) : Json()}};
}

Json listMembers(Ask& ask, const char* kind) {
    std::vector<Json> members;
    for (const auto& [id, member] : ask.book().rows(QLatin1StringView(kind)))
        members.push_back(member);
    // Pages are cut by position, so the order has to be the same for each call.
    std::ranges::sort(members, {}, [](const Json& member) { return textOf(member, "name"); });
    return pageOf(ask, "customers", members);
}

Json balanceOf(const Ask& ask, const QString& customer) {
    // Hands out a copy, so callers change it freely and must put it back themselves. A member
    // without a row gets these zeros, and nothing is stored by asking.
    if (const Json* row = ask.book().find(u"customer_loan_balance"_s, customer)) return *row;
    return {{"loan_enabled", false},
            {"credit_limit_minor", 0},
            {"balance_minor", 0},
            {"entry_count", 0},
            {"currency", "MNT"}};
}

/// The member's credit follows the tier.
void takeTier(Ask& ask, const QString& customer, const QString& tier) {
    // Starts from the present balance so that the debt, the entry count and the terms version
    // survive. Without a tier, or with one that allows no credit, credit goes off and the limit
    // becomes 0, but what is owed stays owed. Terms that saveTerms set for this member are
    // overwritten.
    Json balance = balanceOf(ask, customer);
    const Json* terms = ask.book().find(u"member_tier"_s, tier);
    bool allowed = terms && terms->value("loan_enabled", false);
    balance["loan_enabled"] = allowed;
    balance["credit_limit_minor"] = allowed ? terms->value("loan_limit_minor", 0) : 0;
    ask.book().put(u"customer_loan_balance"_s, customer, balance);
}

/// Its terms are those of all its members.
Json changeTier(Ask& ask, const char* kind) {
    // The tier is saved first, because takeTier reads its terms back from the book.
    Json answer = changeRecord(ask, kind);
    // The ids are gathered before takeTier runs, so that the book isn't written to while its rows
    // are being walked.
    std::vector<QString> members;
    for (const auto& [id, member] : ask.book().rows(u".customer"_s)) {
        if (textOf(member, "tier_id") == ask.parts[0]) members.push_back(textOf(member, "id"));
    }
    for (const QString& member : members)
        takeTier(ask, member, ask.parts[0]);
    return answer;
}

// Serves both creation and change: a path without an id part means a new member. The name is
// required in both cases, so a change can't leave it out.
Json saveMember(Ask& ask, const char* kind) {
    if (ask.text("name").trimmed().isEmpty()) throw Refused{400, u"customers.name_required"_s};
    QString tier = ask.text("tier_id");
    // Checked before anything is saved, so that an unknown tier leaves no half-made member behind.
    if (!tier.isEmpty()) needed(ask, "member_tier", tier);
    bool tierGiven = ask.body.contains("tier_id");
    Json answer;
    try {
        answer = ask.parts.isEmpty() ? createRecord(ask, kind) : changeRecord(ask, kind);
    } catch (Refused& refused) {
        // The exception is caught by reference and thrown on, so the caller sees the new code with
        // the old status. Other refusals pass unchanged.
        if (refused.status == 412) refused.code = u"customers.version_conflict"_s;
        throw;
    }
    // A change that doesn't mention the tier leaves the credit alone; one that sends an empty tier
    // turns it off. A new member gets a balance row either way.
    if (tierGiven || ask.parts.isEmpty()) takeTier(ask, textOf(answer, "id"), tier);
    return answer;
}

Json removeMember(Ask& ask, const char* kind) {
    // Any balance but zero blocks the removal, also one below zero.
    if (balanceOf(ask, ask.parts[0])["balance_minor"] != 0) throw Refused{409, u"customers.owes_credit"_s};
    Json answer = removeRecord(ask, kind);
    // Comes after the record is gone: if removeRecord throws, the balance is still there.
    ask.book().remove(u"customer_loan_balance"_s, ask.parts[0]);
    return answer;
}

Json policyOf(const Ask& ask) {
    // Until a policy is saved these defaults stand in as version 1, so the first save has to name
    // version 1.
    const Json* policy = ask.book().find(u".loan_policy"_s, u"policy"_s);
    return policy ? *policy
                  : Json{{"default_limit", moneyJson(200000)}, {"warn_at_limit", true}, {"version", 1}};
}

void tag(Ask& ask, const Json& version) {
    // Version 3 in a business whose id begins with 7f3a gives "3-7f3a", with the quotes as part of
    // the tag.
    ask.etag = u"\"%1-%2\""_s.arg(version.get<int>()).arg(ask.business.id.left(4));
}

void needSeen(const Ask& ask, int version, const char* code) {
    // Quotes are taken off and the rest must be the bare version: "3" fits version 3. A request
    // that names none is refused too.
    if (QString(ask.ifMatch).remove(u'"') != QString::number(version))
        throw Refused{412, QLatin1StringView(code)};
}

Json readPolicy(Ask& ask, const char*) {
    Json policy = policyOf(ask);
    tag(ask, policy["version"]);
    return {{"policy", policy}};
}

Json savePolicy(Ask& ask, const char*) {
    Json policy = policyOf(ask);
    int version = policy["version"];
    needSeen(ask, version, "customers.loan_policy_changed");
    policy.update(ask.body);
    // Set after the body was laid over the policy, so a version sent in the body doesn't count.
    // Fields that the body leaves out keep their values.
    policy["version"] = version + 1;
    ask.book().amend(u".loan_policy"_s, u"policy"_s, policy);
    return {{"policy", policy}};
}

Json readTerms(Ask& ask, const char* kind) {
    // balanceOf answers for any id, so the member's existence is checked first.
    needed(ask, kind, ask.parts[0]);
    Json balance = balanceOf(ask, ask.parts[0]);
    int version = balance.value("terms_version", 1);
    tag(ask, version);
    return {{"terms",
             {{"loan_enabled", balance["loan_enabled"]},
              {"credit_limit", moneyJson(balance["credit_limit_minor"])},
              {"version", version}}}};
}

Json saveTerms(Ask& ask, const char* kind) {
    needed(ask, kind, ask.parts[0]);
    Json balance = balanceOf(ask, ask.parts[0]);
    int version = balance.value("terms_version", 1);
    needSeen(ask, version, "customers.loan_terms_changed");
    // Unlike the policy, the terms are replaced as a whole: a body without loan_enabled turns
    // credit off. Debt and entry count stay, as they are part of the copied row.
    balance["loan_enabled"] = ask.body.value("loan_enabled", false);
    balance["credit_limit_minor"] = moneyOf(ask.body, "credit_limit");
    balance["terms_version"] = version + 1;
    return keepRecord(ask, "customer_loan_balance", ask.parts[0], balance);
}

Json listEntries(Ask& ask, const char*) {
    std::vector<Json> entries;
    for (const auto& [id, entry] : ask.book().rows(u".loan_entry"_s))
        if (textOf(entry, "customer_id") == ask.parts[0]) entries.push_back(entry);
    // Newest first. The numbers are those that bookEntry counts up for each member, so the order
    // doesn't depend on the clock.
    std::ranges::sort(entries, std::greater(), [](const Json& entry) { return integerOf(entry, "number"); });
    return pageOf(ask, "entries", entries);
}

/// Books an entry of the ledger; the answer tells its id and what the member owes now.
Json bookEntry(Ask& ask, const QString& customer, const char* type, qint64 amount,
               Json more = Json::object()) {
    // The amount is signed: a sale raises the debt, a repayment or write-off lowers it. A member
    // who owes 5000 after two entries and repays 2000 gets entry number 3 with an amount of -2000
    // and 3000 as the balance after it.
    Json balance = balanceOf(ask, customer);
    qint64 owed = balance["balance_minor"].get<qint64>() + amount;
    qint64 count = balance["entry_count"].get<qint64>() + 1;
    QString id = newId();
    Json entry{{"customer_id", customer},
               {"number", count},
               {"entry_type", type},
               {"amount", moneyJson(amount)},
               {"balance_after", moneyJson(owed)},
               {"occurred_at", isoText(ask.occurredAt)},
               {"recorded_at", isoText(now())},
               {"operation_id", ask.operationId},
               {"reason", ask.text("reason")},
               {"actor_label", ask.text("actor_label")}};
    // Laid over last, so a caller can add fields of its own type of entry or replace those above.
    entry.update(more);
    ask.book().put(u".loan_entry"_s, id, entry);
    // Only these three fields change; the terms of credit in the same row are kept.
    balance.update(
        {{"balance_minor", owed}, {"entry_count", count}, {"last_entry_at", isoText(ask.occurredAt)}});
    ask.book().put(u"customer_loan_balance"_s, customer, balance);
    return {{"entry_id", id}, {"balance", moneyJson(owed)}};
}

void needOwner(const Ask& ask) {
    // Checked in the function, not by a permission in the table, so that the refusal carries this
    // code. data() may serve as a C string because the view covers a whole literal.
    if (!hasPermission(ask, ownersOnly.data())) throw Refused{403, u"customers.loan_owner_required"_s};
}

Json writeOff(Ask& ask, const char*) {
    needOwner(ask);
    qint64 owed = balanceOf(ask, ask.parts[0])["balance_minor"];
    if (owed <= 0) throw Refused{409, u"customers.loan_nothing_owed"_s};
    // Minus the whole debt, so the balance ends at exactly 0.
    return bookEntry(ask, ask.parts[0], "write_off", -owed);
}

Json reverseEntry(Ask& ask, const char*) {
    needOwner(ask);
    // Here the part of the path is the id of an entry; the member is read from the entry itself.
    Json entry = needed(ask, ".loan_entry", ask.parts[0]);
    if (entry.value("reversed", false)) throw Refused{409, u"customers.loan_entry_already_reversed"_s};
    entry["reversed"] = true;
    ask.book().put(u".loan_entry"_s, ask.parts[0], entry);
    // The first entry keeps its amount and is only marked; a new one with the opposite sign evens
    // it out. Reversing a sale of 3000 books -3000, reversing a repayment of -2000 books 2000.
    return bookEntry(ask, textOf(entry, "customer_id"), "reversal", -moneyOf(entry, "amount"),
                     {{"reverses_entry_id", ask.parts[0]}});
}

Json findByPhone(Ask& ask, const char* kind) {
    Json found = Json::array();
    // Only the last eight characters are compared, so +97699112233 and 99112233 find the same
    // member. Several members may share a number.
    for (const auto& [id, member] : ask.book().rows(QLatin1StringView(kind)))
        if (textOf(member, "phone").right(8) == ask.query[u"phone"_s].right(8))
            found.push_back(
                {{"id", id}, {"name", member["name"]}, {"phone", member["phone"]}, {"visits", 0}});
    return {{"customers", found}};
}

Json listVisits(Ask& ask, const char*) {
    Json visits = Json::array();
    for (const auto& [id, appointment] : ask.book().rows(u"appointment"_s)) {
        if (textOf(appointment, "customer_id") != ask.parts[0]) continue;
        Json services = Json::array();
        qint64 amount = 0;
        // Names and prices of an appointment's services stand in rows of their own. An appointment
        // without any has an empty list and the amount 0.
        for (const auto& [key, service] : ask.book().rows(u"appointment_service"_s)) {
            if (textOf(service, "appointment_id") != id) continue;
            services.push_back(service["name"]);
            amount += integerOf(service, "price_amount");
        }
        visits.push_back({{"appointment_id", id},
                          {"starts_at", appointment["starts_at"]},
                          {"state", appointment["state"]},
                          {"services", services},
                          {"amount", moneyJson(amount)},
                          {"order_id", appointment.value("order_id", Json())}});
    }
    return {{"customer_id", ask.parts[0]},
            {"visits", visits},
            {"visit_count", visits.size()},
            {"no_show_count", 0}};
}

Json charge(Ask& ask) {
    QString customer = ask.text("customer_id");
    needed(ask, ".customer", customer);
    Json order = needed(ask, ".order", ask.text("order_id"));
    qint64 amount = moneyOf(ask.body, "amount");
    Json balance = balanceOf(ask, customer);
    if (amount <= 0) throw Refused{400, u"customers.loan_amount"_s};
    if (!balance.value("loan_enabled", false)) throw Refused{409, u"customers.loan_not_allowed"_s};
    qint64 limit = integerOf(balance, "credit_limit_minor");
    // A limit of 0 means no ceiling. With a limit of 200000 and 150000 owed, 50000 more passes and
    // 50001 is refused, unless the body has an "approval", whatever its value.
    if (limit && integerOf(balance, "balance_minor") + amount > limit && !ask.body.contains("approval"))
        throw Refused{409, u"customers.loan_over_limit"_s};
    // complete in orders.cpp counts this as paid beside the captured money. All checks lie before
    // this point, so a refused charge changes neither order nor balance.
    order["charged"] = integerOf(order, "charged") + amount;
    ask.book().put(u".order"_s, textOf(order, "id"), order);
    return bookEntry(ask, customer, "sale", amount, {{"order_reference", ask.text("note")}});
}

Json repay(Ask& ask) {
    QString customer = ask.text("customer_id");
    needed(ask, ".customer", customer);
    qint64 amount = moneyOf(ask.body, "amount");
    if (amount <= 0) throw Refused{400, u"customers.loan_amount"_s};
    // Nobody can repay more than is owed, so a repayment doesn't push the balance below zero.
    if (amount > integerOf(balanceOf(ask, customer), "balance_minor"))
        throw Refused{409, u"customers.loan_nothing_owed"_s};
    return bookEntry(ask, customer, "repayment", -amount,
                     {{"payment_method_id", ask.body.value("payment_method_id", Json())},
                      {"payment_attempt_id", ask.body.value("payment_attempt_id", Json())}});
}

constexpr Endpoint endpoints[] = {
    {"GET", "/customers", "", listMembers, ".customer"},
    {"POST", "/customers", "customers.write", saveMember, ".customer"},
    {"POST", "/customers/tiers", "owner", createRecord, "member_tier"},
    {"PUT", "/customers/tiers/*", "owner", changeTier, "member_tier"},
    {"GET", "/customers/loan/policy", "", readPolicy},
    {"PUT", "/customers/loan/policy", "customers.write", savePolicy},
    {"POST", "/customers/loan/entries/*/reverse", "", reverseEntry},
    {"PUT", "/customers/*", "customers.write", saveMember, ".customer"},
    {"DELETE", "/customers/*", "customers.write", removeMember, ".customer"},
    {"GET", "/customers/*/loan/terms", "", readTerms, ".customer"},
    {"PUT", "/customers/*/loan/terms", "owner", saveTerms, ".customer"},
    {"GET", "/customers/*/loan/entries", "", listEntries},
    {"POST", "/customers/*/loan/write-off", "", writeOff},
    {"GET", "/customer-terminal", "", findByPhone, ".customer"},
    {"GET", "/customer-terminal/*/visits", "", listVisits},
};

constexpr Operation operations[] = {{"loan.charge", charge}, {"loan.repayment", repay}};

}  // namespace

// The span refers to the table above, which lives as long as the program.
std::span<const Endpoint> memberEndpoints() {
    return endpoints;
}
std::span<const Operation> memberOperations() {
    return operations;
}

}  // namespace zeq::shop
