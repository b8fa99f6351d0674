/*
 * Turns rows of the mirror into branches and policies, and settles which of them count for this
 * till. readCurrentBranch() depends on readBranches() putting the till's own branch first.
 * Policies fall back step by step, from the server's row for the branch to the defaults of
 * BranchPolicies.
 */
#include "app/admin/branch_reader.h"

#include <algorithm>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/server/device_policy.h"

namespace zeq {

QString branchAddressLine(const MirrorBranchRow& row) {
    QStringList parts;
    for (const auto& part : {row.addressLine1, row.addressLine2, row.district, row.city}) {
        if (part && !part->trimmed().isEmpty()) parts.push_back(*part);
    }
    return parts.join(u", "_s);
}

Branch branchFromRow(const MirrorBranchRow& row) {
    return {row.id,
            row.name,
            row.code.value_or(QString()),
            row.timezone,
            branchAddressLine(row),
            row.phone.value_or(QString()),
            saleModesNamed(decodeIdList(row.salesChannels)),
            row.active};
}

std::vector<Branch> readBranches(Database& database) {
    std::vector<Branch> branches;
    for (const auto& row : database.all<MirrorBranchRow>("ORDER BY name COLLATE NAMES"))
        branches.push_back(branchFromRow(row));
    const QString own = readTillBranch(database).id;
    // Stable, so the others keep their order by name. For a till without a branch `own` is empty,
    // and the order by name decides alone.
    std::stable_partition(branches.begin(), branches.end(), [&](const Branch& one) { return one.id == own; });
    return branches;
}

CurrentBranch readCurrentBranch(Database& database) {
    const std::vector<Branch> branches = readBranches(database);
    const TillBranch till = readTillBranch(database);
    CurrentBranch current{.assigned = !till.id.isEmpty(), .id = till.id, .nextId = till.nextId};
    // This is the first by name, and it may be an archived one.
    if (!current.assigned && !branches.empty()) current.id = branches.front().id;
    // The till's own branch stands first, if it is there at all.
    if (!branches.empty() && branches.front().id == current.id) current.record = branches.front();
    return current;
}

std::optional<MirrorOperationalPolicyRow> operationalPolicyRow(Database& database, const QString& branchId) {
    std::optional<MirrorOperationalPolicyRow> business, tillOwn, fromServer;
    for (const auto& row : database.all<MirrorOperationalPolicyRow>()) {
        if (!row.branchId) business = row;
        // A row under tillPolicyId() was made here by BranchWriter::savePolicies() from the rules
        // of the business. It counts only until a row with another id is there for the same
        // branch.
        if (row.branchId == branchId) (row.id == tillPolicyId(branchId) ? tillOwn : fromServer) = row;
    }
    if (fromServer) return fromServer;
    return tillOwn ? tillOwn : business;
}

BranchPolicies readBranchPolicies(Database& database, const QString& branchId) {
    const auto row = operationalPolicyRow(database, branchId);
    if (!row) return {.branchId = branchId};
    // A stock policy that this till can't read becomes `block`, the stricter one, although a
    // branch without any row allows negative stock.
    return {.branchId = branchId,
            .stockPolicy = fromWire<StockPolicy>(row->stockPolicy).value_or(StockPolicy::block),
            .maxManualDiscount = row->maxManualDiscountBasisPoints,
            .voidNeedsReason = row->voidNeedsReason,
            .serviceCharge = row->serviceChargeBasisPoints,
            .serviceChargeProductId = row->serviceChargeProductId};
}

}  // namespace zeq
