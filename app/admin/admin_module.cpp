#include "app/admin/admin_module.h"

#include "app/admin/branch_reader.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

SaleModeSetup readSaleModes(Database& database) {
    const CurrentBranch branch = readCurrentBranch(database);
    if (!branch.record) return {};
    SaleModeSetup setup = saleModeSetupOf(branch.record->saleModes);
    if (setup.has(SaleMode::table)) return setup;
    // Until its last guests have paid a till keeps its floor: nobody else can take their orders.
    const auto guests = database.value<qint64>(
        "SELECT 1 FROM local_parked_orders WHERE kind = 'table' AND registration = ? LIMIT 1",
        readRegistrationId(database));
    if (guests) {
        setup.modes.push_back(SaleMode::table);
        setup = saleModeSetupOf(setup.modes);
    }
    return setup;
}

}  // namespace

AdminModule::AdminModule(Database& database)
    : database_(database),
      branches_(database, readBranches),
      currentBranch_(database, readCurrentBranch),
      saleModes_(database, readSaleModes),
      paymentMethods_(database, readPaymentMethods) {}

const Live<BranchPolicies>& AdminModule::policiesOf(const QString& branchId) {
    const auto read = [branchId](Database& database) { return readBranchPolicies(database, branchId); };
    return policies_.try_emplace(branchId, database_, read).first->second;
}

std::vector<TillModule> AdminModule::modules() {
    return {{.id = u"branches"_s,
             .roots = {{u"/v1/locations"_s}},
             .handlers = {answers<BranchListQuery>([this](auto&) -> auto& { return branches_; }),
                          answers<CurrentBranchQuery>([this](auto&) -> auto& { return currentBranch_; })}},
            {.id = u"tenants"_s,
             .handlers = {answers<SaleModeSetupQuery>([this](auto&) -> auto& { return saleModes_; })}},
            {.id = u"policies"_s, .handlers = {answers<BranchPoliciesQuery>([this](auto& query) -> auto& {
                                      return policiesOf(query.branchId);
                                  })}},
            {.id = u"payments"_s,
             .handlers = {answers<PaymentMethodsQuery>([this](auto&) -> auto& { return paymentMethods_; })}}};
}

}  // namespace zeq
