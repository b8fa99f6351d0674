/*
 * Starts the terminal of an installed release as a child process and follows how its start goes
 * through a small report file. The constructor lays that file out, passes its path in the
 * environment and launches the program. After that state() weighs the word in the file against
 * whether the process still runs and how it ended.
 */
#include "launcher/core/terminal.h"

#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/layout.h"
#include "platform/disk.h"
#include "platform/foreground.h"

namespace zeq::launch {

namespace {

// Silent and ended have no word here: they are concluded from an empty report and from the
// process.
constexpr std::pair<const char*, Start> words[] = {
    {"preparing", Start::preparing}, {"prepared", Start::prepared},    {"opened", Start::opened},
    {"refused", Start::refused},     {"newer data", Start::newerData}, {"failed", Start::failed}};

Start readReport(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return Start::silent;
    const QByteArray word = file.readAll().trimmed();
    for (const auto& [text, state] : words) {
        if (word == text) return state;
    }
    // Blanks, an unknown word or one only half written count as not told yet.
    return Start::silent;
}

/// The terminal writes its word over the blanks, which needs no room on the disk.
bool makeRoom(const QString& path) {
    // A word left by an earlier start would otherwise be read as this one's.
    QFile::remove(path);
    QFile file(path);
    // The longest word, "newer data", takes 10 of the 16 bytes; trimmed() drops the blanks behind
    // it.
    const QByteArray blanks(16, ' ');
    return file.open(QIODevice::WriteOnly) && file.write(blanks) == blanks.size() && flushToDisk(file);
}

}  // namespace

QStringList terminalArgs(const QString& apiUrl) {
    return apiUrl.isEmpty() ? QStringList() : QStringList{u"--api-url="_s + apiUrl};
}

// makeRoom() runs in the initializer list, after reportPath_ is set and before the process starts,
// so it can't wipe out a word of the new terminal.
Terminal::Terminal(const install::Layout& root, const QString& version, const QString& apiUrl)
    : reportPath_(root.startReportPath()),
      canTell_(makeRoom(reportPath_)),
      process_(std::make_unique<QProcess>()) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"ZEQ_UPDATE_REQUEST_FILE"_s, QDir::toNativeSeparators(root.updateRequestPath()));
    environment.insert(u"ZEQ_START_REPORT_FILE"_s, QDir::toNativeSeparators(reportPath_));
    environment.insert(u"ZEQ_INSTALLED_VERSION"_s, version);

    process_->setProgram(QDir::toNativeSeparators(root.appExe(version)));
    process_->setArguments(terminalArgs(apiUrl));
    process_->setWorkingDirectory(root.versionDir(version));
    process_->setProcessEnvironment(environment);
    process_->setStandardInputFile(QProcess::nullDevice());
    process_->setStandardOutputFile(QProcess::nullDevice());
    process_->setStandardErrorFile(QProcess::nullDevice());
    process_->start();
    // -1 waits without a time limit, so false means that the start itself failed.
    if (!process_->waitForStarted(-1)) {
        throw LauncherFailure(process_->program() + u": "_s + process_->errorString());
    }
    allowForeground(process_->processId());
}

Terminal::~Terminal() {
    // Its end would take the running program with it.
    static auto& left = *new QList<QProcess*>;
    // The list is never deleted, so no QProcess destructor runs at the launcher's exit either.
    if (isRunning()) left << process_.release();
}

Start Terminal::state() const {
    // In this order: it may tell and end at once.
    const bool runs = isRunning();
    const Start told = readReport(reportPath_);
    // A process that said "preparing" and then died is not over by its word, and comes out as
    // ended below.
    const bool isOver = told != Start::silent && told != Start::preparing && told != Start::prepared;
    if (isOver || runs) return told;
    // It has brought the till that is open already to the front, and the disk had no room to say so.
    const bool isContent = process_->exitStatus() == QProcess::NormalExit && process_->exitCode() == 0;
    return isContent && !canTell_ ? Start::refused : Start::ended;
}

void Terminal::end() {
    process_->kill();
    process_->waitForFinished();
}

}  // namespace zeq::launch
