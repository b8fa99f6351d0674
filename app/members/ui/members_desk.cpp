#include "app/members/ui/members_desk.h"

#include "app/core/literals.h"
#include "app/members/ui/loan_policy_page.h"
#include "app/members/ui/loyalty_page.h"
#include "app/members/ui/members_page.h"
#include "app/members/ui/tiers_page.h"

namespace zeq {

QString MembersDesk::refusal() const {
    return permissionRefusal(*signedIn(), Permission::customersWrite).value_or(QString());
}

QString MembersDesk::tierName(const std::optional<QString>& id) const {
    for (const MemberTier& tier : *members.tiers()) {
        if (tier.id == id) return tier.name;
    }
    return {};
}

Tugriks MembersDesk::firstLimit(Tugriks known) const {
    const auto& policy = *members.loanPolicy().policy();
    return known.isZero() && policy ? policy->defaultLimit : known;
}

std::vector<ModulePage> memberPages(const MembersDesk& desk) {
    return {{u"customers.customers"_s, [desk](QWidget* parent) { return new MembersPage(desk, parent); }},
            {u"customers.tiers"_s, [desk](QWidget* parent) { return new TiersPage(desk, parent); }},
            {u"customers.loyalty"_s, [desk](QWidget* parent) { return new LoyaltyPage(desk, parent); }},
            {u"settings.loanPolicy"_s, [desk](QWidget* parent) { return new LoanPolicyPage(desk, parent); }}};
}

}  // namespace zeq
