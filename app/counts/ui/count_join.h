#pragma once

#include "app/counts/ui/count_desk.h"

namespace zeq {

/// Shows the code that a phone scans to help, and who has joined.
Task<> inviteToCount(const QWidget* from, const CountDesk& desk);

}  // namespace zeq
