#pragma once

#include <QString>

namespace zeq {

/// A windowed program has no console. Started from one, it writes there after this call, unless its caller
/// has connected its streams to a file or a pipe.
void attachParentConsole();

/// Whether somebody reads what this program prints, so that it needs no window to tell of an error.
bool hasConsole();

void writeOutput(const QString& text);
void writeError(const QString& text);

}  // namespace zeq
