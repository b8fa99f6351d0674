#pragma once

#include "app/shell/till.h"
#include "app/shell/ui/display_settings.h"

namespace zeq {

/// Gives the till every page that has a window, each under its name in the menu. Before the till starts;
/// everything given lives as long as the till.
void addTillPages(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences);

}  // namespace zeq
