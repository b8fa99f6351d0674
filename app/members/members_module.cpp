#include "app/members/members_module.h"

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/core/literals.h"

namespace zeq {

MembersModule::MembersModule(Database& database, Host& host, const ModuleApiClient& api)
    : host_(host),
      api_(api),
      members_(database, api),
      credit_(database, host, api, members_),
      editing_(database, host, api, members_, credit_),
      loanPolicy_(database, host, api),
      points_(database, host, members_),
      tiers_(database, readMemberTiers) {}

TillModule MembersModule::module() {
    return {.id = u"customers"_s,
            .roots = {{u"/v1/customers"_s, u"/v1/customer-terminal"_s}},
            .handlers = {
                answers<MembersQuery>([this](auto&) -> auto& { return profiles(); }),
                answers<MemberQuery>([this](auto& query) { return profiles()->find(query.memberId); }),
                answers<MemberTiersQuery>([this](auto&) -> auto& { return tiers_; }),
                answers<MemberDebtsQuery>([this](auto&) { return *credit_.debts(); }),
                answers<MemberDebtQuery>([this](auto& query) { return credit_.debtOf(query.memberId); }),
                answers<CheckMemberCreditQuery>([this](auto& query) { return credit_.checkCharge(query); }),
                answers<WarnAtCreditLimitQuery>([this](auto&) {
                    const auto& policy = *loanPolicy_.policy();
                    return policy && policy->warnsAtLimit;
                }),
                answers<LoyaltyProgramQuery>([this](auto&) { return std::optional(*points_.program()); }),
                answers<PointsBalancesQuery>([this](auto&) { return *points_.balances(); }),
                writes<ChargeMemberCreditChange>([this](auto& charge) { credit_.charge(charge); }),
                writes<RedeemPointsChange>([this](auto& spent) { return points_.redeem(spent); }),
                writes<AwardPointsChange>([this](auto& earned) { return points_.earn(earned); }),
                writes<TakePointsBackChange>([this](auto& returned) { points_.takeBack(returned); }),
                carriesOut<FindMembersByPhoneCommand>(
                    [this](FindMembersByPhoneCommand command) { return findByPhone(command.phone); }),
                carriesOut<MemberVisitsCommand>(
                    [this](MemberVisitsCommand command) { return readMemberVisits(api_, command.memberId); }),
                hears<WindowShownEvent>([this](auto) { return readAhead(); }),
                hears<PullEnded>([this](PullEnded pull) { return readAfterPull(std::move(pull)); }),
            }};
}

const Observable<Members>& MembersModule::profiles() {
    readWhenSignedIn();
    if (!profiles_) profiles_.emplace([this] { return *members_.profiles(); }, members_.profiles());
    profiles_->set(*members_.profiles());
    return *profiles_;
}

void MembersModule::startReading() {
    members_.startReading();
    loanPolicy_.startReading();
}

Task<> MembersModule::readAhead() {
    co_await readingAhead_.run(members_.readAhead());
    co_await credit_.readAhead();
}

// Who was registered at another till a minute ago is to be served here: the list needs them.
Task<std::vector<FoundMember>> MembersModule::findByPhone(QString phone) {
    auto found = co_await findMembersByPhone(
        api_, [this] { return *members_.profiles(); }, phone);
    if (std::ranges::any_of(found, [this](const FoundMember& each) { return !members_.member(each.id); }))
        members_.startReading();
    co_return found;
}

// The server answers somebody who is signed in, and not everybody gets the same answer.
void MembersModule::readWhenSignedIn() {
    if (profiles_) return;
    const auto read = [this] { flows_.start(readForPerson(), u"read the members"_s); };
    signedIn_ = host_.answer(SignedInStaffQuery{}).watch([this, read] {
        if (*host_.answer(SignedInStaffQuery{})) read();
    });
    read();
}

// A café's till locks itself between two guests, and thousands of members take a hundred questions: what the
// same rights have shown stays for an hour. A pull tells of new ones, and their page reads anew.
Task<> MembersModule::readForPerson() {
    Reader reader;
    if (const auto& person = *host_.answer(SignedInStaffQuery{}))
        reader = {person->roles, person->permissions, person->source};
    loanPolicy_.startReading();
    const bool isSame = reader == reader_;
    if (isSame && *members_.problem() == MemberReadProblem::none && !hasPassed(1h, readAt_)) co_return;
    const bool isOthers = !isSame && members_.isReading();
    reader_ = reader;
    readAt_ = now();
    co_await members_.read();
    if (isOthers) co_await members_.read();
}

// Somebody who began without a line gets the list when it is there. Debts come with the pull: the list is old
// only when one of them belongs to somebody new.
Task<> MembersModule::readAfterPull(PullEnded pull) {
    if (!profiles_ || pull.result.outcome != SyncPullOutcome::caughtUp) co_return;
    const bool isOld =
        pull.result.changedKinds.contains(u"customer_loan_balance"_s) && members_.hasNewStranger();
    if (isOld || *members_.problem() != MemberReadProblem::none) startReading();
}

}  // namespace zeq
