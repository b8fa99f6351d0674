#pragma once

#include "app/admin/branch_writer.h"
#include "app/core/error.h"

namespace zeq {

/// Who counts on a branch.
struct BranchPeople {
    /// They sign in there and nowhere else.
    int staff = 0;
    /// Guests who have an hour there.
    int expected = 0;
};

/// Changes branches as people ask for it: each change is checked, made and told of. A refusal names the field
/// that it belongs to; whatever else goes wrong is thrown.
class BranchOffice {
  public:
    /// Each feature's own way to the server: "branches" and "policies".
    BranchOffice(Database& database, Host& host, const ModuleApiClient& branches, ModuleApiClient policies)
        : database_(database), host_(host), writer_(database, branches, std::move(policies)) {}

    /// A known branch keeps its ways of selling.
    std::optional<Refusal> save(Branch branch);
    /// One open branch is left at least.
    std::optional<Refusal> archive(const QString& id);
    BranchPeople peopleOf(const QString& id) const;
    void setSaleModes(const QString& id, std::vector<SaleMode> modes);
    /// `details`: what changed, for the log.
    void savePolicies(const BranchPolicies& policies, std::vector<std::pair<QString, QString>> details);

  private:
    std::optional<Branch> find(const QString& id) const;
    bool isLastOpen(const QString& id) const;

    Database& database_;
    Host& host_;
    BranchWriter writer_;
};

}  // namespace zeq
