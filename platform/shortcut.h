#pragma once

#include <QString>

namespace zeq {

/// Makes a shortcut that starts a program in the program's own folder; an older one of that name is replaced.
/// Throws a Failure.
void createShortcut(const QString& path, const QString& program, const QString& description);

/// Who pins this window to the system's bar gets an icon that starts `program`, as the shortcut does, and not
/// the window's own. `window`: as the system names it.
void pinAs(quintptr window, const QString& program, const QString& name);

}  // namespace zeq
