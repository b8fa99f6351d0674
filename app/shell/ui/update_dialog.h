#pragma once

#include "app/kit/marks/pill.h"

namespace zeq {

class Till;

/// Tells in the header that there is a new release; hidden while there is none. It opens the dialog.
Pill* updatePill(Till& till);

/// Lets the shop agree to the new release, now or at the next start.
Task<> showUpdateDialog(const QWidget* from, Till& till);

}  // namespace zeq
