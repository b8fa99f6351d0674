/*
 * Finds members by the end of their phone number and reads their visits. PhoneSearch turns typing
 * into a command for the host and publishes each stage. findMembersByPhone asks the server first
 * and falls back on the members known here only when the server can't be reached, while any other
 * failure goes on to the caller.
 */
#include "app/members/member_lookup.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

constexpr int fewestDigits = 6;
/// Behind a country's or an operator's prefix they are the same.
constexpr int lastDigits = 8;

MemberVisit visitFrom(const Fields& fields) {
    // What it doesn't understand it doesn't half show.
    fields.optionalText("order_id");
    MemberVisit visit{.appointmentId = fields.text("appointment_id"),
                      .state = fields.text("state"),
                      .startsAt = fields.time("starts_at"),
                      .resourceName = fields.optionalText("resource_name").value_or(QString()),
                      .amount = wholeTugriks(moneyFrom(fields.member("amount")))};
    const Json& services = fields.member("services");
    // Null passes as no services, and the loop below then does nothing.
    if (!services.is_null() && !services.is_array()) fields.refuse("services");
    for (const Json& service : services)
        visit.services << (service.is_string() ? service.get<QString>() : jsonText(service));
    return visit;
}

FoundMember memberFrom(const Fields& fields) {
    FoundMember member{.id = fields.text("id"),
                       .name = fields.text("name"),
                       .phone = fields.optionalText("phone").value_or(QString()),
                       .note = fields.optionalText("note").value_or(QString()),
                       .visits = fields.optionalInteger("visits").value_or(0),
                       .noShows = fields.optionalInteger("no_show_count").value_or(0)};
    if (fields.member("last_visit").is_object()) member.lastVisit = visitFrom(fields.object("last_visit"));
    return member;
}

std::vector<FoundMember> knownWith(const Members& known, const QString& phone) {
    std::vector<FoundMember> members;
    for (const MemberProfile& member : known) {
        if (endsWithDigits(member.phone, phone))
            members.push_back({.id = member.id, .name = member.name, .phone = member.phone});
    }
    return members;
}

bool isWithoutServer(const ApiFailure& failure) {
    return failure.kind == ApiFailureKind::offline || failure.kind == ApiFailureKind::notConfigured;
}

}  // namespace

bool endsWithDigits(const QString& phone, const QString& typed) {
    // Only the last eight digits count: 97612345678 typed finds a member stored as 12345678. Fewer
    // digits are compared as they are, so 5678 fits too.
    const QString wanted = phoneDigits(typed).right(lastDigits);
    // Each text ends with an empty one, so without the first check nothing typed would match
    // everybody.
    return !wanted.isEmpty() && phoneDigits(phone).endsWith(wanted);
}

// The parameters are taken by value because the coroutine outlives the call that starts it.
Task<std::vector<FoundMember>> findMembersByPhone(ModuleApiClient api, std::function<Members()> known,
                                                  QString phone) {
    ApiQuery query;
    query.emplace_back(u"phone"_s, phone);
    std::vector<FoundMember> members;
    try {
        const Json answer = co_await api.get(u"/v1/customer-terminal"_s, ApiActor::device, std::move(query));
        for (const Fields& each : Fields(answer, u"members"_s).optionalObjects("customers"))
            members.push_back(memberFrom(each));
    } catch (const ApiFailure& failure) {
        if (!isWithoutServer(failure)) throw;
        members = knownWith(known(), phone);
        // An empty result would read as "no such member", though the server was never asked, so
        // the failure goes on.
        if (members.empty()) throw;
    }
    co_return members;
}

Task<std::vector<MemberVisit>> readMemberVisits(ModuleApiClient api, QString memberId) {
    const QString path = u"/v1/customer-terminal/%1/visits"_s.arg(pathSegment(memberId));
    const Json answer = co_await api.get(path);
    std::vector<MemberVisit> visits;
    const Fields history(answer, u"visits"_s);
    history.text("customer_id");
    for (const char* count : {"visit_count", "no_show_count"})
        history.optionalInteger(count);
    for (const Fields& each : history.optionalObjects("visits"))
        visits.push_back(visitFrom(each));
    co_return visits;
}

void PhoneSearch::search(const QString& typed) {
    const QString digits = phoneDigits(typed);
    // Comes before the length check, so deleting digits also ends a search under way and its
    // answer can't replace the idle state.
    flows_.endAll();
    if (digits.size() < fewestDigits) return state_.set({});
    state_.set({PhoneSearchState::searching, {}});
    flows_.start(look(digits), u"find a member by phone"_s);
}

Task<> PhoneSearch::look(QString digits) {
    // Starts as failed, so a handler that returns normally leaves the right stage for the last
    // line.
    PhoneSearchState result{PhoneSearchState::failed, {}};
    const FindMembersByPhoneCommand command{{}, digits};
    try {
        result.members = co_await host_.carryOut(command);
        result.stage = PhoneSearchState::found;
    } catch (const ApiFailure& failure) {
        // Being offline shows as failed but isn't worth a report.
        if (!isWithoutServer(failure)) reportFailure(std::current_exception(), u"find a member by phone"_s);
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"find a member by phone"_s);
    }
    state_.set(std::move(result));
}

}  // namespace zeq
