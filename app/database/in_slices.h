#pragma once

#include "app/core/slices.h"
#include "app/database/database.h"

namespace zeq {

/// Calls `doSome` until it says that nothing is left, as often in one transaction as a slice of time allows.
/// In between everybody else has a turn, and may write, too.
Task<> inSlices(Database& database, std::function<bool()> doSome);

}  // namespace zeq
