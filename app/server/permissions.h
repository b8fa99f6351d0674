#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/core/names.h"

namespace zeq {

/// What an owner can allow to a role, or not. Each kind of work asks for one of them, in its module and on
/// its button: see `permissionRefusal`.
enum class Permission {
    locationsRead,
    locationsWrite,
    catalogRead,
    catalogWrite,
    catalogImport,
    inventoryRead,
    inventoryAdjust,
    inventoryTransfer,
    purchasingRead,
    purchasingWrite,
    ordersCreate,
    ordersRead,
    ordersReadAll,
    ordersDiscount,
    ordersVoid,
    returnsCreate,
    kitchenVoid,
    paymentsRefund,
    fiscalRead,
    fiscalRetry,
    taxRead,
    taxWrite,
    customersRead,
    customersWrite,
    loyaltyRead,
    loyaltyWrite,
    staffRead,
    staffWrite,
    staffResetPin,
    shiftsRead,
    shiftsManage,
    rolesRead,
    rolesWrite,
    reportsRead,
    reportsExport,
    settingsRead,
    settingsWrite,
    devicesRead,
    auditRead,
};
template <>
std::span<const Name<Permission>> namesOf<Permission>();

/// A right as roles list it, and what people read for it. A server may know more of them than the till.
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
