#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A member of staff. The PIN's hash is for signing in only.
struct MirrorStaffRow {
    QString id;
    std::optional<QString> branchId;
    std::optional<QString> employeeCode;
    QString displayName;
    std::optional<QString> email;
    std::optional<QString> phone;
    std::optional<QString> jobTitle;
    std::optional<QString> pinHash;
    QString status;
    QString roleIds;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorStaffRow&) const = default;
};

/// A role and its permissions.
struct MirrorRoleRow {
    QString id;
    QString code;
    QString displayName;
    std::optional<QString> description;
    bool isSystem = false;
    QString permissions;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorRoleRow&) const = default;
};

}  // namespace zeq
