#pragma once

#include "app/core/host.h"

namespace zeq {

/// Somebody turns to a table: what stands in the counter's order is put aside among the held ones.
struct LeaveCounterChange : HostChange<> {};

}  // namespace zeq
