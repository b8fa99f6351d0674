/*
 * Turns the server's answer about this till into a policy, keeps it as the one row of
 * device_policies, and works out the till's branch from that row and the work still open here.
 * Storing first reads the kept policy back and writes only on a difference, so the equality
 * defined here decides what reaches the database. readTillBranch() takes the assigned branch from
 * the stored row, so a new assignment counts only once it has been stored.
 */
#include "app/server/device_policy.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"
#include "app/server/api_failure.h"

namespace zeq {

// The tenant has to stay out: a policy read from the database has none, so it would never equal an
// answer that names one, and an unchanged policy would be written again each time.
bool DeviceAccessPolicy::operator==(const DeviceAccessPolicy& other) const {
    const auto compared = [](const DeviceAccessPolicy& policy) {
        return std::tie(policy.deviceId, policy.branchId, policy.displayName, policy.accessPreset,
                        policy.capabilities, policy.pinHash, policy.version);
    };
    return compared(*this) == compared(other);
}

DeviceAccessPolicy parseDevicePolicy(const Json& answer) {
    const Fields fields(answer, {}, Fields::lenient);
    const auto version = fields.optionalInteger("version");
    const auto capabilities = fields.texts("capabilities");
    // An empty array passes and means no capabilities. Anything but an array is refused, so that a
    // malformed answer can't replace the kept capabilities with none.
    if (!fields.member("capabilities").is_array()) throw malformedResponseError(u"capabilities"_s);
    if (!version) throw malformedResponseError(u"version"_s);
    return {.tenantId = fields.optionalText("tenant_id").value_or(QString()),
            .deviceId = requireJsonString(answer, "device_id"),
            .branchId = fields.optionalText("branch_id"),
            .displayName = requireJsonString(answer, "display_name"),
            .accessPreset = requireJsonString(answer, "access_preset"),
            .capabilities = QStringList(capabilities.begin(), capabilities.end()),
            .pinHash = fields.optionalText("pin_hash").value_or(QString()),
            .version = *version,
            .updatedAt = requireJsonDateTime(answer, "updated_at")};
}

std::optional<DeviceAccessPolicy> readDeviceAccessPolicy(Database& database) {
    const auto row = database.first<DevicePolicyRow>("LIMIT 1");
    if (!row) return {};
    return DeviceAccessPolicy{.deviceId = row->deviceId,
                              .branchId = row->branchId,
                              .displayName = row->displayName,
                              .accessPreset = row->accessPreset,
                              .capabilities = decodeIdList(row->capabilities),
                              .pinHash = row->pinHash.value_or(QString()),
                              .version = row->version,
                              .updatedAt = row->serverUpdatedAt};
}

void storeDeviceAccessPolicy(Database& database, const DeviceAccessPolicy& policy) {
    // It is asked for every minute: an idle till writes nothing.
    if (readDeviceAccessPolicy(database) == policy) return;
    Json capabilities = Json::array();
    for (const QString& capability : policy.capabilities)
        capabilities.push_back(capability);
    DevicePolicyRow row;
    row.deviceId = policy.deviceId;
    row.branchId = policy.branchId;
    row.displayName = policy.displayName;
    row.accessPreset = policy.accessPreset;
    row.capabilities = jsonText(capabilities);
    // Without a hash the column stays unset and is read back as an empty string, which keeps the
    // comparison above true for a till without one.
    if (!policy.pinHash.isEmpty()) row.pinHash = policy.pinHash;
    row.version = policy.version;
    row.serverUpdatedAt = policy.updatedAt;
    row.fetchedAt = now();
    // In one transaction, because a deletion without the insertion would leave the till with no
    // policy and no assigned branch.
    database.transaction([&] {
        database.run("DELETE FROM device_policies");
        database.insert(row);
    });
}

TillBranch readTillBranch(Database& database) {
    const QString registration = readRegistrationId(database);
    const QString given =
        database.value<QString>("SELECT branch_id FROM device_policies").value_or(QString());
    // An open day of this registration decides first, the latest one if there are several. A day
    // opened without a branch holds the till nowhere.
    auto present = database.value<QString>(
        "SELECT branch_id FROM local_drawer_days WHERE closed_at IS NULL AND registration = ? "
        "AND branch_id <> '' ORDER BY opened_at DESC LIMIT 1",
        registration);
    // With no such day, the table order parked longest decides, through the branch of its table.
    // Parked orders of another kind don't count.
    if (!present) {
        present = database.value<QString>(
            "SELECT t.branch_id FROM local_parked_orders o JOIN mirror_dining_tables t ON t.id = o.slot "
            "WHERE o.kind = 'table' AND o.registration = ? ORDER BY o.parked_at LIMIT 1",
            registration);
    }
    // Given "B2" with a day still open in "B1", the result is {"B1", "B2"}. Once that day is
    // closed and no table order is parked, it is {"B2", ""}.
    if (!present || *present == given) return {given, {}};
    return {*present, given};
}

}  // namespace zeq
