/*
 * Joins the server's audit log with what this till has noted in its own database and publishes the
 * result as one list. An event from another feature is stored as a row and shown at once; a
 * reading fetches pages from the server and keeps them as the last known state. Both ways end in
 * show(), which builds the list anew from that state and the rows, so it can run at any time and
 * in any order. An entry found in both sources appears once, and a failed reading leaves the
 * till's own entries in view.
 */
#include "app/reports/audit_log.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/reports.h"

namespace zeq {

namespace {

// At most 500 entries are fetched in one reading, and the till's own are limited to the same
// number.
constexpr int pageLength = 100, mostPages = 5;

/// A change that the till has sent comes back in the server's log, with the moment at which it was made.
bool isSame(const AuditEntry& own, const AuditEntry& servers) {
    // Two seconds either way, the limit included: 10:00:00 matches 10:00:02 but not 10:00:03.
    // Actor and subject aren't compared, as the two sides may word them differently.
    return own.action == servers.action && own.outcome == servers.outcome &&
           std::chrono::abs(own.time - servers.time) <= 2s;
}

}  // namespace

AuditLog::AuditLog(Database& database, const Host& host, ModuleApiClient api)
    : database_(database), host_(host), api_(std::move(api)), reading_([this] { return readPages(); }) {}

TillModule AuditLog::module() {
    return {.id = u"audit"_s,
            .handlers = {hears<AuditEvent>([this](AuditEvent event) { return note(std::move(event)); })}};
}

Task<Done> AuditLog::readPages() {
    // What happened here is known at once; a preview has no server.
    show();
    if (hasPreviewTables(database_)) co_return Done{};
    // Gathered apart and put in place only when the last page has come. If the third page fails,
    // the list of the former reading stays and only its problem is set; a later success replaces
    // both.
    AuditList read;
    try {
        QString next;
        for (int page = 0; page < mostPages; ++page) {
            ApiQuery query{{u"limit"_s, QString::number(pageLength)}};
            if (!next.isEmpty()) query.emplace_back(u"cursor"_s, next);
            AuditPage portion =
                auditPageFromJson(co_await api_.get(u"/v1/audit/entries"_s, ApiActor::owner, query));
            std::ranges::move(portion.entries, std::back_inserter(read.entries));
            read.isOperational = portion.isOperational;
            next = portion.next;
            if (next.isEmpty()) break;
        }
        // Set only if the server still had more after the last page allowed. It takes the last
        // entry for the oldest, which holds as long as the pages come newest first.
        if (!next.isEmpty() && !read.entries.empty()) read.since = read.entries.back().time;
        servers_ = std::move(read);
    } catch (const StaffSignInExpired&) {
        servers_.problem = AuditProblem::signInEnded;
    } catch (const OwnerAuthorityRequired&) {
        servers_.problem = AuditProblem::signInNeeded;
    } catch (const Failure&) {
        servers_.problem = AuditProblem::failed;
    }
    show();
    co_return Done{};
}

Task<> AuditLog::note(AuditEvent event) {
    const CurrentActor actor = host_.answer(CurrentActorQuery{});
    // Stored under the current registration, by which own() selects, so entries noted under
    // another one don't show. Kinds, outcome and details are written as text and read back there.
    database_.insert(LocalAuditEntryRow{.id = u"audit-local-"_s + newUuidV7(),
                                        .registration = readRegistrationId(database_),
                                        .at = now(),
                                        .actorKind = wireText(actor.kind),
                                        .actor = actor.name,
                                        .action = event.action,
                                        .subject = event.subject,
                                        .outcome = wireText(event.outcome),
                                        .details = jsonText(Json(event.details))});
    show();
    co_return;
}

std::vector<AuditEntry> AuditLog::own() const {
    std::vector<AuditEntry> entries;
    for (LocalAuditEntryRow& row :
         database_.all<LocalAuditEntryRow>("WHERE registration = ? ORDER BY at DESC, id DESC LIMIT ?",
                                           readRegistrationId(database_), pageLength * mostPages)) {
        entries.push_back({.id = row.id,
                           .time = row.at,
                           .actorKind = fromWire<ActorKind>(row.actorKind).value_or(ActorKind::system),
                           .actor = row.actor,
                           .action = row.action,
                           .subject = row.subject,
                           .outcome = fromWire<AuditOutcome>(row.outcome).value_or(AuditOutcome::succeeded),
                           .details = storedJson(row.details).get<decltype(AuditEntry::details)>()});
    }
    return entries;
}

void AuditLog::show() {
    // A copy, so that the subjects and details filled in below never reach the server's state and
    // each call starts from it afresh.
    AuditList list = servers_;
    // Pointers into the copied list: it must not grow or be moved from until the matching is over.
    std::vector<AuditEntry*> untold;
    for (AuditEntry& entry : list.entries)
        untold.push_back(&entry);
    // Of equal times this till's own come first.
    std::vector<AuditEntry> entries;
    for (AuditEntry& entry : own()) {
        // Another till may have done the same within a second.
        const auto told = std::ranges::min_element(untold, {}, [&entry](const AuditEntry* known) {
            return std::pair(!isSame(entry, *known), std::chrono::abs(entry.time - known->time));
        });
        if (told == untold.end() || !isSame(entry, **told)) {
            entries.push_back(std::move(entry));
            continue;
        }
        // The till knows better whom it was about.
        if (!entry.subject.isEmpty()) (*told)->subject = std::move(entry.subject);
        if ((*told)->details.empty()) (*told)->details = std::move(entry.details);
        // Each of the server's entries is used up by one of the till's. Of two equal changes made
        // here, with only one known to the server, the other stays as an entry of its own.
        untold.erase(told);
    }
    std::ranges::move(list.entries, std::back_inserter(entries));
    list.entries = std::move(entries);
    // Has to be stable, or the order of equal times made above would be lost.
    std::ranges::stable_sort(list.entries, std::greater(), &AuditEntry::time);
    list_.set(std::move(list));
}

Task<Done> AuditLog::read() {
    return reading_.run();
}

void AuditLog::startReading() {
    reading_.start();
}

}  // namespace zeq
