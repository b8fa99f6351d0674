/*
 * Forces writes to the disk, swaps files in one move and gets rid of programs that Windows holds
 * while they run. A hold that may be short is waited out; one that lasts is left to the next start
 * of the PC.
 */
#include <io.h>
#include <windows.h>

#include <QDir>
#include <QUuid>

#include "app/core/literals.h"
#include "app/core/save_whole.h"
#include "platform/disk.h"

namespace zeq {

namespace {

std::wstring native(const QString& path) {
    return QDir::toNativeSeparators(path).toStdWString();
}

}  // namespace

bool flushToDisk(QFile& file) {
    return file.flush() && FlushFileBuffers(HANDLE(_get_osfhandle(file.handle())));
}

bool replaceFile(const QString& finished, const QString& path) {
    for (int i = 0;; ++i) {
        if (MoveFileExW(native(finished).c_str(), native(path).c_str(),
                        MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH)) {
            return true;
        }
        const DWORD reason = GetLastError();
        const bool isHeld = reason == ERROR_ACCESS_DENIED || reason == ERROR_SHARING_VIOLATION;
        // Only a file that is held is worth another try. i counts the pauses, so there is one move
        // more than heldFileAttempts.
        if (!isHeld || i == heldFileAttempts) return false;
        QThread::msleep(heldFilePauseMs);
    }
}

QString deniedText() {
    return qt_error_string(ERROR_ACCESS_DENIED);
}

QString fullDiskText() {
    return qt_error_string(ERROR_DISK_FULL);
}

void removeRunningProgram(const QString& path) {
    if (QFile::remove(path) || !QFile::exists(path)) return;
    // Out of its folder first: a program installed there again before the next start must not go with it.
    const QString away =
        QDir::tempPath() + u'/' + QUuid::createUuid().toString(QUuid::WithoutBraces) + u".exe"_s;
    // A running program can't be deleted, but it can be renamed on its own drive. With the
    // temporary folder on another drive the move fails, and the file is marked where it lies.
    const bool moved = MoveFileExW(native(path).c_str(), native(away).c_str(), 0);
    // No target means: delete it at the next start.
    MoveFileExW(native(moved ? away : path).c_str(), nullptr, MOVEFILE_DELAY_UNTIL_REBOOT);
}

}  // namespace zeq
