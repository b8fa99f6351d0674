/*
 * Reads the mirrored member levels into MemberTier values, sorted by name and with the inactive
 * ones among them.
 */
#include "app/members/member_tier.h"

#include "app/database/rows/credit.h"

namespace zeq {

std::vector<MemberTier> readMemberTiers(Database& database) {
    std::vector<MemberTier> tiers;
    for (const auto& row : database.all<MirrorMemberTierRow>("ORDER BY name COLLATE NAMES")) {
        // Without credit the limit is 0, whatever the row holds.
        tiers.push_back({row.id, row.name, row.pointsEnabled, row.loanEnabled,
                         Tugriks(row.loanEnabled ? row.loanLimitMinor : 0), row.active});
    }
    return tiers;
}

}  // namespace zeq
