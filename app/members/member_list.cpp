#include "app/members/member_list.h"

#include <QHash>
#include <algorithm>

#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"
#include "app/members/member_tier.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

/// Against a server that never ends its list.
constexpr int mostPages = 200;

}  // namespace

MemberReadProblem memberReadProblemOf(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const OwnerAuthorityRequired&) {
        return MemberReadProblem::signInNeeded;
    } catch (const StaffSignInExpired&) {
        return MemberReadProblem::signInEnded;
    } catch (const ApiFailure& failure) {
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
            return u"Серверийн нэвтрэлт дууссан. Имэйлээр дахин нэвтэрнэ үү."_s;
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

MemberList::MemberList(Database& database, const ModuleApiClient& api)
    : database_(database),
      api_(api),
      profiles_(database, [this](Database& from) { return readProfiles(from); }),
      reading_([this] { return readNow(); }) {}

std::vector<ServerMember> MemberList::members(Database& database) {
    std::vector<ServerMember> members;
    Instant readAt = startedAt_;
    const auto kept = database.all<LocalMemberRow>("WHERE registration = ?", readRegistrationId(database));
    for (const LocalMemberRow& row : kept) {
        readAt = row.readAt;
        const auto json = parseJson(row.record.toUtf8());
        if (auto member = json ? serverMemberFromJson(*json) : std::nullopt)
            members.push_back(std::move(*member));
    }
    applyMemberWrites(members, memberWritesSince(database, readAt));
    return members;
}

std::optional<ServerMember> MemberList::member(const QString& id) {
    auto all = members(database_);
    const auto found = std::ranges::find(all, id, &ServerMember::id);
    return found == all.end() ? std::nullopt : std::optional(std::move(*found));
}

std::vector<MemberProfile> MemberList::readProfiles(Database& database) {
    QHash<QString, MemberTier> tiers;
    for (MemberTier& tier : readMemberTiers(database))
        tiers.insert(tier.id, tier);
    QHash<QString, MirrorLoanBalanceRow> terms;
    for (auto& row : database.all<MirrorLoanBalanceRow>())
        terms.insert(row.id, row);
    std::vector<MemberProfile> profiles;
    for (const ServerMember& member : members(database)) {
        if (!member.active) continue;
        MemberProfile profile{.id = member.id,
                              .name = member.name,
                              .phone = member.phone,
                              .email = member.email,
                              .tierId = member.tierId};
        if (member.tierId) {
            const auto tier = tiers.constFind(*member.tierId);
            profile.pointsEnabled = tier == tiers.cend() ? member.pointsEnabled : tier->pointsEnabled;
        }
        const auto row = terms.constFind(member.id);
        if (row != terms.cend()) {
            profile.loanEnabled = row->loanEnabled;
            profile.creditLimit = Tugriks(row->creditLimitMinor);
        }
        profiles.push_back(std::move(profile));
    }
    std::ranges::sort(profiles, nameIsBefore, &MemberProfile::name);
    return profiles;
}

Task<Done> MemberList::readNow() {
    MemberReadProblem problem = MemberReadProblem::none;
    try {
        const auto members = co_await readPages(now());
        database_.transaction([&] {
            database_.run("DELETE FROM local_members");
            for (const LocalMemberRow& member : members)
                database_.put(member);
        });
    } catch (...) {
        problem = memberReadProblemOf(std::current_exception());
    }
    problem_.set(problem);
    co_return Done{};
}

Task<std::vector<LocalMemberRow>> MemberList::readPages(Instant start) {
    const QString registration = readRegistrationId(database_);
    std::vector<LocalMemberRow> members;
    std::optional<QString> cursor;
    for (int page = 0; page < mostPages; ++page) {
        ApiQuery query;
        query.emplace_back(u"limit"_s, u"200"_s);
        query.emplace_back(u"cursor"_s, cursor);
        const Json answer = co_await api_.get(u"/v1/customers"_s, ApiActor::owner, std::move(query));
        if (!answer.contains("customers") || !answer["customers"].is_array())
            throw malformedResponseError(u"customers"_s);
        for (const Json& each : answer["customers"]) {
            if (const auto member = serverMemberFromJson(each))
                members.push_back({member->id, jsonText(each), start, registration});
        }
        cursor = Fields(answer, {}, Fields::lenient).optionalText("next_cursor");
        if (!cursor || cursor->isEmpty()) break;
    }
    co_return members;
}

}  // namespace zeq
