/*
 * Answers GET /audit/entries with one page of a log that is put together anew for each request.
 * Nothing here writes: the log comes from two kinds of the business's book, the operations that
 * tills sent and the ready-made .audit entries. changeOf picks the operations that count as a
 * change and names them, log merges both sources by time, and readLog cuts out the page.
 */
#include "tests/shop/endpoints.h"

namespace zeq::shop {

namespace {

/// What the log calls a change, by the path that a till sent it along.
struct Change {
    const char* method;
    const char* path;
    const char* action;
    const char* targetType;
};
// The first fitting row wins. A path that ends in a slash fits whatever begins with it, the others
// only the exact path: POST /staff/employees is staff.created, while POST /staff/employees/7/end
// is staff.terminated.
constexpr Change changes[] = {
    {"POST", "/locations/branches", "branch.created", "branch"},
    {"PUT", "/locations/branches/", "branch.updated", "branch"},
    {"PUT", "/policies/", "branch.policies_updated", "branch"},
    {"POST", "/staff/employees", "staff.created", "staff"},
    {"PUT", "/staff/employees/", "staff.updated", "staff"},
    {"POST", "/staff/employees/", "staff.terminated", "staff"},
    {"POST", "/staff/roles", "role.created", "role"},
    {"PUT", "/staff/roles/", "role.updated", "role"},
    {"DELETE", "/staff/roles/", "role.deleted", "role"},
    {"POST", "/customers/tiers", "member_tier.created", "member_tier"},
    {"PUT", "/customers/tiers/", "member_tier.updated", "member_tier"},
    {"PUT", "/customers/loan/policy", "loan_policy.updated", "loan_policy"},
};

const Change* changeOf(const Json& request) {
    QString method = textOf(request, "method"), path = textOf(request, "path");
    for (const Change& change : changes) {
        QString form = QLatin1StringView(change.path);
        if (method == QLatin1StringView(change.method) &&
            (form.endsWith(u'/') ? path.startsWith(form) : path == form))
            return &change;
    }
    return nullptr;
}

/// The newest first, from what tills have sent in somebody's name.
std::vector<Json> log(const Ask& ask) {
    std::vector<Json> entries;
    for (const auto& [id, row] : ask.book().rows(u".operation"_s)) {
        const Json& operation = row["operation"];
        const Json payload = operation.value("payload", Json());
        const Change* change = changeOf(payload);
        // Operations whose payload has no listed method and path stay out of the log.
        if (!change) continue;
        const Json* staff = ask.book().find(u"staff"_s, textOf(payload, "staff_id"));
        Json entry{{"id", id},
                   {"occurred_at", operation["occurred_at"]},
                   {"action", change->action},
                   {"target_type", change->targetType},
                   {"actor_type", staff ? "staff" : "device"},
                   {"actor_label", staff ? staff->at("display_name") : Json("")},
                   {"outcome", row["result"]["status"] == "accepted" ? "good" : "failed"},
                   {"payload", Json::object()}};
        QString target = textOf(payload.value("body", Json()), "name");
        if (!target.isEmpty()) entry["target_id"] = target;
        entries.push_back(entry);
    }
    for (const auto& [id, entry] : ask.book().rows(u".audit"_s))
        entries.push_back(entry);
    // Compares the times as text, so both sources need the same ISO form. Entries of equal time
    // keep their order, operations before .audit rows.
    std::ranges::stable_sort(entries, std::greater(),
                             [](const Json& entry) { return textOf(entry, "occurred_at"); });
    return entries;
}

Json readLog(Ask& ask, const char*) {
    std::vector<Json> all = log(ask);
    // The cursor is a plain offset into the sorted list, and an empty one converts to 0. With 45
    // entries, cursor 40 and limit 20 the page holds entries 40 to 44, and next_cursor is null
    // because 60 isn't below 45.
    size_t from = ask.query[u"cursor"_s].toULongLong(), limit = ask.query[u"limit"_s].toULongLong();
    Json entries = Json::array();
    for (size_t i = from; i < std::min(all.size(), from + limit); ++i)
        entries.push_back(all[i]);
    bool more = from + limit < all.size();
    return {
        {"entries", entries},
        {"page", {{"has_more", more}, {"next_cursor", more ? Json(QString::number(from + limit)) : Json()}}},
        {"scope", "owner"}};
}

constexpr Endpoint endpoints[] = {{"GET", "/audit/entries", "audit.read", readLog}};

}  // namespace

std::span<const Endpoint> auditEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
