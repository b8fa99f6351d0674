#pragma once

#include "launcher/core/layout.h"
#include "launcher/core/report.h"

namespace zeq::setup {

/// Puts "ZEQ POS" into Windows' list of programs. The task that keeps its version right runs the launcher as
/// SYSTEM: it is only made when `launcherIsLocked`.
void registerUninstaller(const install::Layout& root, const QString& version, bool launcherIsLocked,
                         const Report& report);

/// Puts "ZEQ.lnk" into a folder, or on the desktop of all users when it is empty, and notes for the
/// uninstaller where.
void addShortcut(const install::Layout& root, const QString& folder, const Report& report);

/// Opens a program as the user of the desktop, who may not be the administrator that runs this one. Throws.
void openAsShellUser(const QString& program);

}  // namespace zeq::setup
