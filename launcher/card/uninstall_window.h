#pragma once

#include "launcher/card/card_window.h"
#include "launcher/core/report.h"

namespace zeq::setup {

enum class RemovalStage { asking, done, failed };
cardwin::View removalView(RemovalStage stage);

/// Asks before it removes the program, and tells what stays. Ends with the program's exit code.
Task<int> runUninstallWindow(QString ownProgram, Report report);

}  // namespace zeq::setup
