#pragma once

#include <optional>

namespace zeq {

/// Whether the person wants dark programs. None: the system's colours tell it.
std::optional<bool> isDesktopDark();

}  // namespace zeq
