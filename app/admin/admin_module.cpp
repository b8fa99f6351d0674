#include "app/admin/admin_module.h"

#include "app/admin/branch_reader.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/kitchen.h"
#include "app/sync/refusals.h"

namespace zeq {

namespace {

/// Until its last guests have paid a till keeps its floor: nobody else can take their orders.
bool hasGuestsAtTables(Database& database) {
    return database
        .value<qint64>("SELECT 1 FROM local_parked_orders WHERE kind = 'table' AND registration = ? LIMIT 1",
                       readRegistrationId(database))
        .has_value();
}

/// Whoever has an hour in the branch comes, and may have paid ahead. Who has lost it here has to be told.
bool expectsGuests(Database& database, const QString& branchId) {
    const auto booked = database.value<qint64>(
        "SELECT 1 FROM mirror_appointments WHERE branch_id = ? AND starts_at >= ? AND order_id IS NULL "
        "AND state IN ('booked', 'arrived', 'in_service') LIMIT 1",
        branchId, startOfDay(today()));
    return booked || !readUntoldBookings(database).empty();
}

/// Begun at the register or put aside there.
bool hasOrders(Database& database) {
    return database
        .value<qint64>(
            "SELECT 1 FROM local_parked_orders WHERE kind IN ('current', 'held') AND registration = ? LIMIT "
            "1",
            readRegistrationId(database))
        .has_value();
}

/// Nobody waits longer for what was paid, and many shops never hand over their numbers.
constexpr auto longestWait = 2h;

/// Who has paid at the counter is called there, also when the office has given it up. None: nobody waits.
std::optional<Instant> lastPaidAtCounter(Database& database, const QString& branchId) {
    return database.value<Instant>(
        "SELECT created_at FROM mirror_order_numbers WHERE branch_id = ? AND business_date >= ? "
        "AND prefix <> ? AND state IN ('preparing', 'ready') AND created_at > ? "
        "ORDER BY created_at DESC LIMIT 1",
        branchId, dayText(businessDay(now() - longestWait)), tableNumberLetter, now() - longestWait);
}

SaleModeSetup readSaleModes(Database& database) {
    const CurrentBranch branch = readCurrentBranch(database);
    if (!branch.record) return {};
    const SaleModeSetup setup = saleModeSetupOf(branch.record->saleModes);
    // What the branch has given up goes with its last guests.
    std::vector<SaleMode> modes = setup.modes;
    if (!setup.has(SaleMode::table) && hasGuestsAtTables(database)) modes.push_back(SaleMode::table);
    if (!setup.has(SaleMode::booking) && expectsGuests(database, branch.id))
        modes.push_back(SaleMode::booking);
    const bool isCounterCalling =
        !setup.has(SaleMode::counter) && lastPaidAtCounter(database, branch.id).has_value();
    if (isCounterCalling) modes.push_back(SaleMode::counter);
    // The counter takes them as well; at tables nobody would get at them.
    const bool sellsAtOnce = setup.has(SaleMode::registerSale) || setup.has(SaleMode::counter);
    if (!sellsAtOnce && hasOrders(database)) modes.push_back(SaleMode::registerSale);
    SaleModeSetup all = saleModeSetupOf(modes);
    all.isCounterCalling = isCounterCalling;
    return all;
}

}  // namespace

AdminModule::AdminModule(Database& database)
    : database_(database),
      branches_(database, readBranches),
      currentBranch_(database, readCurrentBranch),
      saleModes_(database, readSaleModes,
                 [](Database& database, Instant) -> std::optional<Instant> {
                     const auto paidAt = lastPaidAtCounter(database, readCurrentBranch(database).id);
                     return paidAt ? std::optional(*paidAt + longestWait) : std::nullopt;
                 }),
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
