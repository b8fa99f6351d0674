#pragma once

#include <QStringList>

namespace zeq::install {
class Layout;
}

namespace zeq::launch {

/// Tells the terminal its server, unless there is none.
QStringList terminalArgs(const QString& apiUrl);

/// Starts the terminal of an installed release and leaves it to itself. Throws when it doesn't start.
void startTerminal(const install::Layout& root, const QString& version, const QString& apiUrl);

}  // namespace zeq::launch
