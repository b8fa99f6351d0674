/*
 * Keeps the business's credit rules at hand and changes them through queued writes. A read takes
 * the server's answer, lays over it the changes of this till that the server hasn't taken, and
 * publishes the result with the version the next change has to name. A save puts its change in the
 * queue and shows the new rules at once, without waiting for an answer. It needs one good read
 * before it, as without a known version nothing can be saved.
 */
#include "app/members/loan_policy.h"

#include "app/admin/audit_event.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/database/preview_tables.h"
#include "app/server/staff_access.h"

namespace zeq {

static const QString policyPath = u"/customers/loan/policy"_s;

// A missing limit or amount becomes 0, which means no limit. Anything but a real boolean true
// leaves the warning off.
static LoanPolicy policyFrom(const Fields& policy) {
    const auto limit = policy.optionalObject("default_limit");
    const Json& warns = policy.member("warn_at_limit");
    return {Tugriks(limit ? limit->optionalInteger("amount").value_or(0) : 0),
            warns.is_boolean() && warns.get<bool>()};
}

static Json bodyOf(const LoanPolicy& policy) {
    return {{"default_limit", moneyJson(policy.defaultLimit)}, {"warn_at_limit", policy.warnsAtLimit}};
}

// A missing tag becomes an empty text and so gives none. A weak tag such as W/"7" gives none too,
// as "W/7" isn't a number.
std::optional<qint64> versionInTag(const std::optional<QString>& etag) {
    bool isNumber = false;
    const QString text = etag.value_or(QString()).remove(u'"');
    const qint64 version = text.section(u'-', 0, 0).trimmed().toLongLong(&isNumber);
    return isNumber ? std::optional(version) : std::nullopt;
}

LoanPolicyDesk::LoanPolicyDesk(Database& database, Host& host, const ModuleApiClient& api)
    : database_(database), host_(host), api_(api), reading_([this] { return readNow(); }) {
    api_.bodies().tell(policyPath, RecordBodies::FromServer([this](QString) { return newest(); }));
}

Task<std::optional<RecordBody>> LoanPolicyDesk::newest() {
    try {
        const Stored stored = co_await readStored();
        co_return RecordBody{bodyOf(stored.policy), ifMatchValue(stored.version.value_or(0))};
    } catch (const Failure&) {
        co_return std::nullopt;
    }
}

Task<LoanPolicyDesk::Stored> LoanPolicyDesk::readStored() {
    if (hasPreviewTables(database_)) co_return Stored{{Tugriks(500'000), true}, 0};
    ApiRequest request{.path = u"/v1"_s + policyPath};
    const ApiResponse answer = co_await api_.request(std::move(request), ApiActor::owner);
    // An answer without a tag counts as version 0. One whose tag has no number leaves the version
    // unknown, and `save` then refuses.
    co_return Stored{policyFrom(Fields(answer.json, u"answer"_s).object("policy")),
                     answer.etag ? versionInTag(answer.etag) : 0};
}

Task<Done> LoanPolicyDesk::readNow() {
    MemberReadProblem problem = MemberReadProblem::none;
    try {
        auto [policy, version] = co_await readStored();
        version_ = version;
        // What this till has changed and the server hasn't taken yet.
        for (const MemberWrite& write : memberWritesSince(database_, now())) {
            if (write.path != policyPath || write.accepted || write.isIn(version_.value_or(0))) continue;
            // It names only what it changes.
            Json body = bodyOf(policy);
            // Only the keys named by the write are replaced: one that holds just `warn_at_limit`
            // leaves the limit as it was read.
            body.update(write.body);
            policy = policyFrom(Fields(body, write.path));
            // With the server at 7 and two such writes waiting this ends at 9, the version the
            // next save has to name.
            if (version_) ++*version_;
        }
        // Reached only when everything could be read: after a failure the earlier rules stay, and
        // only `problem_` tells of it.
        policy_.set(policy);
    } catch (...) {
        problem = memberReadProblemOf(std::current_exception());
    }
    problem_.set(problem);
    co_return Done{};
}

QString LoanPolicyDesk::save(const LoanPolicy& policy) {
    if (const auto refusal = permissionRefusal(host_, Permission::customersWrite)) return *refusal;
    if (!version_) {
        return u"Кредитийн бодлогыг серверээс уншаагүй тул хадгалах боломжгүй. "
               "Сервертэй холбогдоод хуудсыг дахин нээнэ үү."_s;
    }
    // Has to come before `policy_` is set, as `replaces` takes the rules that were shown until
    // now.
    api_.write({.method = u"PUT"_s,
                .path = policyPath,
                .body = bodyOf(policy),
                .ifMatch = ifMatchValue(*version_),
                .group = u"loan_policy"_s,
                .replaces = *policy_ ? std::optional(bodyOf(**policy_)) : std::nullopt});
    // The queued write will raise the version by one, so a second save before the next read names
    // the right one.
    ++*version_;
    policy_.set(policy);
    const QString limit = policy.defaultLimit.isZero() ? u"Хязгааргүй"_s : formatMoney(policy.defaultLimit);
    host_.publish(AuditEvent{{},
                             u"loan_policy.updated"_s,
                             u"Кредитийн бодлого"_s,
                             {{u"Анхны кредитийн хязгаар"_s, limit},
                              {u"Хязгаарт хүрэхэд анхааруулах"_s, yesOrNo(policy.warnsAtLimit)}}});
    return {};
}

Task<Done> LoanPolicyDesk::read() {
    return reading_.run();
}

void LoanPolicyDesk::startReading() {
    reading_.start();
}

}  // namespace zeq
