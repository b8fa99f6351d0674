/*
 * Describes this till from its registration and decides whether the signed-in person may open a
 * part of it. The policy's capability names become enum values through the name table, and mayUse
 * weighs them against the person's rights.
 */
#include "app/server/terminal_device.h"

#include "app/core/literals.h"
#include "app/server/staff_access.h"

namespace zeq {

template <>
std::span<const Name<TerminalCapability>> namesOf<TerminalCapability>() {
    using Capability = TerminalCapability;
    // A capability without an entry here would be dropped from policies by terminalDeviceOf and
    // missed by terminalSessionOf, which fills in full access from this table.
    static constexpr Name<Capability> names[] = {
        {Capability::sell, u"sell"},
        {Capability::catalog, u"catalog"},
        {Capability::inventory, u"inventory"},
        {Capability::purchasing, u"purchasing"},
        {Capability::customers, u"customers"},
        {Capability::discounts, u"discounts"},
        {Capability::reports, u"reports"},
        {Capability::history, u"history"},
        {Capability::operationsSettings, u"settings.operations"},
        {Capability::paymentSettings, u"settings.payments"},
        {Capability::hardwareSettings, u"settings.hardware"},
        {Capability::accessibilitySettings, u"settings.accessibility"},
    };
    return names;
}

TerminalDevice terminalDeviceOf(const DeviceRegistration& registration) {
    TerminalDevice device;
    device.deviceId = u"this-terminal"_s;
    device.displayName = registration.deviceName.value_or(QString());
    if (const auto& policy = registration.policy) {
        device.deviceId = policy->deviceId;
        device.displayName = policy->displayName;
        for (const QString& name : policy->capabilities) {
            // Unknown names are skipped, so the rest of the policy still counts.
            if (const auto capability = fromWire<TerminalCapability>(name))
                device.capabilities.insert(*capability);
        }
    }
    // Comes last because the policy's name replaces the registered one even when it is empty.
    if (device.displayName.isEmpty()) device.displayName = u"Шинэ төхөөрөмж"_s;
    return device;
}

bool mayUse(const Host& host, TerminalCapability capability) {
    const auto& person = *host.answer(SignedInStaffQuery{});
    // With nobody signed in the answer is no, whatever the till may open. Full access overrules
    // the till's capabilities.
    return person &&
           (person->hasFullAccess() || host.answer(ThisTerminalQuery{})->capabilities.contains(capability));
}

}  // namespace zeq
