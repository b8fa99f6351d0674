#pragma once

#include <QString>

namespace zeq {

/// What stands in the windows, for a wait that was in vain. None in tests without windows.
inline QString (*whatIsShown)() = nullptr;

}  // namespace zeq
