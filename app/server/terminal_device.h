#pragma once

#include <QString>
#include <set>

#include "app/core/host.h"
#include "app/core/names.h"
#include "app/server/device_enrollment.h"

namespace zeq {

/// The parts of the till that a device may open.
enum class TerminalCapability {
    sell,
    catalog,
    inventory,
    purchasing,
    customers,
    discounts,
    reports,
    history,
    operationsSettings,
    paymentSettings,
    hardwareSettings,
    accessibilitySettings,
};
template <>
std::span<const Name<TerminalCapability>> namesOf<TerminalCapability>();

/// This till as its business knows it.
struct TerminalDevice {
    QString deviceId;
    QString displayName;
    std::set<TerminalCapability> capabilities;
    bool operator==(const TerminalDevice&) const = default;
};

TerminalDevice terminalDeviceOf(const DeviceRegistration& registration);

/// This till; it changes with its policy.
struct ThisTerminalQuery : HostQuery<const Observable<TerminalDevice>&> {};

/// Whether the signed-in person may use this part of the till.
bool mayUse(const Host& host, TerminalCapability capability);

}  // namespace zeq
