#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"

namespace zeq {

/// Whether this till's business day is open. Nothing is sold while it isn't.
struct DayOpenQuery : HostQuery<const Observable<bool>&> {};

/// The business day was closed.
struct DayClosedEvent : HostEvent {};

}  // namespace zeq
