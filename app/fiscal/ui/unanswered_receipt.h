#pragma once

#include "app/core/task.h"
#include "app/fiscal/filings.h"

class QWidget;

namespace zeq {

/// What the tax service never answered for can only be seen on its own page: opens that page, and asks what
/// stands there. `remark`: what hangs on the answer. False: nobody has looked yet.
Task<bool> askWhatIsRegistered(const QWidget* from, const Host& host, FiscalFiling filing,
                               QString remark = {});

}  // namespace zeq
