#include "platform/desktop.h"

namespace zeq {

std::optional<bool> isDesktopDark() {
    return {};
}

}  // namespace zeq
