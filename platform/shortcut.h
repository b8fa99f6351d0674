#pragma once

#include <QString>

namespace zeq {

/// Makes a shortcut that starts a program in the program's own folder; an older one of that name is replaced.
/// Throws a Failure.
void createShortcut(const QString& path, const QString& program, const QString& description);

}  // namespace zeq
