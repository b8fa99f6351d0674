#pragma once

#include <vector>

#include "app/admin/branch.h"
#include "app/database/database.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/sales.h"

namespace zeq {

Branch branchFromRow(const MirrorBranchRow& row);
/// The parts of the address that aren't blank, in one line.
QString branchAddressLine(const MirrorBranchRow& row);

/// This till's branch first, the others by name.
std::vector<Branch> readBranches(Database& database);
CurrentBranch readCurrentBranch(Database& database);

/// The rule that a branch goes by: its own, before that of the whole business.
std::optional<MirrorOperationalPolicyRow> operationalPolicyRow(Database& database, const QString& branchId);
BranchPolicies readBranchPolicies(Database& database, const QString& branchId);

}  // namespace zeq
