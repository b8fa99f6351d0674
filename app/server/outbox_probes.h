#pragma once

#include <QString>

#include "app/database/database.h"

namespace zeq {

/// Operations of this registration that wait for the server.
qint64 countPendingOperations(Database& database);

/// Whether a new PIN of the device itself has still to reach the server.
bool hasPendingPinChange(Database& database, const QString& deviceId);

}  // namespace zeq
