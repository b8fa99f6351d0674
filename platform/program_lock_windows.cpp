#include <windows.h>

#include <QDir>

#include "platform/program_lock.h"

namespace zeq {

ProgramLock::~ProgramLock() {
    if (file_ >= 0) CloseHandle(HANDLE(file_));
}

ProgramLock::Answer ProgramLock::take() {
    if (file_ >= 0) return Answer::mine;
    // Nobody else can open it while it is open here.
    const HANDLE file =
        CreateFileW(QDir::toNativeSeparators(path_).toStdWString().c_str(), GENERIC_READ | GENERIC_WRITE, 0,
                    nullptr, OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE) {
        return GetLastError() == ERROR_SHARING_VIOLATION ? Answer::taken : Answer::impossible;
    }
    file_ = qintptr(file);
    return Answer::mine;
}

}  // namespace zeq
