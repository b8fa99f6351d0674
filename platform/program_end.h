#pragma once

#include <cstdio>
#include <cstdlib>

namespace zeq {

/// Ends the program at once; whoever calls it has closed what must be closed. On Windows the handlers that
/// run behind main() wait for ever: MinGW's threads ask for a lock there that nobody gives back.
[[noreturn]] inline void endProgram(int code) {
    std::fflush(nullptr);
    std::_Exit(code);
}

}  // namespace zeq
