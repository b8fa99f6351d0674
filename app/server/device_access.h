#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/server/api_client.h"
#include "app/server/auth_session.h"
#include "app/server/device_credentials.h"
#include "app/server/device_enrollment.h"

namespace zeq {

struct BranchChoice {
    QString id;
    QString name;
    bool operator==(const BranchChoice&) const = default;
};

/// Joining, pairing or the owner's sign-in ended so.
class DeviceAccessError : public Failure {
  public:
    explicit DeviceAccessError(DeviceAccessErrorReason reason,
                               std::optional<DeviceRegistration> registration = {},
                               std::vector<BranchChoice> branches = {});

    DeviceAccessErrorReason reason;
    /// What is left of the till's membership, when the failure changed it.
    std::optional<DeviceRegistration> registration;
    /// To choose from, for `branchChoiceRequired`.
    std::vector<BranchChoice> branches;
};

/// The till's membership in a business: its talk with the server, and what is kept of it. Nothing here
/// overlaps by itself: `DeviceSignIn` lets one action run after the other.
class DeviceAccessService {
  public:
    DeviceAccessService(Database& database, ApiClient& api, DeviceCredentials credentials)
        : database_(database), api_(api), credentials_(credentials) {}

    /// As it was kept. A till that had joined and can't read its credential any more stays registered, with
    /// that reason.
    DeviceRegistration restoreRegistration();
    /// False: Windows has reset the account's password, or the folder comes from another PC.
    bool canReadCredential() const;

    /// Asks with an organisation code or a business's id. These throw DeviceAccessError.
    Task<DeviceRegistration> requestEnrollment(QString code);
    Task<DeviceRegistration> collectEnrollment();
    Task<> cancelEnrollment();

    Task<AuthSession> ownerLogin(QString email, QString password);
    Task<DeviceRegistration> pairDevice(AuthSession session, std::optional<QString> branchId);

    /// Asks again what the device may do. Whatever else fails leaves the registration as it is.
    Task<DeviceRegistration> refreshRegistration(DeviceRegistration current);

  private:
    enum class Caller { device, owner };
    Task<Json> post(QString path, Json body, Caller caller, QString token = {});
    Task<DeviceAccessPolicy> fetchPolicy();
    Task<DeviceRegistration> finishRegistration(std::optional<QString> tenantId, QString deviceId,
                                                std::optional<QString> deviceName);
    Task<std::vector<BranchChoice>> listPairingBranches(QString token);
    DeviceRegistration collected(const Json& answer, const DeviceEnrollment& enrollment);
    void clearJoinRequest();
    DeviceRegistration registrationAfter(const ApiFailure& failure, const DeviceEnrollment& enrollment,
                                         const DeviceRegistration& current);

    Database& database_;
    ApiClient& api_;
    DeviceCredentials credentials_;
};

/// What a new till calls itself: the name of the PC.
QString defaultDeviceName();

}  // namespace zeq
