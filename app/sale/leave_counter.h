#pragma once

#include "app/core/host.h"

namespace zeq {

/// Somebody turns to a table: what stands in the counter's order is put aside, and comes back by itself once
/// they sell at the counter again.
struct LeaveCounterChange : HostChange<> {};

}  // namespace zeq
