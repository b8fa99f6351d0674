/*
 * Gives a test a PC in a temporary folder, on which the real launcher runs as a child process and
 * opens small shell scripts in place of terminals. Each script adds a line to a file in the root,
 * and the tests read from it which version ran and whether its files were complete. A test
 * prepares versions and consent, calls start, then finish, and looks at the results after that.
 */
#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include "app/core/literals.h"
#include "launcher/core/layout.h"
#include "launcher/core/packing.h"
#include "tests/launcher/files.h"

namespace zeq {

/// A terminal whose files follow it in the package: started from half a package, it would tell.
inline QByteArray terminalPackage(const QString& version, const QByteArray& interpreter = "/bin/sh",
                                  const QByteArray& behaviour = "echo opened >$ZEQ_START_REPORT_FILE") {
    // The script writes the version that the launcher names, the one in last.txt, the size of
    // data/big and its arguments, as in "1.4.0 1.4.0 200000 "; with a file missing or cut short
    // the line would differ. The file "started" lies one folder above that of the update request.
    // data/big is filled with the version's middle digit, so the packages of 1.3.0 and 1.4.0
    // differ in their data as well.
    return packing::zipped(
        {{u"zeq_terminal.exe"_s, "#!" + interpreter +
                                     "\necho \"$ZEQ_INSTALLED_VERSION $(cat last.txt) $(wc -c <data/big) "
                                     "$*\" >>\"${ZEQ_UPDATE_REQUEST_FILE%/*}/../started\"\n" +
                                     behaviour + '\n'},
         {u"data/big"_s, QByteArray(200'000, version[2].toLatin1())},
         {u"last.txt"_s, version.toUtf8()}});
}

// Keeps the event loop going, without which a QProcess would not notice that its program has
// ended. It returns at the limit too and doesn't say so, so the caller has to check the condition
// itself.
inline void pumpUntil(const std::function<bool()>& over, int limitMs = 120'000) {
    QElapsedTimer time;
    time.start();
    while (!over() && time.elapsed() < limitMs) {
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
        QThread::msleep(1);
    }
}

/// A PC with an install root of its own and the launcher as a person starts it.
class TillPc {
  public:
    // Each call puts its version in place as the current one, so several go in with the oldest
    // first.
    void install(const QString& version) {
        const QString package = root.packagePath(version);
        writeFile(package, terminalPackage(version));
        root.swap(version, package);
    }
    void agreeTo(const QString& version) {
        writeFile(root.updateRequestPath(), R"({"version":")" + version.toUtf8() + R"("})");
    }

    void start(const QStringList& arguments = {}, const QMap<QString, QString>& environment = {}) {
        start(QStringLiteral(ZEQ_PROGRAMS "/zeq-launcher"), QStringList{u"-root"_s, root.root()} + arguments,
              environment);
    }
    void start(const QString& program, const QStringList& arguments,
               const QMap<QString, QString>& environment = {}) {
        auto values = QProcessEnvironment::systemEnvironment();
        for (auto i = environment.begin(); i != environment.end(); ++i)
            values.insert(i.key(), i.value());
        // The process before is replaced, and a QProcess that is destroyed kills its program if
        // that still runs: call finish first, and read the output too.
        launcher = std::make_unique<QProcess>();
        launcher->setProcessEnvironment(values);
        launcher->start(program, arguments);
    }
    /// Its exit code; −9 when it was killed.
    int finish() {
        pumpUntil([this] { return launcher->state() == QProcess::NotRunning; });
        return launcher->exitStatus() == QProcess::CrashExit ? -9 : launcher->exitCode();
    }
    int run(const QStringList& arguments = {}) {
        start(arguments);
        return finish();
    }
    /// What it printed, with the root's path as "ROOT".
    QString output() const { return shown(launcher->readAllStandardOutput()); }
    // Reading empties the buffer, so a second call gives just what has come since.
    QString errors() const { return shown(launcher->readAllStandardError()); }

    /// What the terminals told, once there are so many: "1.4.0 1.4.0 200000 --api-url=…".
    QStringList started(int count = 1) const {
        const auto lines = [this] {
            return QString::fromUtf8(readFile(root.root() + u"/started"_s)).split(u'\n', Qt::SkipEmptyParts);
        };
        // The terminal may write its line after the launcher has ended. If too few come within 3
        // seconds, those that are there are returned.
        pumpUntil([&] { return lines().size() >= count; }, 3000);
        return lines();
    }
    /// The log without its times.
    QString log() const {
        // Taken off at the start of each line, so that a test can look for two lines that follow
        // each other.
        QString text = QString::fromUtf8(readFile(root.logPath()));
        return text.remove(QRegularExpression(u"^\\d{4}/\\d\\d/\\d\\d \\d\\d:\\d\\d:\\d\\d "_s,
                                              QRegularExpression::MultilineOption));
    }

    // The order of these members matters: root takes its path from folder, and launcher, being the
    // last, is destroyed first, so its program is stopped before the folder is deleted.
    QTemporaryDir folder;
    const install::Layout root{folder.path()};
    std::unique_ptr<QProcess> launcher;

  private:
    QString shown(const QByteArray& text) const {
        return QString::fromUtf8(text).replace(root.root(), u"ROOT"_s);
    }
};

}  // namespace zeq
