/*
 * Holds the lock as a flock on an open file, which the kernel drops with the last descriptor, even
 * after a crash.
 */
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QFile>
#include <cerrno>

#include "platform/program_lock.h"

namespace zeq {

ProgramLock::~ProgramLock() {
    if (file_ >= 0) close(int(file_));
}

ProgramLock::Answer ProgramLock::take() {
    // A second descriptor would collide with the program's own lock.
    if (file_ >= 0) return Answer::mine;
    // Without O_CLOEXEC a program started from here would inherit the descriptor and keep the lock
    // alive.
    const int file = open(QFile::encodeName(path_).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (file < 0) return Answer::impossible;
    if (flock(file, LOCK_EX | LOCK_NB) != 0) {
        // Read before close(), which may change errno.
        const bool isTaken = errno == EWOULDBLOCK;
        close(file);
        return isTaken ? Answer::taken : Answer::impossible;
    }
    file_ = file;
    return Answer::mine;
}

}  // namespace zeq
