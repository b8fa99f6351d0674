#pragma once

#include "app/core/host.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// Asks what to do with lines that the kitchen hasn't got yet, and sends them when told so. True: whoever
/// asked may go on; also at once when there are none.
Task<bool> confirmUnsentKitchenLines(const QWidget* from, const Host& host);

}  // namespace zeq
