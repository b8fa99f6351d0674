#include "app/members/member_lookup.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

constexpr int fewestDigits = 6;

MemberVisit visitFrom(const Fields& fields) {
    const Fields lenient(fields.json(), fields.path(), Fields::lenient);
    MemberVisit visit{.appointmentId = fields.text("appointment_id"),
                      .startsAt = fields.time("starts_at"),
                      .resourceName = lenient.optionalText("resource_name").value_or(QString()),
                      .amount = wholeTugriks(moneyFrom(lenient.member("amount")))};
    if (fields.has("services")) {
        for (const QString& service : fields.texts("services"))
            visit.services << service;
    }
    return visit;
}

FoundMember memberFrom(const Fields& fields) {
    const Fields lenient(fields.json(), fields.path(), Fields::lenient);
    FoundMember member{.id = fields.text("id"),
                       .name = fields.text("name"),
                       .phone = lenient.optionalText("phone").value_or(QString()),
                       .note = lenient.optionalText("note").value_or(QString()),
                       .visits = lenient.optionalInteger("visits").value_or(0),
                       .noShows = lenient.optionalInteger("no_show_count").value_or(0)};
    if (const auto visit = lenient.optionalObject("last_visit"))
        member.lastVisit = visitFrom(Fields(visit->json(), visit->path()));
    return member;
}

bool isWithoutServer(const ApiFailure& failure) {
    return failure.kind == ApiFailureKind::offline || failure.kind == ApiFailureKind::notConfigured;
}

}  // namespace

Task<std::vector<FoundMember>> findMembersByPhone(ModuleApiClient api, QString phone) {
    ApiQuery query;
    query.emplace_back(u"phone"_s, phone);
    const Json answer = co_await api.get(u"/v1/customer-terminal"_s, ApiActor::device, std::move(query));
    std::vector<FoundMember> members;
    for (const Fields& each : Fields(answer, u"members"_s).optionalObjects("customers"))
        members.push_back(memberFrom(each));
    co_return members;
}

Task<std::vector<MemberVisit>> readMemberVisits(ModuleApiClient api, QString memberId) {
    const QString path = u"/v1/customer-terminal/%1/visits"_s.arg(pathSegment(memberId));
    const Json answer = co_await api.get(path);
    std::vector<MemberVisit> visits;
    for (const Fields& each : Fields(answer, u"visits"_s).optionalObjects("visits"))
        visits.push_back(visitFrom(each));
    co_return visits;
}

void PhoneSearch::search(const QString& typed) {
    QString digits;
    std::ranges::copy_if(typed, std::back_inserter(digits),
                         [](QChar character) { return character.isDigit(); });
    flows_.endAll();
    if (digits.size() < fewestDigits) return state_.set({});
    state_.set({PhoneSearchState::searching, {}});
    flows_.start(look(digits), u"find a member by phone"_s);
}

Task<> PhoneSearch::look(QString digits) {
    PhoneSearchState result{PhoneSearchState::failed, {}};
    const FindMembersByPhoneCommand command{{}, digits};
    try {
        result.members = co_await host_.carryOut(command);
        result.stage = PhoneSearchState::found;
    } catch (const ApiFailure& failure) {
        if (!isWithoutServer(failure)) reportFailure(std::current_exception(), u"find a member by phone"_s);
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"find a member by phone"_s);
    }
    state_.set(std::move(result));
}

}  // namespace zeq
