#pragma once

#include <QString>
#include <QStringList>
#include <optional>

#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// What the server says about this device: its name and branch, and what it may do.
struct DeviceAccessPolicy {
    /// Empty when the server didn't tell it, and always when read from the database.
    QString tenantId;
    QString deviceId;
    std::optional<QString> branchId;
    QString displayName;
    QString accessPreset;
    QStringList capabilities;
    /// Empty: none.
    QString pinHash;
    qint64 version = 0;
    Instant updatedAt;

    /// Tenant and time don't count.
    bool operator==(const DeviceAccessPolicy& other) const;
};

/// Throws an ApiFailure that names the member.
DeviceAccessPolicy parseDevicePolicy(const Json& answer);

std::optional<DeviceAccessPolicy> readDeviceAccessPolicy(Database& database);
/// In place of the present one.
void storeDeviceAccessPolicy(Database& database, const DeviceAccessPolicy& policy);

/// For which branch a till works. One that was given to another branch stays in the former one until the day
/// that was opened there is closed and its guests have paid.
struct TillBranch {
    /// Empty: it has been given none.
    QString id;
    /// Where it goes as soon as it can; empty: nowhere.
    QString nextId;
    bool operator==(const TillBranch&) const = default;
};
TillBranch readTillBranch(Database& database);

}  // namespace zeq
