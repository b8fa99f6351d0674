/*
 * Prepares what the members' reports need from the inputs: the member list narrowed to the tab's
 * choices, and the till's sums arranged by member id so that they can be joined. Each function
 * reads the inputs anew and keeps nothing between calls.
 */
#include "app/reports/member_sums.h"

#include "app/core/literals.h"
#include "app/members/member_tier.h"
#include "app/reports/report_parts.h"

namespace zeq {

ReportLists memberLists(const Host& host) {
    // Members and tiers are dereferenced and so must be at hand; debts are passed on as they come.
    return {.members = *host.answer(MembersQuery{}),
            .tiers = *host.answer(MemberTiersQuery{}),
            .debts = host.answer(MemberDebtsQuery{})};
}

std::map<QString, std::pair<MemberProfile, MemberName>> wantedMembers(const ReportInputs& inputs) {
    std::map<QString, QString> tiers;
    for (const MemberTier& tier : inputs.lists.tiers)
        tiers[tier.id] = tier.name;
    const QString wanted = inputs.tab.choices.value(u"tier"_s);
    std::map<QString, std::pair<MemberProfile, MemberName>> members;
    for (const MemberProfile& member : inputs.lists.members) {
        // No tier becomes an empty id, which passes when no tier is wanted and gets an empty name.
        const QString tier = member.tierId.value_or(QString());
        if ((wanted.isEmpty() || tier == wanted) && inputs.tab.finds({member.name, member.phone}))
            members[member.id] = {member, {member.name, member.phone, tiers[tier]}};
    }
    return members;
}

std::map<QString, TillSum> visitsOf(const ReportInputs& inputs) {
    std::map<QString, TillSum> visits;
    for (const TillSum& sum : inputs.of(SumTopic::visits))
        visits[sum.key] = sum;
    return visits;
}

std::vector<TillSum> buyers(const ReportInputs& inputs) {
    std::vector<TillSum> buyers = inputs.of(SumTopic::members);
    std::ranges::sort(buyers, [](const TillSum& a, const TillSum& b) {
        // Only the amounts are swapped: they run downwards, and equal ones go by key upwards.
        return std::pair(b.amount, a.key) < std::pair(a.amount, b.key);
    });
    return buyers;
}

std::map<QString, std::pair<Tugriks, Tugriks>> debtChanges(const ReportInputs& inputs) {
    std::map<QString, std::pair<Tugriks, Tugriks>> changes;
    for (const TillSum& sum : inputs.of(SumTopic::credit)) {
        if (sum.part == u"sale") changes[sum.key].first += wholeTugriks(sum.amount);
        // Subtracted, so a repayment kept as -5,000 comes out as 5,000.
        if (sum.part == u"repayment") changes[sum.key].second -= wholeTugriks(sum.amount);
    }
    return changes;
}

}  // namespace zeq
