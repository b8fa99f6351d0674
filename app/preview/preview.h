#pragma once

#include "app/core/device_settings.h"
#include "app/core/host.h"
#include "app/database/database.h"
#include "app/printing/hardware.h"
#include "platform/secret_store.h"

namespace zeq {

/// What everybody signs in with.
extern const QString previewPin;

/// Makes a new till a member of a sample business, as if it had joined it and read everything from its
/// server. Only for a till in memory. `business`: "salon", which files no e-receipts and so takes points as
/// payment; else the café.
void openPreview(Database& database, const SecretStore& secrets, DeviceSettings& settings, Hardware& hardware,
                 const QString& business);

/// Gives sales the answers without which nothing of them could be returned.
TillModule previewModule(Database& database);

}  // namespace zeq
