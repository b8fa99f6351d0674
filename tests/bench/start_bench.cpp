/*
 * Starts the till's program and a bare window as separate processes and compares what each needs
 * up to its first frame. For each start the output is awaited, the figures are read from /proc
 * while the process still lives, and then it is killed. The two programs take turns for seven
 * rounds, and the median by work is reported for both. Work is processor time, which depends less
 * on other programs than the wall's clock, so the aim is set on it.
 */
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <algorithm>

#include "app/core/literals.h"
#include "tests/bench/bench.h"
#include "tests/bench/start.h"

namespace zeq::bench {
namespace {

constexpr int rounds = 7;

struct Start {
    double milliseconds = 0;
    /// Of the window's thread.
    double work = 0;
    double megabytes = 0;
};

// The first number in schedstat is the time spent on the processor in nanoseconds, hence the
// division by 1e6. A file that can't be opened counts as 0.
double workOf(qint64 process) {
    QFile spent(u"/proc/%1/schedstat"_s.arg(process));
    return spent.open(QIODevice::ReadOnly) ? spent.readAll().split(' ').value(0).toDouble() / 1e6 : 0;
}

// Linux gives the resident memory in kB: 153600 kB become 150. Without a match the captured text
// is empty and the result is 0.
double megabytesOf(qint64 process) {
    QFile status(u"/proc/%1/status"_s.arg(process));
    if (!status.open(QIODevice::ReadOnly)) return 0;
    static const QRegularExpression used(u"VmRSS:\\s+(\\d+) kB"_s);
    return used.match(QString::fromUtf8(status.readAll())).captured(1).toDouble() / 1024;
}

/// From the start of the process to its first frame.
Start startOf(const QString& program, const QString& folder, const QStringList& arguments = {}) {
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"XDG_DATA_HOME"_s, folder);
    if (!environment.contains(u"DISPLAY"_s)) environment.insert(u"QT_QPA_PLATFORM"_s, u"offscreen"_s);
    process.setProcessEnvironment(environment);
    Start start;
    start.milliseconds = 1000 * secondsOf([&] {
                             process.start(QStringLiteral(ZEQ_PROGRAMS) + u'/' + program, arguments);
                             QByteArray told;
                             // The output is gathered, since the words may arrive in two pieces.
                             // The loop also ends when waitForReadyRead gives up, because the
                             // process has ended or its default wait has run out.
                             while (!told.contains("first frame") && process.waitForReadyRead())
                                 told += process.readAllStandardOutput();
                         });
    // Both figures must be read before the kill: once the process has been waited for, its folder
    // in /proc is gone.
    start.work = workOf(process.processId());
    start.megabytes = megabytesOf(process.processId());
    process.kill();
    process.waitForFinished();
    return start;
}

// Whole starts are sorted by their work, so the three figures reported together come from one and
// the same run.
Start median(std::vector<Start> starts) {
    std::ranges::sort(starts, {}, &Start::work);
    return starts[starts.size() / 2];
}

void run() {
    const QTemporaryDir folder;
    reportStart(folder.path());
}

const Topic topic("start", run);

}  // namespace

void reportStart(const QString& folder, const QStringList& arguments) {
    // This start isn't counted: what the program does just once over this folder, or the disk
    // reads for the first time, stays out of the rounds.
    startOf(u"zeq_terminal"_s, folder, arguments);
    std::vector<Start> till, bare;
    // By turns: both meet the same machine.
    for (int round = 0; round < rounds; ++round) {
        till.push_back(startOf(u"zeq_terminal"_s, folder, arguments));
        bare.push_back(startOf(u"zeq_bare_window"_s, folder));
    }
    const Start tillStart = median(till), bareStart = median(bare);
    report(u"the till, to its first frame, work"_s, tillStart.work, u"ms"_s,
           u"%1 ms, 1.5 times a bare window"_s.arg(bareStart.work * 1.5, 0, 'f', 0));
    report(u"  by the wall's clock"_s, tillStart.milliseconds, u"ms"_s);
    report(u"a bare window with one label, work"_s, bareStart.work, u"ms"_s);
    report(u"  by the wall's clock"_s, bareStart.milliseconds, u"ms"_s);
    report(u"the till's memory"_s, tillStart.megabytes, u"MB"_s, u"under 150 MB"_s);
    report(u"the bare window's"_s, bareStart.megabytes, u"MB"_s);
}

}  // namespace zeq::bench
