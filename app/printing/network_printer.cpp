#include "app/printing/network_printer.h"

#include <QDeadlineTimer>
#include <QNetworkProxy>
#include <QTcpSocket>
#include <QThread>

namespace zeq {

namespace {

constexpr int patienceMilliseconds = 4000;
/// For the papers of other tills, at a printer that has taken one of ours.
constexpr int turnMilliseconds = 15'000;
/// Who was waited for in vain isn't waited for as long again so soon: others want to order meanwhile.
constexpr int awayMilliseconds = 60'000;
/// Who doesn't tell how the paper is by then, nor behind the job, is busy with another till or never does.
constexpr int answerMilliseconds = 500;
constexpr int silentJobsOfWhoNeverTells = 3;
/// Of a quick printer and of a slow one.
constexpr int mostBytesPerMillisecond = 100, leastBytesPerMillisecond = 20;

enum class PaperState { there, gone, silent, lineLost };

class PrinterLine {
  public:
    PrinterLine(const NetworkPrinter& printer, PrinterHabits& habits) : printer_(printer), habits_(habits) {
        line_.setProxy(QNetworkProxy::NoProxy);
    }

    std::optional<PrintProblem> send(const PrintJob& job) {
        const bool isPaper = job.kind == PrintJob::paper;
        // A pulse is asked for, too: it is so short that it would be gone before the line says that the
        // printer has turned it away.
        const bool asks = job.kind != PrintJob::labels && habits_.tellsPaper.value_or(true);
        const bool waitsForItsTurn = !habits_.wasCutOff && habits_.waitedInVain.hasExpired();
        const auto problem = open(asks, waitsForItsTurn ? turnMilliseconds : patienceMilliseconds);
        if (problem == PrintProblem::away) habits_.waitedInVain.setRemainingTime(awayMilliseconds);
        // The drawer opens without paper.
        if (problem && (isPaper || problem != PrintProblem::noPaper)) return problem;
        habits_.wasCutOff = true;
        if (!write(job.bytes)) return PrintProblem::brokeOff;
        if (asks && !habits_.tellsPaper) learnFromSilence();
        if (isPaper && habits_.tellsPaper == true && habits_.tellsPaperAtTheEnd) {
            if (const auto problem = confirm(job.bytes.size())) return problem;
        }
        habits_.wasCutOff = false;
        habits_.waitedInVain = {};
        line_.disconnectFromHost();
        if (line_.state() != QAbstractSocket::UnconnectedState)
            line_.waitForDisconnected(patienceMilliseconds);
        return {};
    }

  private:
    // Many printers serve one computer at a time and turn every other away until they are done with it.
    std::optional<PrintProblem> open(bool asks, int milliseconds) {
        const QDeadlineTimer patience(milliseconds);
        for (;;) {
            line_.abort();
            line_.connectToHost(printer_.host.trimmed(), quint16(printer_.port));
            if (line_.waitForConnected(std::min(int(patience.remainingTime()), patienceMilliseconds))) {
                const PaperState paper = asks ? askBefore(patience) : PaperState::there;
                if (paper == PaperState::there) return {};
                if (paper == PaperState::gone) return PrintProblem::noPaper;
                if (paper == PaperState::silent) return PrintProblem::away;
            } else if (line_.error() != QAbstractSocket::ConnectionRefusedError &&
                       line_.error() != QAbstractSocket::RemoteHostClosedError) {
                return PrintProblem::away;
            }
            if (patience.hasExpired()) return PrintProblem::away;
            QThread::msleep(50);
        }
    }

    PaperState askBefore(const QDeadlineTimer& patience) {
        // Who has told it before is busy with somebody else while it is silent.
        const bool isKnown = habits_.tellsPaper == true;
        const PaperState paper = ask(isKnown ? int(patience.remainingTime()) : answerMilliseconds);
        if (paper == PaperState::silent) return isKnown ? paper : PaperState::there;
        if (paper != PaperState::lineLost) habits_.tellsPaper = true;
        return paper;
    }

    void learnFromSilence() {
        if (line_.waitForReadyRead(answerMilliseconds))
            habits_.tellsPaper = true;
        else if (++habits_.silentJobs == silentJobsOfWhoNeverTells)
            habits_.tellsPaper = false;
    }

    PaperState ask(int milliseconds) {
        line_.readAll();
        line_.write("\x10\x04\x04", 3);
        if (!line_.waitForReadyRead(milliseconds)) {
            return line_.state() == QAbstractSocket::ConnectedState ? PaperState::silent
                                                                    : PaperState::lineLost;
        }
        constexpr int noPaper = 0x60;
        return (line_.readAll().back() & noPaper) == noPaper ? PaperState::gone : PaperState::there;
    }

    bool write(const QByteArray& bytes) {
        if (line_.write(bytes) != bytes.size()) return false;
        while (line_.bytesToWrite() > 0) {
            if (!line_.waitForBytesWritten(patienceMilliseconds)) return false;
        }
        return true;
    }

    // The system takes more than the printer: the paper may end, or the plug be pulled, with the rest under
    // way.
    std::optional<PrintProblem> confirm(qsizetype size) {
        QThread::msleep(size / mostBytesPerMillisecond);
        const PaperState paper = ask(patienceMilliseconds + int(size) / leastBytesPerMillisecond);
        if (paper == PaperState::there) return {};
        if (paper == PaperState::gone) return PrintProblem::noPaper;
        if (paper == PaperState::lineLost) return PrintProblem::brokeOff;
        // It stands still with the job in its hands, or never tells behind one.
        if (const auto problem = open(true, patienceMilliseconds))
            return problem == PrintProblem::noPaper ? problem : PrintProblem::brokeOff;
        habits_.tellsPaperAtTheEnd = false;
        return {};
    }

    const NetworkPrinter& printer_;
    PrinterHabits& habits_;
    QTcpSocket line_;
};

}  // namespace

std::optional<PrintProblem> sendOverNetwork(const NetworkPrinter& printer, const PrintJob& job,
                                            PrinterHabits& habits) {
    return PrinterLine(printer, habits).send(job);
}

}  // namespace zeq
