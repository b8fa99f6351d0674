#pragma once

#include <QString>

namespace zeq {

/// Starts a service of the system by its name and doesn't wait for it. Windows asks the person to allow it.
/// Throws a Failure when it can't be started.
void startSystemService(const QString& name);

}  // namespace zeq
