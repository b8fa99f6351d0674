/*
 * Keeps the business's members as rows in local_members, as a parsed list in memory and as
 * profiles sorted by name. A reading fetches the pages, writes the rows in slices and only then
 * replaces the list in memory together with its profiles; a failure becomes a MemberReadProblem,
 * and the list in memory stands. Profiles are built from the list, the levels and this till's own
 * writes, and credit is laid on last. What they were built from is remembered, so an unchanged
 * source costs a comparison, not a rebuild.
 */
#include "app/members/member_list.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/usual_texts.h"
#include "app/core/workers.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/database/read_beside.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

/// Against a server that never ends its list.
constexpr int mostPages = 200;
/// They are put in order without the window.
constexpr size_t manyMembers = 1000;

}  // namespace

MemberReadProblem memberReadProblemOf(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const OwnerAuthorityRequired&) {
        return MemberReadProblem::signInNeeded;
    } catch (const StaffSignInExpired&) {
        return MemberReadProblem::signInEnded;
    } catch (const ApiFailure& failure) {
        // An ApiFailure of another kind counts as failed too, but without the report that the last
        // handler makes.
        return failure.kind == ApiFailureKind::offline || failure.kind == ApiFailureKind::notConfigured
                   ? MemberReadProblem::offline
                   : MemberReadProblem::failed;
    } catch (...) {
        reportFailure(error, u"read the members"_s);
        return MemberReadProblem::failed;
    }
}

QString memberReadNotice(MemberReadProblem problem) {
    switch (problem) {
        case MemberReadProblem::signInNeeded:
            return u"Гишүүдийн жагсаалтыг серверээс уншихад имэйл, нууц үгээр нэвтэрнэ үү. "
                   "Энд нэмсэн, зассан гишүүд харагдсаар байна."_s;
        case MemberReadProblem::signInEnded:
            return signInEndedText;
        case MemberReadProblem::offline:
            return u"Сервертэй холбогдоогүй тул гишүүдийн жагсаалт шинэчлэгдсэнгүй. "
                   "Сүүлд уншсан, энд өөрчилсөн гишүүд харагдаж байна."_s;
        case MemberReadProblem::failed:
            return u"Гишүүдийн жагсаалтыг уншиж чадсангүй. "
                   "Сүүлд уншсан, энд өөрчилсөн гишүүд харагдаж байна."_s;
        case MemberReadProblem::none:
            break;
    }
    return {};
}

// credits_ and the made_ fields are declared before profiles_, because readProfiles uses them:
// they are built before it and destroyed after it. Keep that order.
MemberList::MemberList(Database& database, const ModuleApiClient& api)
    : database_(database),
      api_(api),
      credits_(database, readCredits),
      profiles_(database, [this](Database& from) { return readProfiles(from); }),
      reading_([this] { return readNow(); }) {}

const std::shared_ptr<const MemberList::Kept>& MemberList::kept(Database& database) {
    // Another registration makes the cached list useless, so it is read from the disk again. The
    // reference returned is to the field itself, which take() replaces: copy the pointer to hold
    // on to a list.
    if (!kept_ || kept_->registration != readRegistrationId(database))
        kept_ = std::make_shared<const Kept>(readKept(database, startedAt_));
    return kept_;
}

MemberList::Kept MemberList::readKept(Database& database, Instant startedAt) {
    Kept kept{readRegistrationId(database), {}, startedAt};
    for (const auto& row : database.all<LocalMemberRow>("WHERE registration = ?", kept.registration)) {
        // The program may have ended while a newer list was written.
        kept.readAt = std::min(kept.readAt, row.readAt);
        const auto json = parseJson(row.record.toUtf8());
        // A record that can't be parsed is left out, though its time has already counted.
        if (auto member = json ? serverMemberFromJson(*json) : std::nullopt)
            kept.members.push_back(std::move(*member));
    }
    return kept;
}

Task<> MemberList::readAhead() {
    if (kept_) co_return;
    // Takes the start time by value and calls static functions only, so nothing of this object is
    // touched while the other connection reads.
    const auto read = [startedAt = startedAt_](Database& beside) {
        Sources sources = sourcesOf(beside, std::make_shared<const Kept>(readKept(beside, startedAt)));
        auto profiles = profilesOf(sources);
        return std::pair(std::move(sources), std::move(profiles));
    };
    auto [sources, profiles] = co_await readBeside(database_, read);
    // Somebody couldn't wait.
    if (kept_) co_return;
    // It must be the very pointer that the sources hold: Sources compares lists by address, and an
    // equal copy would make readProfiles build everything again.
    kept_ = sources.kept;
    keep(std::move(sources), std::move(profiles));
}

std::optional<ServerMember> MemberList::atServer(const QString& id) {
    const auto& members = kept(database_)->members;
    const auto member = std::ranges::find(members, id, &ServerMember::id);
    return member == members.end() ? std::nullopt : std::optional(*member);
}

std::optional<ServerMember> MemberList::member(const QString& id) {
    std::vector<ServerMember> found;
    if (auto member = atServer(id)) found.push_back(std::move(*member));
    // The writes may be about other members too, so the result is looked up by id afterwards.
    // Nothing filters by `active` here, unlike in profilesOf.
    applyMemberWrites(found, memberWritesSince(database_, kept(database_)->readAt));
    const auto changed = std::ranges::find(found, id, &ServerMember::id);
    return changed == found.end() ? std::nullopt : std::optional(std::move(*changed));
}

MemberList::Credits MemberList::readCredits(Database& database) {
    Credits credits;
    // Somebody with neither credit nor a limit is left out, as keep() gives the same to whoever is
    // missing. A limit without permission is still read.
    Rows rows = database.query(
        "SELECT id, loan_enabled, credit_limit_minor FROM mirror_loan_balances "
        "WHERE loan_enabled <> 0 OR credit_limit_minor <> 0");
    while (rows.next())
        credits.push_back({rows.get<QString>(0), rows.get<bool>(1), Tugriks(rows.get<qint64>(2))});
    return credits;
}

// Who has left the list keeps a balance: they are strangers once.
bool MemberList::hasNewStranger() {
    QSet<QString> strangers;
    Rows rows =
        database_.query("SELECT id FROM mirror_loan_balances WHERE id NOT IN (SELECT id FROM local_members)");
    while (rows.next())
        strangers << rows.get<QString>(0);
    // New means that at least one wasn't there last time: after {A, B}, {A} is not new and {A, C}
    // is. The set is replaced each time, so somebody who drops out and comes back counts as new
    // again.
    const bool isNew = !strangers_.contains(strangers);
    strangers_ = std::move(strangers);
    return isNew;
}

MemberList::Sources MemberList::sourcesOf(Database& database, std::shared_ptr<const Kept> kept) {
    // Taken first, because the braces below are evaluated from left to right and `kept` is moved
    // away before the writes are read.
    const Instant readAt = kept->readAt;
    return {std::move(kept), readMemberTiers(database), memberWritesSince(database, readAt)};
}

Members MemberList::readProfiles(Database& database) {
    Sources sources = sourcesOf(database, kept(database));
    // Each sale changes the queue, and each pull somebody's debt, but hardly ever a member.
    const bool areSame = sources == madeOf_;
    if (areSame && *credits_ == madeWith_) return made_;
    // When only credit has changed, the old profiles are reused in their order and nothing is
    // merged or sorted again.
    auto profiles = areSame ? std::vector(made_.begin(), made_.end()) : profilesOf(sources);
    keep(std::move(sources), std::move(profiles));
    return made_;
}

void MemberList::keep(Sources sources, std::vector<MemberProfile> profiles) {
    madeOf_ = std::move(sources);
    madeWith_ = *credits_;
    QHash<QString, const Credit*> credits;
    credits.reserve(qsizetype(madeWith_.size()));
    // The hash points into madeWith_, which must not change before the loop below ends.
    for (const Credit& credit : madeWith_)
        credits.insert(credit.memberId, &credit);
    for (MemberProfile& profile : profiles) {
        const Credit* credit = credits.value(profile.id);
        // Both fields are set for each profile, also without a credit: reused profiles still carry
        // the former values.
        profile.loanEnabled = credit && credit->isEnabled;
        profile.creditLimit = credit ? credit->limit : Tugriks();
    }
    // Two equal lists would be compared member by member from now on.
    if (Members fresh(std::move(profiles)); !(fresh == made_)) made_ = std::move(fresh);
}

std::vector<MemberProfile> MemberList::profilesOf(const Sources& sources) {
    // A copy, since the writes are applied in place and the kept list is shared.
    std::vector<ServerMember> members = sources.kept->members;
    applyMemberWrites(members, sources.writes);
    std::vector<MemberProfile> profiles;
    for (const ServerMember& member : members) {
        if (!member.active) continue;
        MemberProfile profile{.id = member.id,
                              .name = member.name,
                              .phone = member.phone,
                              .email = member.email,
                              .tierId = member.tierId};
        if (member.tierId) {
            const auto tier = std::ranges::find(sources.tiers, *member.tierId, &MemberTier::id);
            // The level decides about points, and the member's own flag counts only when that
            // level isn't known here. Without a level the profile keeps its default.
            profile.pointsEnabled = tier == sources.tiers.end() ? member.pointsEnabled : tier->pointsEnabled;
        }
        profiles.push_back(std::move(profile));
    }
    std::ranges::sort(profiles, nameIsBefore, &MemberProfile::name);
    return profiles;
}

Task<Done> MemberList::readNow() {
    MemberReadProblem problem = MemberReadProblem::none;
    try {
        auto [list, rows] = co_await readPages();
        // Pages are complete before the first row is written, so a connection lost halfway changes
        // nothing. The list in memory follows only when the rows are stored.
        co_await write(std::move(rows));
        co_await take(std::move(list));
    } catch (...) {
        problem = memberReadProblemOf(std::current_exception());
    }
    problem_.set(problem);
    // It ends normally after a failure too: whoever waits must look at problem().
    co_return Done{};
}

Task<> MemberList::take(Kept list) {
    Sources sources = sourcesOf(database_, std::make_shared<const Kept>(std::move(list)));
    std::vector<MemberProfile> profiles;
    if (sources.kept->members.size() < manyMembers)
        profiles = profilesOf(sources);
    else
        profiles = co_await onWorker([sources] { return profilesOf(sources); });
    kept_ = sources.kept;
    keep(std::move(sources), std::move(profiles));
    // Comes last, so that readProfiles finds the new sources in madeOf_. If a member was changed
    // here while the worker ran, the sources differ and the profiles are built again.
    profiles_.invalidate();
}

Task<std::pair<MemberList::Kept, std::vector<LocalMemberRow>>> MemberList::readPages() const {
    // The time is taken before the first request, so what is changed here while the pages arrive
    // counts as newer than the list.
    Kept list{readRegistrationId(database_), {}, now()};
    std::vector<LocalMemberRow> rows;
    std::optional<QString> cursor;
    // At 200 members a page, that is 40,000 at most.
    for (int page = 0; page < mostPages; ++page) {
        ApiQuery query;
        query.emplace_back(u"limit"_s, u"200"_s);
        query.emplace_back(u"cursor"_s, cursor);
        const Json answer = co_await api_.get(u"/v1/customers"_s, ApiActor::owner, std::move(query));
        // Without this check a malformed answer would pass for an empty page, and write() would
        // delete members who are still there.
        if (!answer.contains("customers") || !answer["customers"].is_array())
            throw malformedResponseError(u"customers"_s);
        for (const Json& each : answer["customers"]) {
            auto member = serverMemberFromJson(each);
            // Who can't be understood gets neither a row nor a place in the list.
            if (!member) continue;
            rows.push_back({member->id, jsonText(each), list.readAt, list.registration});
            list.members.push_back(std::move(*member));
        }
        cursor = Fields(answer, {}, Fields::lenient).optionalText("next_cursor");
        if (!cursor || cursor->isEmpty()) break;
    }
    co_return std::pair(std::move(list), std::move(rows));
}

Task<> MemberList::write(std::vector<LocalMemberRow> rows) {
    const bool areMany = rows.size() >= manyMembers;
    auto sort = [rows = std::move(rows)]() mutable {
        // The deletions below rely on ascending ids: whatever lies between two neighbours is taken
        // for gone.
        std::ranges::sort(rows, {}, &LocalMemberRow::id);
        return std::move(rows);
    };
    if (areMany)
        rows = co_await onWorker(std::move(sort));
    else
        rows = sort();
    auto next = rows.cbegin();
    QString last;
    // One step for each row, and a last one that clears what follows the highest id. With a, b and
    // d on the disk and a and d in the new list, b goes just before d is written.
    const auto writeNext = [&] {
        if (next == rows.cend()) {
            database_.run("DELETE FROM local_members WHERE id > ?", last);
            return false;
        }
        // Who stood between two neighbours has left.
        database_.run("DELETE FROM local_members WHERE id > ? AND id < ?", last, next->id);
        database_.put(*next);
        last = next++->id;
        return true;
    };
    // The step refers to locals of this coroutine, so it has to be awaited here.
    co_await inSlices(database_, writeNext);
}

Task<Done> MemberList::read() {
    return reading_.run();
}

void MemberList::startReading() {
    reading_.start();
}

}  // namespace zeq
