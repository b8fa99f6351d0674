#pragma once

#include "launcher/core/layout.h"
#include "launcher/core/report.h"

namespace zeq::setup {

/// Lets every user of this PC install releases, so that whoever opens the shop can take an update. The
/// launcher's own folder isn't among them.
void grantUsersWriteAccess(const install::Layout& root, const Report& report);

/// Keeps the folder above all others for administrators: who could rename what lies in it could put another
/// launcher in its place. False: any user could.
bool lockRoot(const install::Layout& root, const Report& report);

/// Keeps the launcher's folder for administrators. False: any user could change it.
bool lockLauncherDir(const install::Layout& root, const Report& report);

}  // namespace zeq::setup
