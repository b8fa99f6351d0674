#pragma once

#include <QtGlobal>

namespace zeq {

/// Lets another program bring its window to the front; 0: any program.
void allowForeground(qint64 processId);

}  // namespace zeq
