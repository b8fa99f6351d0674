#pragma once

#include "app/core/host.h"

namespace zeq {

/// For cash of deposits. Nobody waits for it.
void openDrawer(const Host& host);

}  // namespace zeq
