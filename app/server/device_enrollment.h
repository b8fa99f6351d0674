#pragma once

#include <QString>
#include <optional>

#include "app/core/names.h"
#include "app/server/device_policy.h"
#include "app/server/sign_in_problem.h"

namespace zeq {

enum class EnrollmentPhase { pending, rejected, registered, revoked, unauthorized };
template <>
std::span<const Name<EnrollmentPhase>> namesOf<EnrollmentPhase>();

/// What the till keeps of its membership in a business.
struct DeviceEnrollment {
    EnrollmentPhase phase = EnrollmentPhase::pending;
    /// The business's id, or the organisation code that was typed as long as the id is unknown.
    std::optional<QString> tenant;
    std::optional<QString> deviceId;
    std::optional<Instant> requestExpiresAt;
    std::optional<QString> rejectionReason;
    bool operator==(const DeviceEnrollment&) const = default;
};

enum class DeviceRegistrationStatus { unregistered, pending, registered, rejected, revoked };

/// The till's membership as screens see it.
struct DeviceRegistration {
    DeviceRegistrationStatus status = DeviceRegistrationStatus::unregistered;
    std::optional<QString> tenantId;
    std::optional<QString> joinCode;
    std::optional<QString> deviceName;
    /// Whether a join request waits for the owner's answer.
    bool hasRequest = false;
    /// Four digits that the owner sees beside the request.
    std::optional<QString> confirmationCode;
    std::optional<DeviceAccessPolicy> policy;
    std::optional<DeviceAccessErrorReason> reason;
    bool operator==(const DeviceRegistration&) const = default;
};

/// None: there is no record, or one that can't be read.
std::optional<DeviceEnrollment> readDeviceEnrollment(Database& database);

/// Keeps the record. When the till leaves a business, everything copied from its server goes in the same
/// transaction; work done before the business's id was known gets that id.
void storeDeviceEnrollment(Database& database, const DeviceEnrollment& enrollment);

/// The till belongs to nobody any more. Its journals and outbox stay.
void forgetDeviceData(Database& database);

/// Three letters, "-" and three digits, with blanks around them or without.
bool isJoinCodeFormat(const QString& text);
/// "ABC-123" for " abc123 ", which people type too. Anything else stays as it is.
QString tidyJoinCode(const QString& text);
/// These tell the two things apart that `DeviceEnrollment::tenant` may hold.
std::optional<QString> joinCodeOrNull(const std::optional<QString>& tenant);
std::optional<QString> withoutJoinCode(const std::optional<QString>& tenant);
/// The same four digits here and at the server, from the handle of the request.
QString joinConfirmationCode(const QString& handle);

/// Of a till that has been enrolled.
DeviceRegistration registrationStateFrom(Database& database, EnrollmentPhase phase,
                                         const std::optional<QString>& tenantId,
                                         const std::optional<DeviceAccessPolicy>& policy,
                                         const std::optional<QString>& deviceName = {});
/// Of a till that has asked, and waits or was refused.
DeviceRegistration requestStateFrom(DeviceRegistrationStatus status, const std::optional<QString>& tenant,
                                    const std::optional<QString>& handle = {});

}  // namespace zeq
