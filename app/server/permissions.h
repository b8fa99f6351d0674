#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"

namespace zeq {

/// A right that roles give, and what people read for it.
struct PermissionInfo {
    QString code;
    QString label;
    bool operator==(const PermissionInfo&) const = default;
};

/// The rights that the till knows by itself, in the order of lists.
const std::vector<PermissionInfo>& builtInPermissions();

/// A right as the server lists it. None: it has no code.
std::optional<PermissionInfo> permissionInfoFromJson(const Json& object);

}  // namespace zeq
