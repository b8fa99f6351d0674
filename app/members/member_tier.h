#pragma once

#include <QString>
#include <vector>

#include "app/core/host.h"
#include "app/core/values.h"
#include "app/database/live.h"

namespace zeq {

/// The conditions that a group of members has.
struct MemberTier {
    /// Empty: not saved yet.
    QString id;
    QString name;
    bool pointsEnabled = false;
    /// May buy on credit.
    bool loanEnabled = false;
    /// 0: no limit, or no credit at all.
    Tugriks loanLimit;
    /// False: not offered for new members.
    bool active = true;
    bool operator==(const MemberTier&) const = default;
};

/// By name, those out of use too.
struct MemberTiersQuery : HostQuery<const Live<std::vector<MemberTier>>&> {};
std::vector<MemberTier> readMemberTiers(Database& database);

}  // namespace zeq
