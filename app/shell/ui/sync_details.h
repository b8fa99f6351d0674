#pragma once

#include "app/core/task.h"

class QWidget;

namespace zeq {

class Till;

/// Tells how the till stands with its server, names what was refused, and sends or fetches at once.
Task<> showSyncDetails(const QWidget* from, Till& till);

}  // namespace zeq
