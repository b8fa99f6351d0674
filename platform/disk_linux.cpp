/*
 * Makes writes last and swaps files with plain POSIX calls, whose error codes also yield the two
 * texts.
 */
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "platform/disk.h"

namespace zeq {

bool flushToDisk(QFile& file) {
    // Qt's own buffer goes to the kernel first: fsync can't see what is still in it.
    return file.flush() && fsync(file.handle()) == 0;
}

bool replaceFile(const QString& finished, const QString& path) {
    return std::rename(QFile::encodeName(finished).constData(), QFile::encodeName(path).constData()) == 0;
}

QString deniedText() {
    return qt_error_string(EACCES);
}

QString fullDiskText() {
    return qt_error_string(ENOSPC);
}

void removeRunningProgram(const QString& path) {
    // Linux lets the name of a running program go; its content stays until it ends.
    QFile::remove(path);
}

}  // namespace zeq
