#pragma once

#include <QString>
#include <exception>

#include "app/database/database.h"

namespace zeq {

/// Queues a report for the server: at most ten in ten minutes, none twice. Never throws; false: nothing was
/// queued.
bool recordAppError(Database& database, std::exception_ptr error, const QString& stack = {},
                    const QString& severity = QStringLiteral("error"));

}  // namespace zeq
