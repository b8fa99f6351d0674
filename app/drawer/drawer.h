#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/server/staff_access.h"

namespace zeq {

/// Whether this till's business day is open. Nothing is sold while it isn't.
struct DayOpenQuery : HostQuery<const Observable<bool>&> {};

/// Who may open and close the day.
bool mayCloseDrawerDay(const StaffAccess& person);

}  // namespace zeq
