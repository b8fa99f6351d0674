#pragma once

#include <map>
#include <vector>

#include "app/admin/branch.h"
#include "app/admin/payment_method.h"
#include "app/admin/sale_modes.h"
#include "app/database/database.h"

namespace zeq {

/// The business's branches, the rules that they sell by and the ways to pay, for all other features.
class AdminModule {
  public:
    explicit AdminModule(Database& database);

    /// The features "branches", "tenants", "policies" and "payments".
    std::vector<TillModule> modules();

  private:
    const Live<BranchPolicies>& policiesOf(const QString& branchId);

    Database& database_;
    Live<std::vector<Branch>> branches_;
    Live<CurrentBranch> currentBranch_;
    Live<SaleModeSetup> saleModes_;
    std::map<QString, Live<BranchPolicies>> policies_;
    Live<std::vector<PaymentMethod>> paymentMethods_;
};

}  // namespace zeq
