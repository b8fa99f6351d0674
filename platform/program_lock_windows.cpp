#include <windows.h>

#include <QDir>

#include "platform/program_lock.h"

namespace zeq {

namespace {

/// For a second, another program may keep the file to itself: a virus scanner, a backup.
HANDLE openShared(const std::wstring& path) {
    constexpr int attempts = 20, pauseMs = 50;
    for (int i = 0;; ++i) {
        const HANDLE file = CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE,
                                        FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                                        OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
        if (file != INVALID_HANDLE_VALUE || GetLastError() != ERROR_SHARING_VIOLATION || i == attempts)
            return file;
        Sleep(pauseMs);
    }
}

}  // namespace

ProgramLock::~ProgramLock() {
    if (file_ >= 0) CloseHandle(HANDLE(file_));
}

ProgramLock::Answer ProgramLock::take() {
    if (file_ >= 0) return Answer::mine;
    // The lock is its first byte: anybody may have the file open.
    const HANDLE file = openShared(QDir::toNativeSeparators(path_).toStdWString());
    if (file == INVALID_HANDLE_VALUE) {
        return GetLastError() == ERROR_SHARING_VIOLATION ? Answer::taken : Answer::impossible;
    }
    OVERLAPPED begin{};
    if (!LockFileEx(file, LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, 1, 0, &begin)) {
        const bool isTaken = GetLastError() == ERROR_LOCK_VIOLATION || GetLastError() == ERROR_IO_PENDING;
        CloseHandle(file);
        return isTaken ? Answer::taken : Answer::impossible;
    }
    file_ = qintptr(file);
    return Answer::mine;
}

}  // namespace zeq
