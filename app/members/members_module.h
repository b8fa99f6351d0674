#pragma once

#include "app/members/member.h"
#include "app/members/member_debts.h"
#include "app/members/member_tier.h"
#include "app/server/module_api.h"

namespace zeq {

/// The business's members for everybody who sells: who they are, what they owe, and what they may still owe.
/// The server keeps the list; the till holds it for this run.
class MembersModule {
  public:
    MembersModule(Database& database, const Host& host, ModuleApiClient api);

    TillModule module();
    /// Once the host has started: members come with the first person who may see them.
    void start();
    Task<> reload();

  private:
    Task<std::vector<MemberProfile>> fetch() const;
    std::vector<MemberProfile> profiles() const;
    std::optional<LoanFailure> checkCredit(const CheckMemberCreditQuery& query) const;
    Task<> refreshSometimes();

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
    /// As the server lists them, without their credit.
    Observable<std::vector<MemberProfile>> listed_;
    Live<std::vector<MemberTier>> tiers_;
    MemberDebts debtReader_;
    Live<std::map<QString, Tugriks>> debts_;
    /// Who may buy on credit, and up to which debt.
    Live<std::map<QString, std::pair<bool, Tugriks>>> terms_;
    Derived<std::vector<MemberProfile>> profiles_;
    bool warnsAtLimit_ = false;
    std::optional<Instant> loadedAt_;
    Watch person_;
    Flows flows_;
};

}  // namespace zeq
