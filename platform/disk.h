#pragma once

#include <QFile>

namespace zeq {

/// Waits until what was written to the file outlives a power cut. False: the disk refused.
bool flushToDisk(QFile& file);

/// Puts a finished file in a name's place in one step, whether or not a file stands there. False: it stays as
/// it was. On Windows it waits a second for whoever reads there.
bool replaceFile(const QString& finished, const QString& path);

/// What the system says when it refuses access, in its own language.
QString deniedText();
/// And when nothing more fits on the disk.
QString fullDiskText();

/// Takes away a program that may still run: at once or, on Windows, when the PC starts next.
void removeRunningProgram(const QString& path);

}  // namespace zeq
