#pragma once

#include <QStringList>

#include "app/database/database.h"

namespace zeq {

/// Operations of this registration that wait for the server; of these types only, when any are given.
int countPendingOperations(Database& database, const QStringList& types = {});

/// Whether a new PIN of the device itself has still to reach the server.
bool hasPendingPinChange(Database& database, const QString& deviceId);

}  // namespace zeq
