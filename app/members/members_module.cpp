#include "app/members/members_module.h"

#include "app/core/text.h"
#include "app/database/rows/credit.h"
#include "app/members/credit_journal.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr int mostPages = 5;
constexpr auto longEnough = 10min;

std::map<QString, std::pair<bool, Tugriks>> readTerms(Database& database) {
    std::map<QString, std::pair<bool, Tugriks>> terms;
    for (const auto& row : database.all<MirrorLoanBalanceRow>())
        terms[row.id] = {row.loanEnabled, Tugriks(row.creditLimitMinor)};
    return terms;
}

}  // namespace

MembersModule::MembersModule(Database& database, const Host& host, ModuleApiClient api)
    : database_(database),
      host_(host),
      api_(std::move(api)),
      tiers_(database, readMemberTiers),
      debtReader_(database),
      debts_(database, [this](Database&) { return debtReader_.all(); }),
      terms_(database, readTerms),
      profiles_([this] { return profiles(); }, listed_, tiers_, terms_) {}

TillModule MembersModule::module() {
    return {
        .id = u"customers"_s,
        .handlers = {
            answers<MembersQuery>([this](auto&) -> auto& { return profiles_; }),
            answers<MemberTiersQuery>([this](auto&) -> auto& { return tiers_; }),
            answers<MemberDebtsQuery>([this](auto&) { return *debts_; }),
            answers<MemberDebtQuery>([this](auto& query) {
                const auto debt = debts_->find(query.memberId);
                return debt == debts_->end() ? Tugriks() : debt->second;
            }),
            answers<WarnAtCreditLimitQuery>([this](auto&) { return warnsAtLimit_; }),
            answers<CheckMemberCreditQuery>([this](auto& query) { return checkCredit(query); }),
            writes<ChargeMemberCreditChange>([this](auto& change) { chargeMemberCredit(database_, change); }),
            hears<PullEnded>([this](PullEnded) { return refreshSometimes(); }),
        }};
}

void MembersModule::start() {
    const auto load = [this] { flows_.start(reload()); };
    person_ = host_.answer(SignedInStaffQuery{}).watch(load);
    load();
}

Task<> MembersModule::refreshSometimes() {
    if (!loadedAt_ || now() - *loadedAt_ >= longEnough) co_await reload();
}

// Quiet: without a line, or without anybody who may see members, those of before stay.
Task<> MembersModule::reload() {
    if (!*host_.answer(SignedInStaffQuery{})) co_return;
    try {
        listed_.set(co_await fetch());
        loadedAt_ = now();
        const Json policy = co_await api_.get(u"/v1/customers/loan/policy"_s, ApiActor::owner);
        const auto rules = Fields(policy, {}, Fields::lenient).optionalObject("policy");
        warnsAtLimit_ = rules && rules->optionalFlag("warn_at_limit").value_or(false);
    } catch (const Failure&) {
    }
}

Task<std::vector<MemberProfile>> MembersModule::fetch() const {
    std::vector<MemberProfile> members;
    ApiQuery query{{u"limit"_s, u"200"_s}};
    for (int page = 0; page < mostPages; ++page) {
        const Json answer = co_await api_.get(u"/v1/customers"_s, ApiActor::owner, query);
        const Fields fields(answer, {}, Fields::lenient);
        for (const Fields& entry : fields.optionalObjects("customers")) {
            const auto text = [&](const char* key) { return entry.optionalText(key).value_or(QString()); };
            MemberProfile profile{text("id"), text("name"), text("phone"), text("email")};
            if (profile.id.isEmpty() || !entry.optionalFlag("active").value_or(true)) continue;
            profile.tierId = entry.optionalText("tier_id");
            profile.pointsEnabled = entry.optionalFlag("points_enabled").value_or(false);
            members.push_back(std::move(profile));
        }
        const QString next = fields.optionalText("next_cursor").value_or(QString());
        if (next.isEmpty()) break;
        query = {{u"limit"_s, u"200"_s}, {u"cursor"_s, next}};
    }
    co_return members;
}

std::vector<MemberProfile> MembersModule::profiles() const {
    std::vector<MemberProfile> profiles = *listed_;
    for (MemberProfile& profile : profiles) {
        const auto tier = std::ranges::find(*tiers_, profile.tierId.value_or(QString()), &MemberTier::id);
        if (!profile.tierId) profile.pointsEnabled = false;
        if (tier != tiers_->end()) profile.pointsEnabled = tier->pointsEnabled;
        if (const auto terms = terms_->find(profile.id); terms != terms_->end())
            std::tie(profile.loanEnabled, profile.creditLimit) = terms->second;
    }
    return profiles;
}

std::optional<LoanFailure> MembersModule::checkCredit(const CheckMemberCreditQuery& query) const {
    const auto member = std::ranges::find(*profiles_, query.memberId, &MemberProfile::id);
    if (member == profiles_->end()) return LoanFailure::noMember;
    if (!member->loanEnabled) return LoanFailure::notAllowed;
    const auto debt = debts_->find(member->id);
    const Tugriks owed = debt == debts_->end() ? Tugriks() : debt->second;
    if (creditOverLimit(*member, owed, query.amount).isZero()) return {};
    const auto& person = *host_.answer(SignedInStaffQuery{});
    if (!person || !person->isOwner()) return LoanFailure::ownerRequired;
    return query.approvalReason.trimmed().isEmpty() ? std::optional(LoanFailure::reasonRequired)
                                                    : std::nullopt;
}

}  // namespace zeq
