#pragma once

#include "platform/secret_store.h"

namespace zeq {

/// The till's own secrets: the credential of a device that has joined, and the handle of a request that
/// waits.
class DeviceCredentials {
  public:
    explicit DeviceCredentials(const SecretStore& store) : store_(&store) {}

    /// None: missing. Unreadable is an error.
    std::optional<QString> readDeviceCredential() const { return read(u"zeq.device_credential"); }
    void writeDeviceCredential(const QString& credential) const {
        store_->write(QStringLiteral("zeq.device_credential"), credential);
    }
    void deleteDeviceCredential() const { store_->remove(QStringLiteral("zeq.device_credential")); }

    std::optional<QString> readEnrollmentHandle() const { return read(u"zeq.enrollment_handle"); }
    void writeEnrollmentHandle(const QString& handle) const {
        store_->write(QStringLiteral("zeq.enrollment_handle"), handle);
    }
    void deleteEnrollmentHandle() const { store_->remove(QStringLiteral("zeq.enrollment_handle")); }

  private:
    std::optional<QString> read(QStringView key) const {
        const auto text = store_->read(key.toString());
        return text && !text->isEmpty() ? text : std::nullopt;
    }

    const SecretStore* store_;
};

}  // namespace zeq
