#include "platform/foreground.h"

namespace zeq {

void allowForeground(qint64) {}

}  // namespace zeq
