#include "platform/touch_keys.h"

namespace zeq {

// Those of Linux' desktops come by themselves, and move the windows away.
class TouchKeys::System {};

TouchKeys::TouchKeys(quintptr, std::function<void(int)>) {}

TouchKeys::~TouchKeys() = default;

void TouchKeys::show() {}

void TouchKeys::hide() {}

}  // namespace zeq
