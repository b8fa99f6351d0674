/*
 * Writes branches and their policies to the mirror and sends the server the whole record each
 * time, not just what changed. An edit starts from the stored row, so columns that a Branch
 * doesn't carry, such as the country code, survive it. Policies are read through
 * operationalPolicyRow(), and a branch that so far went by the rules of the business gets a row of
 * its own on its first change.
 */
#include "app/admin/branch_writer.h"

#include "app/admin/branch_reader.h"
#include "app/database/rows/stock.h"

namespace zeq {

namespace {

/// People see and type the address as one line; the parts stay as long as that line does.
void setAddress(MirrorBranchRow& row, const QString& line) {
    // An unchanged line keeps its parts. A changed one goes whole into the first part and the
    // others are cleared, or they would be joined on again: "Main 7, Center" with the district
    // "Center" left in place would read "Main 7, Center, Center".
    if (branchAddressLine(row) == line) return;
    row.addressLine1 = textOrNone(line);
    row.addressLine2.reset();
    row.district.reset();
    row.city.reset();
}

Json bodyOf(const MirrorBranchRow& row) {
    // A part that is missing is sent as an empty text, not as null.
    const auto text = [](const std::optional<QString>& part) { return part.value_or(QString()); };
    return {{"code", text(row.code)},
            {"name", row.name},
            {"timezone", row.timezone},
            {"address",
             {{"line1", text(row.addressLine1)},
              {"line2", text(row.addressLine2)},
              {"district", text(row.district)},
              {"city", text(row.city)},
              {"country_code", text(row.countryCode)}}},
            {"phone", text(row.phone)},
            {"sales_channels", decodeIdList(row.salesChannels)},
            {"active", row.active}};
}

Json bodyOf(const MirrorOperationalPolicyRow& row) {
    return {{"stock_policy", row.stockPolicy},
            {"max_manual_discount_basis_points", row.maxManualDiscountBasisPoints.value},
            {"void_needs_reason", row.voidNeedsReason},
            {"service_charge_basis_points", row.serviceChargeBasisPoints.value},
            {"service_charge_product_id", row.serviceChargeProductId}};
}

/// The server keeps the rules of branches and those of the whole business under one address.
QString ifMatchOf(const MirrorOperationalPolicyRow& row) {
    // Names which row the version belongs to, in the quotes that an entity tag needs: version 3 of
    // the business's rules gives "business-3", of a branch's own "branch-3".
    return u"\"%1-%2\""_s.arg(row.branchId ? u"branch"_s : u"business"_s).arg(row.version);
}

std::optional<RecordBody> storedPolicy(Database& database, const QString& branchId) {
    const auto row = operationalPolicyRow(database, branchId);
    return row ? std::optional(RecordBody{bodyOf(*row), ifMatchOf(*row)}) : std::nullopt;
}

}  // namespace

BranchWriter::BranchWriter(Database& database, const ModuleApiClient& branches, ModuleApiClient policies)
    : database_(database),
      branchApi_(branches),
      policyApi_(std::move(policies)),
      branches_(database, branches, u"branch"_s, u"/locations/branches"_s, bodyOf) {
    // Lets the policy client get the body and tag of a branch's policy from the mirror by the
    // branch's id. Without a row of its own the branch answers with the rules of the business, and
    // the tag says so.
    policyApi_.bodies().tell(u"/policies/operational/branches/*"_s,
                             [&database](const QString& id) { return storedPolicy(database, id); });
}

Branch BranchWriter::save(Branch branch) {
    auto edit = branches_.edit(branch.id);
    MirrorBranchRow& row = edit.row;
    // For a new branch the id comes from the row, and the caller gets it back in the result.
    branch.id = row.id;
    row.code = textOrNone(branch.code);
    row.name = branch.name;
    row.timezone = branch.timezone;
    setAddress(row, branch.address);
    row.phone = textOrNone(branch.phone);
    QStringList modes;
    for (const SaleMode mode : branch.saleModes)
        modes.push_back(wireText(mode));
    row.salesChannels = jsonText(modes);
    row.active = branch.active;

    // A known branch is one row, which ServerRecords can save by itself. A new one comes with a
    // storage, and both rows have to be put in the same write.
    if (!edit.isNew()) {
        branches_.save(edit, bodyOf(row));
        return branch;
    }
    // It sells from a storage of its own from the start.
    const MirrorStorageRow storage{.id = newUuidV7(),
                                   .branchId = row.id,
                                   .name = u"Үндсэн агуулах"_s,
                                   .isDefault = true,
                                   .active = row.active,
                                   .version = 1,
                                   .serverUpdatedAt = now()};
    // The server is told the id made here, so both sides mean the same storage.
    Json body{{"default_storage_id", storage.id}};
    body.update(bodyOf(row));
    ServerWrite write = branches_.saveRequest(edit, body);
    write.touched.push_back({u"storage"_s, storage.id});
    branchApi_.write(write, [&] {
        database_.put(row);
        database_.put(storage);
    });
    return branch;
}

void BranchWriter::archive(const QString& id) {
    // Going through Branch loses no part of the address: setAddress() finds the line unchanged and
    // leaves the row's parts alone.
    Branch branch = branchFromRow(branches_.edit(id).row);
    branch.active = false;
    save(std::move(branch));
}

void BranchWriter::savePolicies(const BranchPolicies& policies) {
    const auto present = operationalPolicyRow(database_, policies.branchId);
    if (!present) {
        throw Failure(FailureKind::state, {},
                      u"no operational policy for %1 in the mirror"_s.arg(policies.branchId));
    }
    // True for the server's row and for one made here earlier. Only the rules of the whole
    // business have no branch; they are left as they are, and a new row is begun beside them.
    const bool isOwn = present->branchId.has_value();
    MirrorOperationalPolicyRow row;
    if (isOwn) {
        row = *present;
    } else {
        // By this id operationalPolicyRow() tells the row from one that the server has sent.
        row.id = tillPolicyId(policies.branchId);
        row.branchId = policies.branchId;
        row.serverUpdatedAt = now();
    }
    ++row.version;
    row.stockPolicy = wireText(policies.stockPolicy);
    row.maxManualDiscountBasisPoints = policies.maxManualDiscount;
    row.voidNeedsReason = policies.voidNeedsReason;
    row.serviceChargeBasisPoints = policies.serviceCharge;
    row.serviceChargeProductId = policies.serviceChargeProductId;
    // The tag names the row that was read, before its version was raised: a branch's own row at
    // version 4 is stored as 5 and sent with "branch-4". On the first change it is the tag of the
    // business's rules.
    policyApi_.write({.method = u"PUT"_s,
                      .path = u"/policies/operational/branches/"_s + pathSegment(policies.branchId),
                      .body = bodyOf(row),
                      .ifMatch = ifMatchOf(*present),
                      .touched = {{u"operational_policy"_s, row.id}}},
                     [&] { database_.put(row); });
}

}  // namespace zeq
