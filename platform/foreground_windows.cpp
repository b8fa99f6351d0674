/*
 * Hands on the right to take the foreground, which Windows grants only to a caller that has it.
 */
#include <windows.h>

#include "platform/foreground.h"

namespace zeq {

void allowForeground(qint64 processId) {
    AllowSetForegroundWindow(processId ? DWORD(processId) : ASFW_ANY);
}

}  // namespace zeq
