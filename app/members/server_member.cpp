/*
 * Reads members from the server's JSON and lays this till's own queued changes over them, so that
 * a list read earlier also shows what was changed here since. memberWritesSince() turns outbox
 * records into writes, and applyMemberWrites() replays them on the list in place. Queue order
 * matters: a change of a new member finds nobody unless the write that adds the member came first.
 */
#include "app/members/server_member.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

const QString allMembers = u"/customers"_s;

/// Of a path that names one member; empty: it names something else.
QString memberIdOf(const QString& path) {
    // "/customers/42" splits into "", "customers" and "42". The bare "/customers" has two parts
    // and longer paths have more, so neither names a member; "/customers/loan" has three and is
    // ruled out by name.
    const QStringList parts = path.split(u'/');
    return parts.size() == 3 && parts[1] == u"customers" && parts[2] != u"loan" ? parts[2] : QString();
}

// A field that the body lacks keeps its value. The tier is asked for by presence instead, because
// having no tier is itself a value that a change can set.
void change(ServerMember& member, const Json& body) {
    const Fields fields(body, u"customer"_s, Fields::lenient);
    member.name = fields.optionalText("name").value_or(member.name);
    member.phone = fields.optionalText("phone").value_or(member.phone);
    member.email = fields.optionalText("email").value_or(member.email);
    member.active = fields.optionalFlag("active").value_or(member.active);
    if (body.contains("tier_id")) member.tierId = fields.optionalText("tier_id");
    ++member.version;
}

/// Of a body that waits only what it changes: the rest stands as the person saw it, and somebody else may
/// have changed it since. Null: an earlier release queued it, or the server has taken it.
Json changedIn(Json body, const Json& changes) {
    // With a body of name, phone and email and changes that hold only phone, just the phone is
    // left. Without changes to go by, the whole body counts.
    if (!body.is_object() || !changes.is_object()) return body;
    Json changed = Json::object();
    // Only the keys of the changes matter here; the values come from the body that is sent.
    for (const auto& [key, change] : changes.items())
        if (body.contains(key)) changed[key] = std::move(body[key]);
    return changed;
}

}  // namespace

std::optional<ServerMember> serverMemberFromJson(const Json& json) {
    const Fields fields(json, u"customer"_s, Fields::lenient);
    const auto textOf = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };
    const auto name = fields.optionalText("name");
    ServerMember member{.id = textOf("id"),
                        .name = name.value_or(QString()),
                        .phone = textOf("phone"),
                        .email = textOf("email"),
                        .active = fields.optionalFlag("active").value_or(true),
                        .kind = textOf("kind"),
                        .taxId = textOf("tax_id"),
                        .note = textOf("note"),
                        .version = fields.optionalInteger("version").value_or(1),
                        .contactMasked = fields.optionalFlag("contact_masked").value_or(false),
                        .tierId = fields.optionalText("tier_id"),
                        .pointsEnabled = fields.optionalFlag("points_enabled").value_or(false)};
    // An empty tier means the same as none, so others need to test for only one of them.
    if (member.tierId && member.tierId->isEmpty()) member.tierId.reset();
    // An empty name is accepted, a missing one isn't.
    if (member.id.isEmpty() || !name) return {};
    return member;
}

// The columns are read by position: whether it is taken, the payload, whether it was tried, and
// the queued changes. Both 'accepted' and 'duplicate' count as taken by the server.
std::vector<MemberWrite> memberWritesSince(Database& database, Instant listReadAt) {
    Rows rows = database.query(
        "SELECT state <> 'pending', payload, attempts > 0, (SELECT body FROM queued_changes WHERE "
        "operation_id = outbox_records.operation_id) FROM outbox_records WHERE " +
            replayed("= 'api.call'", "resolved_at >= ?") +
            " AND +registration = ? AND +state IN ('pending', 'accepted', 'duplicate') ORDER BY +seq",
        listReadAt, readRegistrationId(database));
    std::vector<MemberWrite> writes;
    while (rows.next()) {
        const Json payload = storedJson(rows.get<QString>(1));
        const Fields fields(payload, u"api.call"_s, Fields::lenient);
        const QString path = fields.optionalText("path").value_or(QString());
        if (!path.startsWith(allMembers)) continue;
        // The version comes from the If-Match value without its quotes: "3" in quotes becomes 3,
        // and a missing one 0.
        writes.push_back(
            {.method = fields.optionalText("method").value_or(QString()),
             .path = path,
             .body = changedIn(fields.member("body"), storedJson(rows.get<std::optional<QString>>(3))),
             .changes = fields.optionalText("if_match").value_or(QString()).remove(u'"').toLongLong(),
             .accepted = rows.get<bool>(0),
             .sent = rows.get<bool>(2)});
    }
    return writes;
}

void applyMemberWrites(std::vector<ServerMember>& members, const std::vector<MemberWrite>& writes) {
    const auto find = [&](const QString& id) { return std::ranges::find(members, id, &ServerMember::id); };
    for (const MemberWrite& write : writes) {
        if (write.method == u"POST" && write.path == allMembers) {
            auto member = serverMemberFromJson(write.body);
            // A member who is already in the list came with it from the server, and adding the
            // queued copy would show the same person twice.
            if (!member || find(member->id) != members.end()) continue;
            member->version = 1;
            members.push_back(std::move(*member));
            continue;
        }
        // Paths that name no member give an empty id, which no member read from JSON has, so such
        // writes are passed over.
        const auto member = find(memberIdOf(write.path));
        if (member == members.end()) continue;
        if (write.method == u"DELETE") {
            members.erase(member);
        } else if (write.method == u"PUT" && write.body.is_object() && !write.isIn(member->version)) {
            // A taken write that changes version 3 is laid over a record of version 3, which
            // becomes 4. A record that came as 4 already has it and is left alone.
            change(*member, write.body);
        }
    }
}

}  // namespace zeq
