/*
 * Asks take() again every 50 ms while another program holds the lock.
 */
#include "platform/program_lock.h"

#include <QDeadlineTimer>
#include <QThread>

namespace zeq {

ProgramLock::Answer ProgramLock::takeWithin(std::chrono::milliseconds limit) {
    const QDeadlineTimer end(limit);
    for (;;) {
        const Answer answer = take();
        // The limit is looked at after the try: even 0 ms tries once. Impossible ends the wait at
        // once.
        if (answer != Answer::taken || end.hasExpired()) return answer;
        QThread::msleep(50);
    }
}

}  // namespace zeq
