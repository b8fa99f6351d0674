#pragma once

#include <QString>

#include "app/admin/branch.h"
#include "app/database/rows/bookings.h"
#include "app/server/server_records.h"

namespace zeq {

/// Changes branches and the rules that they sell by: at once in the mirrors, and on the server with the
/// operation queued in the same commit.
class BranchWriter {
  public:
    /// Each feature's own way to the server: "branches" and "policies".
    BranchWriter(Database& database, const ModuleApiClient& branches, ModuleApiClient policies);

    /// One without an id is new. Gives the branch with its id.
    Branch save(Branch branch);
    void archive(const QString& id);
    /// Throws for a branch that the server has never given any rules for, not even those of the whole
    /// business.
    void savePolicies(const BranchPolicies& policies);

  private:
    Database& database_;
    ModuleApiClient branchApi_;
    ModuleApiClient policyApi_;
    ServerRecords<MirrorBranchRow> branches_;
};

}  // namespace zeq
