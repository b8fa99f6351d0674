/*
 * Turns a day's full close into the summary that reports list.
 */
#pragma once

#include "app/drawer/drawer.h"
#include "app/drawer/drawer_day.h"

namespace zeq {

ClosedDaySummary closedDaySummaryOf(const DrawerDayClose& close);

}  // namespace zeq
