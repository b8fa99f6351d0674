/*
 * Finds a program by its name, runs it to its end and folds its streams and its outcome into one
 * CommandResult.
 */
#include "platform/command.h"

#include <QProcess>
#include <QStandardPaths>

#include "app/core/literals.h"

namespace zeq {

QString CommandResult::firstLine() const {
    // The second cut drops the carriage return of a Windows line end: "a\r\nb" gives "a".
    return output.section(u'\n', 0, 0).section(u'\r', 0, 0);
}

CommandResult runCommand(const QString& program, const QStringList& arguments) {
    // Given a bare name, Windows would first look beside this program: in the folder of downloads, perhaps.
    const QString path = QStandardPaths::findExecutable(program);
    if (path.isEmpty()) return {{}, u"%1 was not found"_s.arg(program)};

    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(path, arguments, QIODevice::ReadOnly);
    // −1 sets no limit, here and below: the calling thread blocks for as long as the program runs.
    if (!process.waitForStarted(-1)) return {{}, process.errorString()};
    process.waitForFinished(-1);

    CommandResult result{QString::fromLocal8Bit(process.readAll()).trimmed(), {}};
    // After a crash the exit code means nothing, so the way it ended is asked first.
    if (process.exitStatus() != QProcess::NormalExit) {
        result.failure = u"it was ended"_s;
    } else if (process.exitCode() != 0) {
        result.failure = u"exit status %1"_s.arg(process.exitCode());
    }
    return result;
}

}  // namespace zeq
