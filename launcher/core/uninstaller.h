#pragma once

#include "launcher/core/report.h"

namespace zeq::setup {

/// Undoes what the installer placed and registered, and leaves the shop's data alone, which lie elsewhere.
/// Throws before it changed anything when the program isn't an installed uninstaller or the till is open.
void uninstall(const QString& ownProgram, const Report& report);

}  // namespace zeq::setup
